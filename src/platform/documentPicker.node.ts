import { addFile, typeByName } from './files.node';
import { phoneLog } from './newPhone.node';
import type { DocumentPicker, DocumentRequest, PickedDocument } from './ports';
import { createVisits } from './sheetVisits.node';

export interface ChosenFile {
  name: string;
  content: string | Uint8Array;
  /** What the picker reports in place of the truth: another type, no size, an address with no file. */
  reported?: Partial<PickedDocument>;
}

const visits = createVisits<readonly ChosenFile[] | 'cancel'>('document picker');

/** What the member does in the next document picker that opens. */
export const willPickFiles = visits.plan;

/** What each picker was opened with, oldest first. */
export const documentRequests = phoneLog<DocumentRequest>();

export const documentPicker: DocumentPicker = {
  async pick(request) {
    documentRequests.push(request);
    const chosen = await visits.next();
    if (chosen === 'cancel') return { canceled: true };
    const files = chosen.slice(0, request.multiple ? undefined : 1).map(({ name, content, reported }) => ({
      uri: addFile(name, content, request.copyToCache ? 'cache' : 'documents'),
      name,
      mimeType: typeByName(name),
      size: Buffer.byteLength(content),
      ...reported,
    }));
    return { canceled: false, files };
  },
};
