import {
  readBoundWechatSdkAction,
  type WechatNativeInspection,
  type WechatPayRequest,
} from '../../../core/finance/wechatPay';
import { paidPostUuid } from '../../../core/ids';
import { isOneOf } from '../../../core/json';
import { serverNow } from '../../../core/serverClock';
import { PLATFORM_MERCHANT_ID } from '../../../core/settings';
import {
  isAppPayment,
  isOpenPayment,
  PAYMENT_ORDER_STATUSES,
  type PaymentOrderStatus,
} from '../../paymentOrder';
import { isPayableAttempt, readRechargeAttempt, type RechargeAttempt } from '../../recharge/rechargeReplies';
import { NativeCommerceError } from '../nativeCommerceError';
import { type NativeCommerceQuote, nativeRecord } from '../nativeCommerceQuote';
import { type NativeCollection, readNativeCollection, sameNativeCollection } from './nativePaymentState';

/** The amount was changed or someone else collects it: the member has to look at both again. */
export class NativePaymentReconfirmationRequired extends NativeCommerceError {}

export interface NativePaymentOrder {
  id: string;
  businessOrderId: string;
  status: PaymentOrderStatus;
  payableMinor: number;
  collection: NativeCollection;
}

/** Takes only the payment order that the quote promised, collected by the merchants it was first read with. */
export function readNativePaymentOrder(
  reply: unknown,
  businessOrderId: string,
  quote: NativeCommerceQuote,
  knownId?: string,
  knownCollection?: NativeCollection,
): NativePaymentOrder {
  const payment = nativeRecord(reply);
  const collection = readNativeCollection(payment.collectionBinding);
  const id = paidPostUuid(payment.id);
  const { status } = payment;
  const { collectionScene, providerMode, expectedAmountMinor: payableMinor } = quote;
  const { capabilityVersion } = collection;
  const expected = { businessOrderId, collectionScene, providerMode, payableMinor, capabilityVersion };
  const collectorFits =
    providerMode === 'wechat_direct'
      ? collection.serviceProviderMerchantId === null && collection.sellerMerchantId === PLATFORM_MERCHANT_ID
      : collection.serviceProviderMerchantId !== null;
  if (
    id !== (knownId ?? id) ||
    !isAppPayment(payment, expected) ||
    !isOneOf(PAYMENT_ORDER_STATUSES, status) ||
    !sameNativeCollection(collection, knownCollection ?? collection) ||
    !collectorFits
  ) {
    throw new NativeCommerceError('原支付单的金额或收款方不一致，请保留记录并联系客服');
  }
  return { id, businessOrderId, status, payableMinor, collection };
}

export function readNativePaymentAttempt(
  reply: unknown,
  paymentOrderId: string,
  knownId?: string,
): RechargeAttempt {
  const attempt = readRechargeAttempt(reply, paymentOrderId);
  if (attempt.id !== (knownId ?? attempt.id)) {
    throw new NativeCommerceError('原支付尝试已变化，请重新查询原单');
  }
  return attempt;
}

/** Throws unless this phone's WeChat can pay the merchant that the payment order names. */
export function assertNativePaymentBinding(
  { collection }: NativePaymentOrder,
  { installed, paymentSupported, binding }: WechatNativeInspection,
): void {
  const paidMerchantId = collection.serviceProviderMerchantId ?? collection.sellerMerchantId;
  if (installed !== true || paymentSupported !== true || paidMerchantId !== binding?.merchantId) {
    throw new NativeCommerceError('原支付单、微信或应用绑定暂不支持付款，请查询原订单');
  }
}

export function nativePaymentSdkRequest(
  payment: NativePaymentOrder,
  attempt: RechargeAttempt,
  inspection: WechatNativeInspection,
  now = serverNow(),
): WechatPayRequest {
  assertNativePaymentBinding(payment, inspection);
  if (!isOpenPayment(payment) || attempt.paymentOrderId !== payment.id || !isPayableAttempt(attempt, now)) {
    throw new NativeCommerceError('原支付尝试暂不可用，请查询原订单');
  }
  return readBoundWechatSdkAction(attempt.clientAction, inspection.binding, now);
}
