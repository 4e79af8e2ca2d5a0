import { BYTE_ORDER_MARK } from '../../core/csv';
import { isUuidText, uuid } from '../../core/ids';
import { lengthOf } from '../../core/textPieces';
import { encodeInPieces } from '../../platform/encodeInPieces';
import { isInForeground } from '../../platform/foreground';
import type { Files, SaveDialog, ShareSheet } from '../../platform/ports';

export type ExportErrorCode =
  | 'EXPORT_SAVE_FAILED'
  | 'EXPORT_TOO_LARGE'
  | 'EXPORT_BUSY'
  | 'EXPORT_SCOPE_CHANGED'
  | 'EXPORT_SHARE_FAILED'
  | 'EXPORT_INVALID';

const FILE_NAME = /^ztv-[a-z\d-]+\.csv$/;
const MIME_TYPE = 'text/csv';
const MAX_LENGTH = 10 * 1024 * 1024;

const failure = (code: ExportErrorCode) => Object.assign(new Error(code), { code });

function failWith(code: ExportErrorCode): () => never {
  return () => {
    throw failure(code);
  };
}

interface Scope {
  /** The latest file of the scope. It's held in memory only, since it's personal data in the clear. */
  saved?: { handle: string; fileName: string; pieces: string[] };
}

/** The CSV calls of `ZtvDataExport`. */
export function createCsvExportModule(phone: {
  saveDialog: SaveDialog;
  shareSheet: ShareSheet;
  files: Files;
}) {
  const { saveDialog, shareSheet, files } = phone;
  const scopes = new Map<string, Scope>();
  let isSheetOpen = false;

  async function inSheet<T>(visit: () => Promise<T>): Promise<T> {
    if (isSheetOpen) throw failure('EXPORT_BUSY');
    isSheetOpen = true;
    try {
      return await visit();
    } finally {
      isSheetOpen = false;
    }
  }

  /** This also takes the copy of an app that was killed while its sheet was open. */
  async function removeCopies(): Promise<void> {
    const cache = files.cacheDirectory();
    const names = cache ? await files.list(cache) : [];
    await Promise.all(names.filter((name) => FILE_NAME.test(name)).map((name) => files.remove(cache + name)));
  }

  /** The share sheet takes only a file of the app's own. */
  async function shareCopy(fileName: string, bytes: Uint8Array<ArrayBuffer>): Promise<void> {
    const cache = files.cacheDirectory();
    if (!cache) throw new Error('The phone has no cache directory.');
    try {
      await files.writeBytes(cache + fileName, bytes);
      await shareSheet.share({ fileUri: cache + fileName, mimeType: MIME_TYPE });
    } finally {
      await removeCopies().catch(() => {});
    }
  }

  const saveCsvPieces = (scopeId: string, fileName: string, pieces: string[]) =>
    inSheet(async () => {
      if (!isUuidText(scopeId) || !FILE_NAME.test(fileName) || !pieces[0]?.startsWith(BYTE_ORDER_MARK)) {
        throw failure('EXPORT_INVALID');
      }
      if (lengthOf(pieces) > MAX_LENGTH) throw failure('EXPORT_TOO_LARGE');
      const scope: Scope = {};
      scopes.set(scopeId, scope);
      await removeCopies().catch(() => {});
      const write = await saveDialog
        .choose({ name: fileName, mimeType: MIME_TYPE })
        .catch(failWith('EXPORT_SAVE_FAILED'));
      if (!write) return { status: 'cancelled' };
      if (scopes.get(scopeId) !== scope) throw failure('EXPORT_SCOPE_CHANGED');
      await write(pieces).catch(failWith('EXPORT_SAVE_FAILED'));
      scope.saved = { handle: uuid(), fileName, pieces };
      return { status: 'saved', handle: scope.saved.handle };
    });

  return {
    saveCsvPieces,
    saveCsv: (scopeId: string, fileName: string, text: string) => saveCsvPieces(scopeId, fileName, [text]),

    shareSaved: (scopeId: string, handle: string) =>
      inSheet(async () => {
        const saved = scopes.get(scopeId)?.saved;
        if (saved?.handle !== handle) throw failure('EXPORT_SCOPE_CHANGED');
        const bytes = await encodeInPieces(saved.pieces);
        // A long file takes a while, and the member may have left the page or the app.
        if (scopes.get(scopeId)?.saved !== saved || !isInForeground()) throw failure('EXPORT_SHARE_FAILED');
        await shareCopy(saved.fileName, bytes).catch(failWith('EXPORT_SHARE_FAILED'));
      }),

    cancel: (scopeId: string): void => void scopes.delete(scopeId),
  };
}
