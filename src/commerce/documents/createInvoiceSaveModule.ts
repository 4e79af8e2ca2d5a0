import { toByteArray } from 'base64-js';

import { fault } from '../../core/ensure';
import { isUuidText, uuid } from '../../core/ids';
import { untilForeground } from '../../platform/foreground';
import type { Files, SaveDialog, ShareSheet, WriteChosenFile } from '../../platform/ports';
import type { InvoiceFileKind } from './validateInvoiceBytes';

const VIEWER_COPY = /^ztv-invoice-[\da-f-]+\.(?:pdf|ofd)$/i;

interface Save {
  file: { name: string; mimeType: string };
  kind: InvoiceFileKind;
  place?: { handle: string; write: WriteChosenFile };
  /** Staged in memory, so that nothing is written before the commit. */
  bytes?: Uint8Array<ArrayBuffer>;
}

const unknownSave = fault('This save has ended, or never got so far.');

/** The invoice calls of `ZtvDataExport`. */
export function createInvoiceSaveModule(phone: {
  saveDialog: SaveDialog;
  shareSheet: ShareSheet;
  files: Files;
}) {
  const { saveDialog, shareSheet, files } = phone;
  const saves = new Map<string, Save>();

  /** This also takes the copy of an app that was killed while its sheet was open. */
  async function removeCopies(): Promise<void> {
    const cache = files.cacheDirectory();
    const names = cache ? await files.list(cache) : [];
    for (const name of names) if (VIEWER_COPY.test(name)) await files.remove(cache + name);
  }

  /** Other apps get a file through the share sheet, which takes only one of the app's own. */
  async function offerToViewers({ name, mimeType }: Save['file'], bytes: Uint8Array<ArrayBuffer>) {
    const cache = files.cacheDirectory();
    if (!cache) return 'saved_no_viewer';
    try {
      await files.writeBytes(cache + name, bytes);
      const outcome = await shareSheet.share({ fileUri: cache + name, mimeType });
      await untilForeground();
      return outcome === 'dismissed' ? 'saved' : 'saved_viewer_requested';
    } catch {
      return 'saved_no_viewer';
    }
  }

  return {
    async selectInvoice(operationId: string, targetId: string, kind: InvoiceFileKind) {
      if (!isUuidText(targetId) || saves.has(operationId)) throw new Error("This save can't begin.");
      const file = { name: `ztv-invoice-${targetId}.${kind}`, mimeType: `application/${kind}` };
      const save: Save = { file, kind };
      saves.set(operationId, save);
      const write = await saveDialog.choose(file);
      if (!write) {
        // The screen says nothing of what ends while the app is away.
        await untilForeground();
        return { status: 'cancelled' };
      }
      save.place = { handle: uuid(), write };
      return { status: 'selected', handle: save.place.handle };
    },

    async stageInvoice(operationId: string, handle: string, kind: InvoiceFileKind, base64: string) {
      const save = saves.get(operationId);
      if (save?.place?.handle !== handle || save.kind !== kind || save.bytes) throw unknownSave();
      const decoded = toByteArray(base64);
      save.bytes = Uint8Array.from(decoded);
      decoded.fill(0);
      return true;
    },

    async commitInvoice(operationId: string, handle: string, openViewer: boolean) {
      const { file, place, bytes } = saves.get(operationId) ?? {};
      if (!file || !bytes || place?.handle !== handle) throw unknownSave();
      // From here on a cancellation must not reach the bytes: it would save a file of zeros.
      saves.delete(operationId);
      try {
        await place.write(bytes);
        return openViewer ? await offerToViewers(file, bytes) : 'saved';
      } finally {
        bytes.fill(0);
      }
    },

    async cancelInvoice(operationId: string) {
      saves.get(operationId)?.bytes?.fill(0);
      saves.delete(operationId);
      await removeCopies();
      return true;
    },
  };
}
