import { isUuidText } from '../../../core/ids';
import type { InvoiceCommitResult, InvoiceSavePort } from '../../documents/androidInvoiceNativePort';
import type { InvoiceFileKind } from '../../documents/validateInvoiceBytes';
import { InvoiceFileCleanupError } from './invoiceDocumentErrors';
import type { DeliveryMode, InvoiceDocumentTarget } from './invoiceDocumentTarget';

export type InvoiceSaveResult = InvoiceCommitResult | 'cancelled' | 'unavailable';

/** Takes a granted address, which holds until `expiresAt`. */
export type GrantSink = (grant: { url: string; expiresAt: number }) => Promise<void>;

export interface InvoiceNativeOptions {
  port: InvoiceSavePort;
  isCurrent: () => boolean;
  now: () => number;
  providerAllowed: () => boolean;
  authorize: (target: InvoiceDocumentTarget, signal: AbortSignal) => Promise<void>;
  /** Leaves the sink out while the file isn't ready. */
  deliver: (
    target: InvoiceDocumentTarget,
    format: InvoiceFileKind,
    mode: DeliveryMode,
    signal: AbortSignal,
    sink: GrantSink,
  ) => Promise<unknown>;
}

interface Save {
  id: string;
  controller: AbortController;
  target: InvoiceDocumentTarget;
  format: InvoiceFileKind;
  openAfterSave: boolean;
  mode: DeliveryMode;
  selecting: boolean;
  committed: boolean;
}

export type InvoiceNativeActions = ReturnType<typeof createInvoiceNativeActions>;

/** Saves one invoice at a time, and proves before each step that it's still the member's. */
export function createInvoiceNativeActions(options: InvoiceNativeOptions) {
  const { port, isCurrent, now, providerAllowed, authorize, deliver } = options;
  let running: Save | null = null;
  const isAllowed = (mode: DeliveryMode) => mode === 'stored' || providerAllowed();

  function cancel(): void {
    if (!running) return;
    running.controller.abort();
    port.cancel(running.id).catch(() => {});
  }

  async function carryOut(save: Save): Promise<InvoiceSaveResult> {
    const { id, target, format, openAfterSave, mode } = save;
    const { signal } = save.controller;
    function guard(): void {
      const mayGoOn = isCurrent() && !signal.aborted && isAllowed(mode) && (port.isAvailable?.() ?? true);
      if (!mayGoOn) throw new Error('原票保存已取消');
    }

    guard();
    await authorize(target, signal);
    guard();
    save.selecting = true;
    const handle = await port.select(id, target.targetId, format);
    if (!handle) return 'cancelled';
    await port.foreground(signal);
    save.selecting = false;
    guard();

    let result: InvoiceSaveResult = 'unavailable';
    await deliver(target, format, mode, signal, async ({ url, expiresAt }) => {
      function checkInTime(): void {
        guard();
        if (!(now() < expiresAt)) throw new Error('本次原票链接已失效，请重新操作');
      }
      async function proveAgain(): Promise<void> {
        checkInTime();
        await authorize(target, signal);
        checkInTime();
      }
      checkInTime();
      const bytes = await port.download(url, format, signal);
      try {
        await proveAgain();
        await port.stage(id, handle, format, bytes);
      } finally {
        bytes.fill(0);
      }
      await proveAgain();
      save.selecting = openAfterSave;
      result = await port.commit(id, handle, openAfterSave);
      guard();
      save.committed = true;
    });
    return result;
  }

  return {
    /** The system's picker, or a viewer of the saved file, may have the foreground. */
    isSelecting: (): boolean => running?.selecting ?? false,
    cancel,

    async save(
      target: InvoiceDocumentTarget,
      format: InvoiceFileKind,
      openAfterSave: boolean,
      signal: AbortSignal,
      mode: DeliveryMode = 'stored',
    ): Promise<InvoiceSaveResult> {
      if (running || !isAllowed(mode)) throw new Error('原票保存暂不可用');
      const id = port.operationId();
      if (!isUuidText(id)) throw new Error('无法建立安全保存操作');
      const controller = new AbortController();
      const save = {
        id,
        controller,
        target,
        format,
        openAfterSave,
        mode,
        selecting: false,
        committed: false,
      };
      running = save;
      if (signal.aborted) controller.abort();
      signal.addEventListener('abort', cancel);
      try {
        return await carryOut(save);
      } finally {
        signal.removeEventListener('abort', cancel);
        await port
          .cancel(id, save.committed)
          .catch(() => Promise.reject(new InvoiceFileCleanupError()))
          .finally(() => (running = null));
      }
    },
  };
}
