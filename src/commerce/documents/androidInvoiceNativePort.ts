/*
 * Wraps the native invoice calls in a typed port that checks each answer before passing it on. A
 * save runs in order: select yields a handle, stage hands over the bytes for that handle, and
 * commit writes them. The operationId ties these calls together and is also what cancel takes.
 * foreground and download serve the time between choosing a place and staging.
 */
import { fault } from '../../core/ensure';
import { startTimeLimit } from '../../core/request/timeLimit';
import { createAndroidSecureUuid } from '../../core/secureIds';
import { type Checked, is } from '../../core/shape';
import { systemClock } from '../../platform/clock';
import { files } from '../../platform/files';
import { isInForeground, onForeground } from '../../platform/foreground';
import { http } from '../../platform/http';
import { ownModule } from '../../platform/ownModule';
import { saveDialog } from '../../platform/saveDialog';
import { shareSheet } from '../../platform/shareSheet';
import { createInvoiceSaveModule } from './createInvoiceSaveModule';
import { moduleCalls } from './moduleCalls';
import { readInvoiceFileBytes } from './readInvoiceFileBytes';
import { invoiceBytesBase64, type InvoiceFileKind, validateInvoiceBytes } from './validateInvoiceBytes';

export const androidNativeInvoiceFilesEnabled = true;

/**
 * How long foreground waits for the member to come back to the app, 15 seconds.
 */
const RETURN_LIMIT_MS = 15_000;

const selection = is.either(
  is.record({ status: is.equal('selected'), handle: is.matching(/^[\da-f-]{36}$/i) }),
  is.record({ status: is.equal('cancelled') }),
);
const commitResult = is.oneOf(['saved', 'saved_no_viewer', 'saved_viewer_requested']);
export type InvoiceCommitResult = Checked<typeof commitResult>;

export interface InvoiceSavePort {
  isAvailable?: () => boolean;
  operationId: () => string;
  /** A handle of the chosen place; null when the member cancelled. */
  select: (operationId: string, targetId: string, kind: InvoiceFileKind) => Promise<string | null>;
  foreground: (signal: AbortSignal) => Promise<void>;
  download: (url: string, kind: InvoiceFileKind, signal: AbortSignal) => Promise<Uint8Array>;
  stage: (operationId: string, handle: string, kind: InvoiceFileKind, bytes: Uint8Array) => Promise<void>;
  commit: (operationId: string, handle: string, openViewer: boolean) => Promise<InvoiceCommitResult>;
  cancel: (operationId: string, committed?: boolean) => Promise<void>;
}

/**
 * Without a save dialog the factory gives null, and androidInvoiceNativePort then has no port to
 * offer.
 */
const findModule = ownModule('ZtvDataExport', () =>
  saveDialog.isAvailable() ? createInvoiceSaveModule({ saveDialog, shareSheet, files }) : null,
);

async function foreground(signal: AbortSignal): Promise<void> {
  if (signal.aborted) throw new Error('保存已取消');
  if (isInForeground()) return;
  const limit = startTimeLimit(systemClock, RETURN_LIMIT_MS, signal);
  // Does nothing until onForeground has returned the real one, so the finally block can call it
  // even if the wait ends before listening began.
  let stopListening = () => {};
  try {
    await limit.within(() => new Promise<void>((resolve) => (stopListening = onForeground(resolve))));
  } catch {
    // Running out of time and an abort during the wait both end here, with the same message. Only
    // a signal that had aborted beforehand gives 保存已取消.
    throw new Error('请返回前台后重新保存');
  } finally {
    stopListening();
    limit.release();
  }
}

/** Saves an original invoice where the member likes. Absent where files can't be saved. */
export function androidInvoiceNativePort(): InvoiceSavePort | undefined {
  const module = moduleCalls(findModule(), [
    'selectInvoice',
    'stageInvoice',
    'commitInvoice',
    'cancelInvoice',
  ]);
  if (!module) return undefined;
  return {
    // Compares identity, not mere presence: the lookup must still yield the very object this port
    // calls, since handles and staged bytes live in that module.
    isAvailable: () => findModule() === module,
    operationId: createAndroidSecureUuid,
    foreground,
    download: (url, kind, signal) => readInvoiceFileBytes(http, url, kind, signal),
    async select(operationId, targetId, kind) {
      const answer = await module.selectInvoice(operationId, targetId, kind);
      // An answer of neither shape throws, so null stands for a real cancellation and not for an
      // unclear result.
      const chosen = selection.require(answer, fault('保存位置尚未确认'));
      return chosen.status === 'selected' ? chosen.handle : null;
    },
    async stage(operationId, handle, kind, bytes) {
      // Checked before encoding, so bytes that don't fit the kind never reach the module.
      validateInvoiceBytes(bytes, kind);
      const answer = await module.stageInvoice(operationId, handle, kind, invoiceBytesBase64(bytes));
      if (answer !== true) throw new Error('原票写入尚未确认');
    },
    async commit(operationId, handle, openViewer) {
      const answer = await module.commitInvoice(operationId, handle, openViewer);
      // All three results mean that the file was written; they differ in what became of the
      // viewer. A failed write rejects instead.
      return commitResult.require(answer, fault('原票保存结果尚未确认'));
    },
    async cancel(operationId, committed = false) {
      // In createInvoiceSaveModule this wipes staged bytes, forgets the save and deletes viewer
      // copies from the cache, so it has work to do after a commit too.
      if ((await module.cancelInvoice(operationId, committed)) !== true) throw new Error('原票清理未确认');
    },
  };
}
