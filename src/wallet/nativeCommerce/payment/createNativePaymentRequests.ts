import { recordOf } from '../../../core/json';
import { type Send, uncached } from '../../../core/request/scopedRequest';
import { isProviderResultFor } from '../../paymentOrder';
import type { RechargeAttempt } from '../../recharge/rechargeReplies';
import { NativeCommerceError } from '../nativeCommerceError';
import { nativeRecord } from '../nativeCommerceQuote';
import type { NativeOrderJournal } from '../nativeOrderJournal';
import {
  type NativePaymentOrder,
  readNativePaymentAttempt,
  readNativePaymentOrder,
} from './nativePaymentOrder';

export type PaymentCommand = 'query' | 'close';

function idsOf({ orderId, paymentOrderId }: NativeOrderJournal) {
  if (!orderId || !paymentOrderId) throw new NativeCommerceError('原支付单尚未确认，不会创建替代单');
  return { orderId, paymentOrderId };
}

function readKnownPayment(reply: unknown, journal: NativeOrderJournal): NativePaymentOrder {
  const { orderId, paymentOrderId } = idsOf(journal);
  const collection = journal.checkout?.collection ?? undefined;
  return readNativePaymentOrder(reply, orderId, journal.quote, paymentOrderId, collection);
}

const readKnownAttempt = (reply: unknown, journal: NativeOrderJournal) =>
  readNativePaymentAttempt(reply, idsOf(journal).paymentOrderId, journal.checkout?.attemptId ?? undefined);

/** The requests about an order's payment. Each reply has to fit all that the journal knows. */
export function createNativePaymentRequests(request: Send, checkPaying: () => void) {
  const pathOf = (journal: NativeOrderJournal) => `/payment-orders/${idsOf(journal).paymentOrderId}`;
  const get = (path: string) => request(path, { method: 'GET', retryCount: 0, ...uncached });

  function post(path: string, key: string, body?: object): Promise<unknown> {
    checkPaying();
    const options = { method: 'POST', retryCount: 0, headers: { 'Idempotency-Key': key } };
    return request(path, body ? { ...options, body: JSON.stringify(body) } : options);
  }

  return {
    payment: async (journal: NativeOrderJournal) => readKnownPayment(await get(pathOf(journal)), journal),

    async activeAttempt(journal: NativeOrderJournal): Promise<RechargeAttempt | null> {
      const { attempt } = nativeRecord(await get(`${pathOf(journal)}/attempts/active`));
      return attempt === null ? null : readKnownAttempt(attempt, journal);
    },

    async createPayment({ orderId, quote }: NativeOrderJournal, key: string): Promise<NativePaymentOrder> {
      if (!orderId) throw new NativeCommerceError();
      const reply = await post('/payment-orders', key, { businessOrderId: orderId });
      return readNativePaymentOrder(reply, orderId, quote);
    },

    createAttempt: async (journal: NativeOrderJournal, key: string) =>
      readKnownAttempt(await post(`${pathOf(journal)}/attempts`, key), journal),

    async command(journal: NativeOrderJournal, command: PaymentCommand, key: string): Promise<void> {
      const { order, attempt, providerResult } = nativeRecord(
        await post(`${pathOf(journal)}/${command}`, key),
      );
      if (order !== null) readKnownPayment(order, journal);
      if (attempt !== null) readKnownAttempt(attempt, journal);
      if (!isProviderResultFor(recordOf(providerResult), journal.quote.expectedAmountMinor)) {
        throw new NativeCommerceError('渠道查询结果与原订单不一致');
      }
    },
  };
}
