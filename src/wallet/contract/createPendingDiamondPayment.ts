/*
 * Carries one diamond payment from quote to final state, with a record in storage that outlives a
 * crash. A start writes the record, creates the order, opens WeChat and then asks the server how
 * it went. When a record already exists, both restore and start go on with that one instead. The
 * record is removed once the order has been credited or has failed, and until then it blocks a new
 * attempt.
 */
import { fault } from '../../core/ensure';
import { acceptsCheckout, type RechargeQuote, validQuote } from '../../core/finance/funding';
import { isAttemptId } from '../../core/ids';
import { exclusive } from '../../core/journal/exclusive';
import { createTypedRecord } from '../../core/journal/journalRecord';
import { isSafeInteger } from '../../core/json';
import type { TextStorage } from '../../core/session/sessionStorage';
import { is } from '../../core/shape';
import { paymentStorageKey } from '../recharge/rechargeJournal';
import type { PaymentRecoveryResult } from '../recharge/recovery/paymentRecoveryResult';
import type { DiamondGateway } from './createWechatDiamondGateway';
import {
  contractId,
  type DiamondPaymentOrder,
  type PendingDiamondPaymentRecord,
  pendingRecordOf,
} from './diamondPaymentContract';

export interface PendingPaymentContext {
  accountId: string;
  distribution: string;
  storage: TextStorage;
  gateway: DiamondGateway;
  newAttemptId: () => string;
  /**
   * Asked again around slow steps, since the member can switch accounts while a request is under
   * way.
   */
  isAccountCurrent: () => boolean;
}

export type PendingDiamondPayment = ReturnType<typeof createPendingDiamondPayment>;

/**
 * The order must match the record in every identifying field. With no order id recorded yet, any
 * well-formed one is accepted; afterwards it has to be the same.
 */
const orderOf = (record: PendingDiamondPaymentRecord) =>
  is.record({
    accountId: is.equal(record.accountId),
    distribution: is.equal(record.distribution),
    attemptId: is.equal(record.attemptId),
    quoteId: is.equal(record.quoteId),
    orderId: contractId.where((id) => id === (record.orderId ?? id)),
    presentation: is.string.where((presentation) => acceptsCheckout(record.distribution, presentation)),
    status: is.oneOf(['pending', 'succeeded', 'closed', 'failed']),
    ledgerStatus: is.oneOf(['pending', 'credited']),
  });

/**
 * Both statuses have to agree before an order counts as ended. 'succeeded' with a pending ledger
 * is still pending, and so is 'credited' on a closed order; only 'closed' or 'failed' with nothing
 * credited gives 'failed'.
 */
function stateOf({ status, ledgerStatus, creditedDiamonds }: DiamondPaymentOrder) {
  if (ledgerStatus === 'pending') return status === 'failed' || status === 'closed' ? 'failed' : 'pending';
  return status === 'succeeded' && isSafeInteger(creditedDiamonds, 1) ? 'credited' : 'pending';
}

/** One payment for a quote at a time. Its record stays until the server says how the order ended. */
export function createPendingDiamondPayment(context: PendingPaymentContext) {
  const { accountId, distribution, storage, gateway, newAttemptId, isAccountCurrent } = context;
  const key = paymentStorageKey(accountId, distribution);
  const check = () => {
    if (!isAccountCurrent()) throw new Error('账户会话已切换，原支付上下文保留在原账号下');
  };
  const damaged = fault('待支付上下文无效，保留原记录并停止处理');
  const shape = pendingRecordOf(accountId, distribution);
  const stored = createTypedRecord({ storage, key, shape, check, damaged, unsaved: damaged });
  const busy = fault('原支付单正在处理中，请勿重复操作');

  async function accept(record: PendingDiamondPaymentRecord, order: DiamondPaymentOrder) {
    const { orderId } = orderOf(record).require(order, fault('支付单或客户端能力不匹配，已停止'));
    // The order id is saved before the state is judged, so a pending order can later be queried by
    // it.
    await stored.write({ ...record, orderId });
    const state = stateOf(order);
    if (state !== 'pending') await stored.remove();
    return { state, orderId } satisfies PaymentRecoveryResult;
  }

  async function settle(record: PendingDiamondPaymentRecord): Promise<PaymentRecoveryResult> {
    check();
    // A record without an order id comes from a start that was interrupted around the creation, so
    // the order has to be searched for by what the record does hold.
    const order = await (record.orderId ? gateway.queryOriginal(record) : gateway.findOriginal(record));
    check();
    // Finding no order doesn't prove that none was made, so the record stays and the answer is
    // pending.
    return order ? accept(record, order) : { state: 'pending', orderId: record.orderId };
  }

  async function begin(quote: RechargeQuote): Promise<PaymentRecoveryResult> {
    if (!validQuote(quote, accountId, distribution)) throw new Error('充值报价已失效或与账号不匹配');
    const attemptId = newAttemptId();
    if (!isAttemptId(attemptId)) throw new Error('支付请求标识无效');
    // Written before the server is asked: if the app dies during the creation, the attempt id is
    // still there to find the order by.
    const record = await stored.write({
      version: 1,
      accountId,
      distribution,
      attemptId,
      quoteId: quote.id,
      orderId: null,
    });
    const order = await gateway.create(quote, attemptId);
    const result = await accept(record, order);
    // An order that already shows progress isn't opened in WeChat, so that it can't be paid twice.
    if (order.status !== 'pending' || order.ledgerStatus !== 'pending') return result;
    await gateway.openNative(order);
    // What WeChat reports back is not used; the server's word decides.
    return settle({ ...record, orderId: result.orderId });
  }

  const settleOr = (otherwise: () => Promise<PaymentRecoveryResult>) =>
    exclusive({ storage, space: 'diamond payment', key }, busy, async () => {
      // Read inside the exclusive section, so that two quick starts can't both find the storage
      // empty. The second one fails as busy.
      const record = await stored.read();
      return record ? settle(record) : otherwise();
    });

  return {
    accountId,
    distribution,
    restore: () => settleOr(async () => ({ state: 'idle', orderId: null })),
    /** With a payment on record, settles that one and leaves the quote alone. */
    start: (quote: RechargeQuote) => settleOr(() => begin(quote)),
  };
}
