import { files } from './files.node';
import { phoneLog } from './newPhone.node';
import type { SharedContent, ShareOutcome, ShareSheet } from './ports';
import { createVisits } from './sheetVisits.node';

const visits = createVisits<ShareOutcome>('share sheet');

/** How the next share sheet that opens ends. */
export const willShare = visits.plan;

/** What each sheet was opened with, oldest first; for a file also its text at that time. */
export const sharedContents = phoneLog<SharedContent & { fileText?: string }>();

export const shareSheet: ShareSheet = {
  async share(content) {
    if ('fileUri' in content) {
      const fileText = Buffer.from(await files.readBytes(content.fileUri)).toString();
      sharedContents.push({ ...content, fileText });
    } else sharedContents.push(content);
    return visits.next();
  },
};
