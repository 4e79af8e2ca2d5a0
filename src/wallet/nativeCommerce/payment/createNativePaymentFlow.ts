import type { WechatNativePort } from '../../../core/finance/wechatPay';
import { isSameJsonText } from '../../../core/json';
import type { Send } from '../../../core/request/scopedRequest';
import { isOpenPayment } from '../../paymentOrder';
import type { HeldOrder } from '../createNativeOrderStore';
import { allowsRoute, type NativeCommerceCapability } from '../nativeCommerceCapability';
import { NativeCommerceError } from '../nativeCommerceError';
import type { NativeCommerceProduct } from '../nativeCommerceQuote';
import { awaitsPayment, type NativeCommerceResult } from '../nativeCommerceResult';
import { createNativePaymentRequests, type PaymentCommand } from './createNativePaymentRequests';
import {
  assertNativePaymentBinding,
  NativePaymentReconfirmationRequired,
  nativePaymentSdkRequest,
} from './nativePaymentOrder';
import {
  type NativeCheckoutState,
  type NativePaymentReview,
  readNativePaymentPayee,
  sameNativePaymentPayee,
} from './nativePaymentState';

type Outcome = Promise<NativeCommerceResult>;

export interface NativePaymentPorts {
  /** Runs the step under the product's lock; refuses a product that wasn't ordered. */
  withJournal: (product: NativeCommerceProduct, step: (held: HeldOrder) => Outcome) => Outcome;
  request: Send;
  capability: (product: NativeCommerceProduct) => Promise<NativeCommerceCapability | null>;
  /** Throws once the account, the session or the page is another one. */
  check: () => void;
  newKey: () => string;
  canPay: () => boolean;
  native?: Pick<WechatNativePort, 'inspect' | 'open'> | null;
}

const staleConfirmation = () => new NativeCommerceError('付款确认已失效，请重新查看原订单');

/**
 * Takes an order to WeChat and back. What creates something is marked as started before it leaves, and is never
 * sent again. What WeChat says on return is ignored: only the server knows whether it was paid.
 */
export function createNativePaymentFlow(ports: NativePaymentPorts) {
  const { withJournal, capability, check, newKey, canPay, native } = ports;
  const requests = createNativePaymentRequests(ports.request, checkPaying);

  function checkPaying(): void {
    check();
    if (!canPay()) throw new NativeCommerceError('当前尚未开放应用付款，可继续查看原订单');
  }

  const checkoutOf = ({ journal }: HeldOrder): NativeCheckoutState =>
    journal.checkout ?? {
      paymentKey: newKey(),
      attemptKey: newKey(),
      queryKey: null,
      closeKey: newKey(),
      paymentCreateStarted: false,
      attemptCreateStarted: false,
      attemptId: null,
      collection: null,
      review: null,
      reviewConsumed: false,
    };

  const note = (held: HeldOrder, change: Partial<NativeCheckoutState>) =>
    held.write({ checkout: { ...checkoutOf(held), ...change } });

  async function permitWechat({ journal: { quote } }: HeldOrder) {
    checkPaying();
    const permission = await capability(quote);
    checkPaying();
    if (!allowsRoute(permission, quote) || !native) {
      throw new NativeCommerceError('此订单暂不支持微信付款，请查询原订单');
    }
    const inspection = await native.inspect();
    checkPaying();
    if (inspection.installed !== true || inspection.paymentSupported !== true) {
      throw new NativeCommerceError('微信未安装、不支持付款或应用绑定尚未核验');
    }
    return { wechat: native, inspection };
  }

  /** False when the payment order was asked for before, and the server still doesn't show it. */
  async function ensurePaymentOrder(held: HeldOrder): Promise<boolean> {
    if (held.journal.paymentOrderId) return true;
    const { paymentCreateStarted, paymentKey } = checkoutOf(held);
    if (paymentCreateStarted) return false;
    await note(held, { paymentCreateStarted: true });
    const { id, collection } = await requests.createPayment(held.journal, paymentKey);
    await held.write({ paymentOrderId: id, checkout: { ...checkoutOf(held), collection } });
    return true;
  }

  /** Null when an attempt was asked for before, and none is active. */
  async function ensureAttempt(held: HeldOrder) {
    const active = await requests.activeAttempt(held.journal);
    const { attemptCreateStarted, attemptKey } = checkoutOf(held);
    if (active || attemptCreateStarted) return active;
    await note(held, { attemptCreateStarted: true });
    return requests.createAttempt(held.journal, attemptKey);
  }

  async function prepare(held: HeldOrder): Outcome {
    checkPaying();
    const before = await held.restore();
    if (!awaitsPayment(before)) return before;
    const { inspection } = await permitWechat(held);
    await note(held, {});
    try {
      if (!(await ensurePaymentOrder(held))) return before;
      const payment = await requests.payment(held.journal);
      await note(held, { collection: payment.collection });
      if (!isOpenPayment(payment)) return await held.restore();
      assertNativePaymentBinding(payment, inspection);

      const attempt = await ensureAttempt(held);
      if (!attempt) return before;
      await note(held, { attemptCreateStarted: true, attemptId: attempt.id });
      // The request isn't used yet. Building it proves that the attempt can be paid now.
      nativePaymentSdkRequest(payment, attempt, inspection);

      const result = await held.restore();
      if (!awaitsPayment(result) || result.payment?.id !== payment.id) return result;
      checkPaying();
      const review: NativePaymentReview = {
        reviewId: newKey(),
        paymentOrderId: payment.id,
        attemptId: attempt.id,
        amountMinor: payment.payableMinor,
        collection: payment.collection,
        payee: readNativePaymentPayee(result.order?.payee),
      };
      await note(held, { review, reviewConsumed: false });
      checkPaying();
      return { ...result, review, quote: { ...held.journal.quote } };
    } catch {
      return held.restore();
    }
  }

  async function confirm(held: HeldOrder, given: NativePaymentReview, isConfirmed: () => boolean): Outcome {
    function checkConfirmed(): void {
      checkPaying();
      if (!isConfirmed()) throw staleConfirmation();
    }
    async function confirmed<T>(step: Promise<T>): Promise<T> {
      const value = await step;
      checkConfirmed();
      return value;
    }

    checkConfirmed();
    const { review, reviewConsumed } = held.journal.checkout ?? {};
    if (!review || reviewConsumed || !isSameJsonText(review, given)) {
      throw staleConfirmation();
    }
    const { amountMinor, payee, attemptId } = review;
    if (!payee) throw new NativePaymentReconfirmationRequired();

    /** The order as it stands now, which mustn't wait for another amount or payee than the member saw. */
    async function restoreReviewed(): Outcome {
      const result = await confirmed(held.restore());
      const { order } = result;
      if (order?.status !== 'pending_payment') return result;
      if (order.money.paidMinor !== amountMinor || !sameNativePaymentPayee(payee, order.payee)) {
        throw new NativePaymentReconfirmationRequired();
      }
      return result;
    }

    const before = await restoreReviewed();
    if (!awaitsPayment(before)) return before;
    const { wechat, inspection } = await confirmed(permitWechat(held));
    const payment = await confirmed(requests.payment(held.journal));
    const attempt = await confirmed(requests.activeAttempt(held.journal));
    if (attempt?.id !== attemptId) throw new NativeCommerceError('原支付尝试已变化，请重新查询');
    nativePaymentSdkRequest(payment, attempt, inspection);

    // From here on this review can never open WeChat again.
    await confirmed(note(held, { reviewConsumed: true }));
    const latest = await confirmed(requests.payment(held.journal));
    const last = await restoreReviewed();
    if (!awaitsPayment(last)) return last;
    const payRequest = nativePaymentSdkRequest(latest, attempt, inspection);
    try {
      await wechat.open(payRequest);
    } catch {
      // The member may have paid all the same.
    }

    check();
    if (!canPay() || !isConfirmed()) return held.restore();
    return command(held, 'query').catch(held.restore);
  }

  async function command(held: HeldOrder, name: PaymentCommand): Outcome {
    checkPaying();
    const { checkout, paymentOrderId } = held.journal;
    if (!checkout || !paymentOrderId) return held.restore();
    const payment = await requests.payment(held.journal);
    if (name === 'query') {
      const queryKey = checkout.queryKey ?? newKey();
      if (!checkout.queryKey) await note(held, { queryKey });
      await requests.command(held.journal, name, queryKey);
      await note(held, { queryKey: null });
    } else if (isOpenPayment(payment)) {
      await requests.command(held.journal, name, checkout.closeKey);
    }
    return held.restore();
  }

  return {
    /** Answers a `review` when the order is ready to be confirmed. */
    preparePayment: (product: NativeCommerceProduct) => withJournal(product, prepare),
    /** Opens WeChat once for the review, and answers when the member is back. */
    confirmPayment: (
      product: NativeCommerceProduct,
      review: NativePaymentReview,
      isInteractionCurrent: () => boolean = () => true,
    ) => withJournal(product, (held) => confirm(held, review, isInteractionCurrent)),
    queryPayment: (product: NativeCommerceProduct) => withJournal(product, (held) => command(held, 'query')),
    closePayment: (product: NativeCommerceProduct) => withJournal(product, (held) => command(held, 'close')),
  };
}
