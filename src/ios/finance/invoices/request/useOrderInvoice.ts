/*
 * Holds the state of one order's invoice form and turns its buttons into guarded operations. The
 * journal is read first, and until that succeeds no operation starts. Preparing checks the order
 * and saves the draft, and submitting records the request before sending it. Each task receives a
 * `save` that writes the journal first and updates the screen afterwards. An invoice found or
 * obtained on the way is shown locally while the lists are read again.
 */
import { useEffect, useState } from 'react';

import { useOperation } from '../../../../core/currentness/useOperation';
import { useScoped } from '../../../../core/currentness/useScoped';
import type { FinancialSession } from '../../../../core/finance/financialRequest';
import { isSameJsonText } from '../../../../core/json';
import { isAccessRefusal } from '../../../../core/request/apiError';
import { useIOSUnsavedChanges } from '../../../../ui/ios/routeContext';
import { readFailure } from '../../../failureSentences';
import type { ConsumerOrder, InvoiceRecord } from '../../financialRecords';
import { type FinancialRead, useFinancialFocus } from '../../useFinancialRead';
import { canApplyInvoice, type InvoiceListResult } from '../customerInvoice';
import { emptyInvoiceFields, type InvoiceFields } from './invoiceFields';
import { type InvoiceDraft, invoiceJournal } from './invoiceJournal';
import { type InvoiceOperation, pendingDraft, prepareInvoice, submitInvoice } from './orderInvoiceSteps';

/** What the invoices' screen hands to everything below it. */
export interface InvoiceAccess {
  scope: FinancialSession;
  operationsEnabled: boolean;
  authorizationCurrent: () => boolean;
  onAuthorizationDenied: () => void;
}

export interface OrderInvoiceInputs extends InvoiceAccess {
  orderId: string;
  invoice: InvoiceRecord | undefined;
  list: FinancialRead<InvoiceListResult>;
  order: FinancialRead<ConsumerOrder>;
  /** Reads the list and the adjustments again. */
  refresh: () => void;
}

export type OrderInvoicePanel = ReturnType<typeof useOrderInvoice>;

const UNSURE = '发票申请结果尚未确认，请查询本订单原申请，不要重复提交';

/** The draft of one order's invoice, with the steps save, check, confirm and request. */
export function useOrderInvoice(inputs: OrderInvoiceInputs) {
  const { scope, orderId, invoice, list, order, operationsEnabled, authorizationCurrent } = inputs;
  const focused = useFinancialFocus();
  const journal = useScoped([scope.accountId, orderId], () => invoiceJournal(scope, orderId));
  const [draft, setDraft] = useState<InvoiceDraft>(() => ({ fields: emptyInvoiceFields(), pending: null }));
  // Starts as the very same empty draft, so nothing counts as unsaved before the first edit. Later
  // it follows what was read from or written to the journal.
  const [saved, setSaved] = useState(draft);
  const [stored, setStored] = useState<'unread' | 'read' | 'unreadable'>('unread');
  const [step, setStep] = useState<'editing' | 'review' | 'confirmed'>('editing');
  const [localInvoice, setLocalInvoice] = useState<InvoiceRecord | null>(null);
  const operation = useOperation([journal], {
    active: focused,
    sentenceFor: readFailure(UNSURE),
    onLeave: ({ message }) => message,
  });
  useIOSUnsavedChanges(!isSameJsonText(draft, saved));

  useEffect(() => {
    // A journal read cannot be called back, so this flag makes the answer for a previous journal,
    // or for an unmounted screen, go unused.
    let isWanted = true;
    journal.read().then(
      (found) => {
        if (!isWanted) return;
        // Finding null leaves the empty draft in place but still counts as read. Only a failed
        // read leaves the form blocked.
        if (found) setDraft(found);
        if (found) setSaved(found);
        setStored('read');
      },
      () => isWanted && setStored('unreadable'),
    );
    return () => {
      isWanted = false;
    };
  }, [journal]);

  const draftLoaded = stored === 'read';
  // The invoice passed in wins. The local one fills the gap until the refreshed list brings it.
  const shownInvoice = invoice ?? localInvoice;
  const isEligible = order.data !== null && canApplyInvoice(order.data);
  // An incomplete list blocks the form too, because an invoice for this order might be missing
  // from it.
  const ready = draftLoaded && !shownInvoice && list.data?.complete === true && isEligible;
  // Setting state during render makes React render again at once, so a review or confirmation is
  // not left standing after focus or readiness is lost. The test on `step` ends the repetition.
  if (step !== 'editing' && !(ready && focused)) setStep('editing');

  function run(task: (running: InvoiceOperation) => Promise<string | void>): void {
    // Saving before the journal was read could put an empty draft over the stored one.
    if (!draftLoaded || !authorizationCurrent()) return;
    void operation.run(async (running) => {
      // Evaluated anew at each call, so a step notices an authorization that lapsed while it was
      // waiting.
      const isCurrent = () => running.isCurrent() && authorizationCurrent();
      async function save(next: InvoiceDraft): Promise<void> {
        await journal.write(next);
        // The journal already has the draft at this point; only the screen update is dropped when
        // the operation is no longer current.
        if (!isCurrent()) return;
        setDraft(next);
        setSaved(next);
      }
      try {
        return await task({ scope, orderId, signal: running.signal, isCurrent, save });
      } catch (error) {
        // The refusal is reported and the error still thrown on, so the operation can also show
        // its sentence.
        if (isCurrent() && isAccessRefusal(error)) inputs.onAuthorizationDenied();
        throw error;
      }
    });
  }

  function show(found: InvoiceRecord): void {
    setLocalInvoice(found);
    inputs.refresh();
  }

  return {
    draft,
    draftLoaded,
    shownInvoice,
    isEligible,
    ready,
    step,
    busy: operation.busy,
    message: stored === 'unreadable' ? '本机原申请无法读取，请保留资料并联系支持' : operation.message,

    edit: (changes: Partial<InvoiceFields>): void => {
      // `pending` is carried over unchanged, so editing the form does not alter the request on
      // record.
      setDraft((before) => ({ ...before, fields: { ...before.fields, ...changes } }));
      setStep('editing');
    },
    toggleConfirmed: () => setStep(step === 'confirmed' ? 'review' : 'confirmed'),
    save: () => run((running) => running.save(draft)),
    prepare: () =>
      run(async (running) => {
        const earlier = await prepareInvoice(running, draft);
        if (!running.isCurrent()) return;
        if (earlier) show(earlier);
        else setStep('review');
      }),
    submit: (): void => {
      // A draft with a pending request is never submitted again, whether that request came from
      // the journal or from this visit.
      if (!operationsEnabled || step !== 'confirmed' || draft.pending) return;
      run(async (running) => {
        // Marks the draft as pending before the first wait, so the next render's `submit` already
        // stops at the check above.
        setDraft(pendingDraft(draft.fields));
        const requested = await submitInvoice(running, draft.fields, operationsEnabled);
        if (!requested || !running.isCurrent()) return;
        show(requested);
        return '已取得本订单发票申请，请以原申请记录为准；本地填写不会覆盖已有发票';
      });
    },
    // Stopping writes nothing to the journal, so a request recorded there stays pending.
    stop: (): void => {
      operation.stop();
      setStep('editing');
      operation.say('已停止等待，原申请结果仍需查询，不代表撤销申请');
    },
  };
}
