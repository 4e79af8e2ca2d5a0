/*
 * Loads a merchant's invoicing workspace and sends the approval of an application, keeping a
 * stored record so that an uncertain outcome can't lead to a second submission. An approval passes
 * the input checks, takes a lock on the application, compares it with a freshly loaded workspace,
 * writes the record and only then posts. The record goes when the reply shows an ended application
 * or the failure proves that nothing was applied; otherwise it stays and blocks further approvals
 * until a later inspect finds the end.
 */
import { isAttemptId, nativeEntityId } from '../../../core/ids';
import { exclusive } from '../../../core/journal/exclusive';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import { serverNow } from '../../../core/serverClock';
import { createMerchantRequests } from '../../createMerchantRequests';
import { invoiceWritesEnabled, invoicingPath, type InvoicingPorts } from '../invoicingPorts';
import { merchantScope } from '../../merchantScope';
import { NO_INVOICING_RIGHT, provesNotApplied } from '../setupRefusals';
import { hasEnded, type ManagedInvoice, readManagedInvoice } from './managedInvoice';
import { managedInvoiceJournal } from './managedInvoiceJournal';
import { canApproveManagedInvoice, readManagedInvoiceWorkspace } from './managedInvoiceWorkspace';

/** An application, and whether this phone still waits for the outcome of its approval. */
export interface InspectedInvoice {
  invoice: ManagedInvoice;
  pending: boolean;
}

export const MAX_NOTE_LENGTH = 500;
/**
 * Counts the trimmed text, since that is what gets sent: ' 好 ' leaves one character and is
 * refused, ' 已核对 ' leaves three and passes.
 */
export const isReviewNote = (typed: string) =>
  typed.trim().length >= 2 && typed.trim().length <= MAX_NOTE_LENGTH;

const notApplied = refusal('本次审核未完成，请核对原发票状态和开票资格后重试');
const unsettled = refusal('原开票结果待核对，请查询原单，不会自动重试');

/**
 * The fields in which a freshly loaded application must equal the one the user saw. The lifecycle
 * isn't among them, since canApproveManagedInvoice judges it on the fresh copy.
 */
const AS_SHOWN = ['id', 'merchantId', 'version', 'generation', 'number', 'netMinor'] as const;

/** Reads a merchant's automatic invoicing, and approves each application at most once from this phone. */
export function createManagedInvoiceClient(ports: InvoicingPorts) {
  const { storage, now = serverNow } = ports;
  const scope = merchantScope(ports);
  const base = invoicingPath(scope.communityId);
  const { isCurrent, check, send, bracketed } = createMerchantRequests(ports, {
    stale: refusal('账号或社群已变化，请重新进入开票工作区'),
    denied: refusal(NO_INVOICING_RIGHT),
  });
  const journalOf = (invoiceId: string) => managedInvoiceJournal(storage, scope, invoiceId);

  const load = (signal?: AbortSignal) =>
    bracketed(signal, async () => readManagedInvoiceWorkspace(await send(base, { signal }), now()));

  const pending = async (invoiceId: string) => journalOf(invoiceId).read();

  /** Forgets the approval once the application has come to an end. */
  async function inspect(invoiceId: string, signal?: AbortSignal) {
    const workspace = await load(signal);
    const journal = journalOf(invoiceId);
    const invoice = workspace.invoices.find(({ id }) => id === invoiceId);
    if (!invoice) throw new NonpaymentInputError('原发票不在当前商户工作区中，请重新查询');
    const record = await journal.read();
    check(signal);
    // An end belongs to this approval only if the application's generation has reached the
    // recorded one. With generation 1 on record, an ended application still at 0 leaves the record
    // in place.
    const isSettled = record !== null && invoice.generation >= record.generation && hasEnded(invoice);
    if (isSettled) await journal.remove();
    return { workspace, invoice, pending: record !== null && !isSettled };
  }

  async function requireApprovable(shown: ManagedInvoice, taxItemId: string, signal?: AbortSignal) {
    if (await pending(shown.id))
      throw new NonpaymentInputError('原开票结果仍待核对，只能查询原单，不会再次提交');
    const workspace = await load(signal);
    const fresh = workspace.invoices.find((one) => AS_SHOWN.every((field) => one[field] === shown[field]));
    if (!fresh || !canApproveManagedInvoice(workspace, fresh)) {
      throw new NonpaymentInputError('原发票或开票资格已变化，请重新查询并核对');
    }
    if (!workspace.taxItems.some(({ id, active }) => id === taxItemId && active)) {
      throw new NonpaymentInputError('所选税务项目已失效或不属于当前商户');
    }
  }

  async function sendApproval(
    { id, merchantId, number, generation }: ManagedInvoice,
    body: string,
    signal?: AbortSignal,
  ): Promise<InspectedInvoice> {
    const journal = journalOf(id);
    const requestId = ports.uuid();
    if (!isAttemptId(requestId)) throw new NonpaymentInputError('本次操作标识尚未就绪');
    const mark = (phase: 'sending' | 'unknown') => journal.write({ generation, requestId, phase });

    // The record must be stored before the request leaves. If the app dies in between, the next
    // start finds it and blocks a second approval.
    await mark('sending');
    // The page may have been left while the record was being written. Nothing has been posted yet,
    // so the record can go.
    if (!isCurrent(signal)) {
      await journal.remove();
      throw notApplied();
    }
    try {
      const reply = await send(`${base}/invoices/${id}/approve`, { method: 'POST', body, signal });
      const invoice = readManagedInvoice(reply, merchantId);
      // A reply about another application or an older generation confirms nothing. This throw
      // lands in the catch below, which keeps the record as unknown.
      if (invoice.id !== id || invoice.number !== number || invoice.generation < generation)
        throw unsettled();
      if (hasEnded(invoice)) await journal.remove();
      else await mark(invoice.lifecycle === 'RESULT_UNKNOWN' ? 'unknown' : 'sending');
      return { invoice, pending: !hasEnded(invoice) };
    } catch (failure) {
      // Only a failure that proves nothing was applied frees the application. Others, such as a
      // 401, leave the outcome open, so the record stays.
      if (provesNotApplied(failure)) {
        await journal.remove();
        throw notApplied();
      }
      await mark('unknown');
      throw unsettled();
    }
  }

  async function approve(
    shown: ManagedInvoice,
    taxItemId: string,
    reason: string,
    confirmed: boolean,
    signal?: AbortSignal,
  ): Promise<InspectedInvoice> {
    check(signal);
    if (!invoiceWritesEnabled(ports)) {
      throw new NonpaymentInputError('当前版本只查询开票工作区，实际审核提交尚未开放');
    }
    if (!confirmed || !isReviewNote(reason)) throw new NonpaymentInputError('请填写审核说明并确认本次操作');
    const body = JSON.stringify({ taxItemId: nativeEntityId(taxItemId), reason: reason.trim() });
    // The lock spans both the check and the send. Without it, two quick taps could both find no
    // record and both post.
    const lock = { storage, space: 'managed invoice', key: journalOf(shown.id).key };
    return exclusive(lock, refusal('本张发票正在处理，请勿重复点击'), async () => {
      await requireApprovable(shown, taxItemId, signal);
      return sendApproval(shown, body, signal);
    });
  }

  return { load, pending, inspect, approve };
}
