/*
 * Holds the state of the managed invoicing page: the workspace last read, the selected application
 * and the draft of its review. Raising reloads starts an effect that reads again and inspects the
 * selection, if there is one. An approval goes from the checks in approve through a confirmation
 * to submit, which sends the draft and puts the receipt into both the selection and the list. An
 * operation that is no longer current leaves the page's state alone when its request returns.
 */
import { useEffect, useState } from 'react';

import type { RunningOperation } from '../../../core/currentness/createOperations';
import { useOperation } from '../../../core/currentness/useOperation';
import { isConfirmed } from '../../../core/isConfirmed';
import { refusalOr } from '../../../core/messages/refusalOr';
import { useLatest } from '../../../navigation/useLatest';
import type { MerchantSession } from '../../merchantPorts';
import {
  createManagedInvoiceClient,
  type InspectedInvoice,
  isReviewNote,
} from './createManagedInvoiceClient';
import { type InvoicingOverrides, invoiceWritesEnabled, invoicingPorts } from '../invoicingPorts';
import type { ManagedInvoice } from './managedInvoice';
import { canApproveManagedInvoice, type ManagedInvoiceWorkspace } from './managedInvoiceWorkspace';

const EMPTY_DRAFT = { taxItemId: '', note: '' };

/**
 * RESULT_UNKNOWN is tested first because it is pending too, and would otherwise be reported as
 * accepted.
 */
function outcomeOf({ invoice, pending }: InspectedInvoice): string {
  if (invoice.lifecycle === 'RESULT_UNKNOWN') return '开票结果仍待核对，请只查询原单，不要再次提交';
  return pending ? '服务器已受理本次审核，正在等待实际开票结果' : `服务器已更新原单：${invoice.statusLabel}`;
}

const confirmApproval = ({ number }: ManagedInvoice) =>
  isConfirmed(
    '确认提交开票审核',
    `申请单：${number}\n确认后由服务器核验并推进开票流程，受理不等于开具成功。结果待核对时不会自动重试。`,
    { text: '确认提交' },
    '返回核对',
  );

const confirmDiscard = () =>
  isConfirmed(
    '保留本次审核内容？',
    '选择其他申请会放弃尚未提交的审核内容。',
    { text: '放弃并选择' },
    '继续编辑',
  );

/** The workspace as it was last read, and the one application that is being reviewed. */
export function useManagedInvoices(session: MerchantSession, ports?: InvoicingOverrides) {
  const [workspace, setWorkspace] = useState<ManagedInvoiceWorkspace | null>(null);
  const [selection, setSelection] = useState<InspectedInvoice | null>(null);
  const [draft, setDraft] = useState(EMPTY_DRAFT);
  const [isVerified, setVerified] = useState(false);
  const [reloads, setReloads] = useState(0);
  const { run, stop, askAndRun, say, busy, asking, message, failed } = useOperation([], {
    sentenceFor: (error) => refusalOr(error, '自动开票工作区读取失败，原数据待核对，暂不能提交'),
  });

  const clientFor = ({ isCurrent }: RunningOperation) =>
    createManagedInvoiceClient(invoicingPorts(session, isCurrent, ports));
  // Lets the effect and the confirmation see the newest values. As dependencies of the effect,
  // they would cause a reload on each keystroke.
  const latest = useLatest({ clientFor, selection, draft });

  useEffect(() => {
    void run(async (running) => {
      // A reload withdraws the permission to approve until it has succeeded. If it fails, the old
      // workspace stays visible but isApprovable is false.
      setVerified(false);
      const client = latest.current.clientFor(running);
      const selected = latest.current.selection?.invoice;
      const inspected = selected && (await client.inspect(selected.id, running.signal));
      const read = inspected?.workspace ?? (await client.load(running.signal));
      if (!running.isCurrent()) return;
      setWorkspace(read);
      if (inspected) setSelection({ invoice: inspected.invoice, pending: inspected.pending });
      setVerified(true);
    });
    return stop;
  }, [run, stop, latest, reloads]);

  const reload = () => setReloads((count) => count + 1);
  const writesEnabled = invoiceWritesEnabled(ports);
  const isDirty = selection !== null && (draft.taxItemId !== '' || draft.note !== '');
  const isApprovable =
    isVerified &&
    workspace !== null &&
    selection?.pending === false &&
    canApproveManagedInvoice(workspace, selection.invoice);

  async function select(invoice: ManagedInvoice): Promise<void> {
    // A tap is ignored while an operation runs or a question is open, and a started draft is
    // dropped only after the user agrees.
    if (busy || asking || (isDirty && !(await confirmDiscard()))) return;
    setDraft(EMPTY_DRAFT);
    // It counts as pending until the phone's record has been looked at.
    setSelection({ invoice, pending: true });
    // The effect that this starts inspects the new selection and replaces the provisional pending
    // with the real one.
    reload();
  }

  async function submit(invoice: ManagedInvoice, running: RunningOperation): Promise<string | void> {
    const client = clientFor(running);
    try {
      const receipt = await client.approve(invoice, draft.taxItemId, draft.note, true, running.signal);
      if (!running.isCurrent()) return;
      const withReceipt = (one: ManagedInvoice) => (one.id === invoice.id ? receipt.invoice : one);
      setSelection(receipt);
      setDraft(EMPTY_DRAFT);
      setWorkspace((shown) => shown && { ...shown, invoices: shown.invoices.map(withReceipt) });
      return outcomeOf(receipt);
    } catch (failure) {
      // The stored record decides what the failure left behind: without one the user may try
      // again, with one the application stays blocked. A record that can't be read counts as
      // pending.
      const pending = await client.pending(invoice.id).then(Boolean, () => true);
      if (running.isCurrent()) setSelection({ invoice, pending });
      throw failure;
    }
  }

  function approve(): void {
    if (!selection || !isApprovable || !writesEnabled || busy || asking) return;
    if (draft.taxItemId === '' || !isReviewNote(draft.note)) {
      return say('请选择当前商户的有效税目，并填写2至500字审核说明');
    }
    // Both are compared by identity. Each edit creates a new draft object, so typing while the
    // question is open makes this false, even if the text ends up the same.
    const isUnchanged = () => latest.current.selection === selection && latest.current.draft === draft;
    void askAndRun(
      async () => (await confirmApproval(selection.invoice)) && isUnchanged(),
      (running) => submit(selection.invoice, running),
      (error) => refusalOr(error, '开票结果尚未确认，请查询原单'),
    );
  }

  const edit = (change: Partial<typeof draft>) => setDraft((typed) => ({ ...typed, ...change }));

  const state = { workspace, selection, draft, busy, asking, message, failed };
  return { ...state, writesEnabled, isDirty, isApprovable, reload, select, edit, approve };
}
export type ManagedInvoices = ReturnType<typeof useManagedInvoices>;
