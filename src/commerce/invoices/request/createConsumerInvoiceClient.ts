/*
 * Reads an order's invoice and asks for one at most once, even across restarts. The journal is
 * marked pending before the POST, gets the receipt's id after it, and is cleared only when an
 * invoice with that id and the draft's title has been read back, or when the server plainly
 * refused. load and submit share this proof, so a later load can finish what an interrupted submit
 * began. Everything runs under check, which fails once the client is disposed or its session is no
 * longer current.
 */
import { nativeEntityId } from '../../../core/ids';
import { hexUnits } from '../../../core/journal/keySpellings';
import { isOneOf } from '../../../core/json';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import { androidBusinessEntryReleaseConfig } from '../../../core/release/flags';
import { fieldsOf } from '../../../core/request/apiError';
import { type ClientContext, ONCE_AND_FRESH, scopedRequest } from '../../../core/request/scopedRequest';
import { publishApiOrigin } from '../../../core/session/publishStorage';
import type { TextStorage } from '../../../core/session/sessionStorage';
import type { ConsumerOrder } from '../../../wallet/orders/consumerOrder';
import {
  type ConsumerInvoice,
  findOrderInvoice,
  matchesDraft,
  readConsumerInvoice,
  readOrderInvoice,
} from './consumerInvoice';
import { consumerInvoiceBody, type ConsumerInvoiceDraft } from './consumerInvoiceDraft';
import { consumerInvoiceJournal } from './consumerInvoiceJournal';

export const androidConsumerInvoiceSubmitEnabled = androidBusinessEntryReleaseConfig.consumerInvoice;
export const androidConsumerInvoiceExactReadEnabled = true;

/** With these the server says that it made no invoice. */
const REFUSALS = [400, 403, 409, 422];

export interface ConsumerInvoiceOptions extends ClientContext {
  accountId: string;
  orderId: string;
  apiUrl: string;
  order: () => Promise<ConsumerOrder>;
  storage: TextStorage;
  enabled: boolean;
  exactReadEnabled: boolean;
}

export interface ConsumerInvoiceSnapshot {
  order: ConsumerOrder;
  invoice: ConsumerInvoice | null;
  draft: ConsumerInvoiceDraft;
  pending: boolean;
  /** This very call has proved that the stored request made the invoice. */
  originalRequestConfirmed: boolean;
  eligible: boolean;
}

export type ConsumerInvoiceClient = ReturnType<typeof createConsumerInvoiceClient>;

/**
 * A partly refunded order still qualifies, but one paid in another medium than rmb, or to another
 * type of payee than these two, does not.
 */
const isEligible = ({ medium, status, payee }: ConsumerOrder) =>
  medium === 'rmb' &&
  ['paid', 'partially_refunded'].includes(status) &&
  isOneOf(['official', 'merchant'], payee?.type);

const stillPending = refusal('原开票申请尚未确认，请先核对结果');

export function createConsumerInvoiceClient(options: ConsumerInvoiceOptions) {
  const { token, isCurrent, enabled } = options;
  const owner = { accountId: nativeEntityId(options.accountId), orderId: nativeEntityId(options.orderId) };
  // The API origin, account and order are all in the key, so drafts of different servers or
  // members on one device don't mix.
  const key = `consumer-invoice.v1.${hexUnits(publishApiOrigin(options.apiUrl), 1)}.${owner.accountId}.${owner.orderId}`;
  const path = `/invoices/orders/${owner.orderId}`;
  let readsExactly = options.exactReadEnabled;
  let isDisposed = false;
  let isSubmitting = false;

  function check(): void {
    if (isDisposed || !token || !isCurrent()) throw new NonpaymentInputError('账号或订单已变化，请重新进入');
  }
  const journal = consumerInvoiceJournal(options.storage, key, check);
  const send = scopedRequest({ ...options, check, failureFirst: true }, ONCE_AND_FRESH);

  // Asks for the one order first. A 405 switches this client to the member's list for the rest of
  // its life, while a 404 stops with a sentence, because it doesn't show that there is no invoice.
  // Other failures pass through unchanged.
  async function readInvoice(): Promise<ConsumerInvoice | null> {
    if (readsExactly) {
      try {
        return readOrderInvoice(await send(path, { method: 'GET' }), owner);
      } catch (failure) {
        const { status } = fieldsOf(failure);
        if (status === 404)
          throw new NonpaymentInputError('按订单查询发票暂未接通或订单不可访问，原申请已保留，请稍后重试');
        if (status !== 405) throw failure;
        readsExactly = false;
      }
    }
    return findOrderInvoice(await send('/invoices/me', { method: 'GET' }), owner);
  }

  async function readAll() {
    check();
    const order = await options.order();
    // options.order is the caller's own function and may take a while, so the page and session are
    // checked again once it returns.
    check();
    if (order.id !== owner.orderId) throw new NonpaymentInputError('订单归属无法核对');
    const invoice = await readInvoice();
    const { draft, pending, receiptId } = await journal.read();
    const snapshot: ConsumerInvoiceSnapshot = {
      order,
      invoice,
      draft,
      pending,
      originalRequestConfirmed: false,
      eligible: isEligible(order),
    };
    return { snapshot, receiptId };
  }

  async function confirm(
    snapshot: ConsumerInvoiceSnapshot,
    draft: ConsumerInvoiceDraft,
  ): Promise<ConsumerInvoiceSnapshot> {
    // Stored before the snapshot is returned, so a failed write is never reported as confirmed.
    // The receipt id goes with the pending mark, as the record's shape allows one only while
    // pending.
    await journal.write({ draft, pending: false });
    return { ...snapshot, pending: false, originalRequestConfirmed: true };
  }

  // Without a stored receipt id this is false, since the invoice's id is never undefined. An
  // invoice that merely exists for the order proves nothing about this device's request.
  const proves = (
    { invoice }: ConsumerInvoiceSnapshot,
    receiptId: string | undefined,
    draft: ConsumerInvoiceDraft,
  ) => invoice !== null && invoice.id === receiptId && matchesDraft(invoice, draft);

  // Not a pure read: if the app stopped after the receipt was stored, this call finds the invoice,
  // clears the pending mark and reports the confirmation.
  async function load(): Promise<ConsumerInvoiceSnapshot> {
    const { snapshot, receiptId } = await readAll();
    return proves(snapshot, receiptId, snapshot.draft) ? confirm(snapshot, snapshot.draft) : snapshot;
  }

  async function sendOnce(draft: ConsumerInvoiceDraft, body: string): Promise<ConsumerInvoiceSnapshot> {
    const before = await load();
    if (before.pending) throw stillPending();
    // An invoice the order already has is returned as it is, even if the new draft differs from
    // it, and the new draft isn't stored.
    if (before.invoice) return before;
    if (!before.eligible) throw new NonpaymentInputError('当前订单不满足开票条件，请核对原订单');

    // Must come before the POST. If the app is killed in between, the mark remains and blocks
    // another request; written afterwards, a kill could leave an invoice that the device knows
    // nothing of.
    await journal.write({ draft, pending: true });
    const reply = await send(path, { method: 'POST', body }).catch(async (failure: unknown) => {
      // Only a definite refusal clears the mark: a 409 does, a 500 or a timeout doesn't, as the
      // invoice may have been made. The failure is thrown on in either case.
      if (isOneOf(REFUSALS, fieldsOf(failure).status) && isCurrent())
        await journal.write({ draft, pending: false });
      throw failure;
    });
    const receipt = readConsumerInvoice(reply, owner);
    if (!matchesDraft(receipt, draft)) throw new NonpaymentInputError('开票抬头尚未确认，请核对原申请');
    // From here a later load can prove the request by itself, so the id is stored before the read
    // that may fail.
    await journal.write({ draft, pending: true, receiptId: receipt.id });

    const { snapshot } = await readAll();
    if (!proves(snapshot, receipt.id, draft))
      throw new NonpaymentInputError('开票结果尚未确认，请核对原申请');
    return confirm(snapshot, draft);
  }

  return {
    key,
    canSubmit: (): boolean => enabled,
    dispose: (): void => void (isDisposed = true),
    load,

    // Checks the pending mark first, so a draft whose request is unresolved can't be overwritten.
    // consumerInvoiceBody is called just for its errors: a draft that couldn't be submitted isn't
    // saved either.
    async saveDraft(draft: ConsumerInvoiceDraft): Promise<void> {
      if ((await journal.read()).pending) throw stillPending();
      consumerInvoiceBody(draft);
      await journal.write({ draft, pending: false });
    },

    async submit(draft: ConsumerInvoiceDraft): Promise<ConsumerInvoiceSnapshot> {
      check();
      if (isSubmitting) throw new NonpaymentInputError('正在申请发票，请勿重复提交');
      if (!enabled) throw new NonpaymentInputError('申请提交暂未开放，可保存本机开票草稿');
      // Built before the flag is set, so an invalid draft throws without leaving the client marked
      // as submitting. No await lies between the test of that flag and its setting, so two quick
      // calls can't both get through.
      const body = JSON.stringify(consumerInvoiceBody(draft));
      isSubmitting = true;
      try {
        // The copy keeps the stored draft in step with the body already built, even if the caller
        // changes its object while the request runs.
        return await sendOnce({ ...draft }, body);
      } finally {
        isSubmitting = false;
      }
    },
  };
}
