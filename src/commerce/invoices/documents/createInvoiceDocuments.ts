import { createViewState } from '../../../core/createViewState';
import { appLifecycle } from '../../../platform/appLifecycle';
import { isInForeground } from '../../../platform/foreground';
import type { AfterSalesRecord } from '../../afterSales/afterSalesRecord';
import type { InvoiceDocumentClient } from './createAndroidInvoiceDocumentClient';
import { askForFormat, askToOpen, NOT_SAVED, OPENED, SAVED } from './documentTexts';
import {
  DOCUMENT_UNAVAILABLE,
  InvoiceDocumentAccessError,
  InvoiceFileCleanupError,
  refusalOf,
} from './invoiceDocumentErrors';
import type { DeliveryMode, InvoiceDocumentTarget } from './invoiceDocumentTarget';

interface Outcome {
  message: string;
  /** The stored file can't be had, so the provider's is offered. */
  lacksStoredFile?: boolean;
}

interface Operation<Answer> {
  mode: DeliveryMode;
  ask: () => Promise<Answer | false | null>;
  act: (answer: Answer, signal: AbortSignal) => Promise<Outcome>;
  onFailure: (error: unknown) => Outcome;
}

export type InvoiceOfDocuments = Pick<AfterSalesRecord, 'id' | 'orderId' | 'sourcePage' | 'adjustments'>;

function saveFailure(error: unknown): Outcome {
  const lacksGrant = error instanceof InvoiceDocumentAccessError && error.reason !== undefined;
  if (lacksGrant) return { message: error.message, lacksStoredFile: true };
  return { message: error instanceof InvoiceFileCleanupError ? error.message : NOT_SAVED };
}

/** Opens and saves the documents of one invoice, each after a question. */
export function createInvoiceDocuments(
  { id, orderId, sourcePage }: InvoiceOfDocuments,
  client: InvoiceDocumentClient,
  onAccessDenied: (status: 401 | 403) => void,
) {
  const nothingKnown = { message: '', providerOffered: false };
  const { getSnapshot, subscribe, change } = createViewState({ disabled: false, ...nothingKnown });
  const invoice: InvoiceDocumentTarget = {
    kind: 'invoice',
    invoiceId: id,
    targetId: id,
    orderId,
    ...(sourcePage !== undefined && { sourcePage }),
  };
  let isOpen = false;
  let running: AbortController | null = null;

  /** Aborting also cancels a save. Another invoice's save, which shares the client, goes on. */
  function stop(): void {
    running?.abort();
    running = null;
    change({ disabled: false });
  }

  async function run<Answer>({ mode, ask, act, onFailure }: Operation<Answer>): Promise<void> {
    const mayRun = () => isOpen && isInForeground() && (mode === 'stored' || client.providerDownloadEnabled);
    if (running || !mayRun()) return;
    const own = (running = new AbortController());
    const isCurrent = () => running === own && mayRun();
    function show({ message, lacksStoredFile }: Outcome): void {
      if (isCurrent())
        change({ message, ...(lacksStoredFile && mode === 'stored' && { providerOffered: true }) });
    }

    change({ disabled: true });
    try {
      const answer = await ask();
      if (answer && isCurrent()) show(await act(answer, own.signal));
    } catch (error) {
      show(onFailure(error));
      const status = refusalOf(error);
      if (status && isCurrent()) onAccessDenied(status);
    } finally {
      if (running === own) stop();
    }
  }

  const view = (target: InvoiceDocumentTarget, mode: DeliveryMode) =>
    run({
      mode,
      ask: () => askToOpen(mode),
      async act(_, signal) {
        change({ message: '正在核对票据查看权限…' });
        const { status } = await client.open(target, signal, mode);
        return {
          message: OPENED[status],
          lacksStoredFile: status === 'unavailable' && target.kind === 'invoice',
        };
      },
      onFailure: (error) => ({
        message: error instanceof InvoiceDocumentAccessError ? error.message : DOCUMENT_UNAVAILABLE,
      }),
    });

  return {
    getSnapshot,
    subscribe,
    open() {
      isOpen = true;
      const stopListening = appLifecycle.onState((state) => {
        if (state !== 'active' && !client.native?.isSelecting()) stop();
      });
      return () => {
        isOpen = false;
        stopListening();
        stop();
      };
    },

    /** What was said of the document no longer holds, unless it's about to be opened. */
    forget(): void {
      if (!running) change(nothingKnown);
    },

    viewInvoice: (mode: DeliveryMode) => view(invoice, mode),
    viewAdjustment: (targetId: string) => view({ ...invoice, kind: 'adjustment', targetId }, 'stored'),

    async save(mode: DeliveryMode, openAfterSave: boolean): Promise<void> {
      const { native } = client;
      if (!native) return;
      await run({
        mode,
        ask: () => askForFormat(mode),
        async act(format, signal) {
          // The word that an earlier file was saved must not stand for this one.
          change({ message: '' });
          const result = await native.save(invoice, format, openAfterSave, signal, mode);
          return { message: SAVED[result], lacksStoredFile: result === 'unavailable' };
        },
        onFailure: saveFailure,
      });
    },
  };
}
