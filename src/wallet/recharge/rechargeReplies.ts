import { isDateTime } from '../../core/dateTime';
import { fault } from '../../core/ensure';
import {
  readBoundWechatSdkAction,
  type WechatNativeInspection,
  type WechatPayRequest,
} from '../../core/finance/wechatPay';
import { isOneOf } from '../../core/json';
import { serverNow } from '../../core/serverClock';
import { type Checked, is } from '../../core/shape';
import {
  isAppPayment,
  isOpenPayment,
  PAYMENT_ORDER_STATUSES,
  type PaymentOrderStatus,
} from '../paymentOrder';
import {
  readRechargePack,
  rechargeId,
  type RechargePack,
  rechargeRecord,
  type RechargeSelection,
} from './rechargeCatalogue';

export const domesticRechargeRoute = Object.freeze({
  clientPlatform: 'android',
  androidDistribution: 'domestic',
  preferredChannel: 'wechat',
});

export const RECHARGE_STATUSES = ['pending', 'succeeded', 'reversed', 'failed'] as const;
export type RechargeStatus = (typeof RECHARGE_STATUSES)[number];

const ATTEMPT_STATUSES = [
  'created',
  'requesting',
  'pending_user',
  'processing',
  'unknown_outcome',
  'succeeded',
  'failed',
  'closed',
  'expired',
] as const;

/** Diamonds that are being bought. Its id is also that of its business order. */
export interface RechargePurchase {
  id: string;
  pack: RechargePack;
  channel: 'wechat';
  status: RechargeStatus;
  idempotencyKey: string;
}

export interface RechargePayment {
  id: string;
  businessOrderId: string;
  status: PaymentOrderStatus;
  payableMinor: number;
}

const attemptAt = (paymentOrderId: string) =>
  is.record({
    id: is.readBy(rechargeId),
    paymentOrderId: is.equal(paymentOrderId),
    status: is.oneOf(ATTEMPT_STATUSES),
    expiresAt: is.nullable(isDateTime),
    /** The order for WeChat. It's checked at the moment that WeChat is to open. */
    clientAction: is.unknown,
  });

/** One way into WeChat for a payment order. */
export type RechargeAttempt = Checked<typeof attemptAt>;

export function readRechargePurchase(
  reply: unknown,
  selection: RechargeSelection,
  idempotencyKey: string,
  knownId?: string,
): RechargePurchase {
  const purchase = rechargeRecord(reply);
  const id = rechargeId(purchase.id);
  const pack = readRechargePack(purchase.pack);
  const { status } = purchase;
  if (
    id !== (knownId ?? id) ||
    purchase.channel !== 'wechat' ||
    purchase.idempotencyKey !== idempotencyKey ||
    !isOneOf(RECHARGE_STATUSES, status) ||
    pack.id !== selection.packId ||
    pack.priceMinor !== selection.priceMinor ||
    pack.diamondAmount !== selection.diamondAmount
  ) {
    throw new Error('充值原单或报价不匹配，已保留记录并停止支付');
  }
  return { id, pack, channel: 'wechat', status, idempotencyKey };
}

export function readRechargePayment(
  reply: unknown,
  purchase: RechargePurchase,
  knownId?: string,
): RechargePayment {
  const payment = rechargeRecord(reply);
  const id = rechargeId(payment.id);
  const { status } = payment;
  const order = { businessOrderId: purchase.id, payableMinor: purchase.pack.priceMinor };
  // Only the platform itself sells diamonds.
  const direct = { collectionScene: 'platform_direct', providerMode: 'wechat_direct' };
  if (
    id !== (knownId ?? id) ||
    !isAppPayment(payment, { ...order, ...direct }) ||
    !isOneOf(PAYMENT_ORDER_STATUSES, status)
  ) {
    throw new Error('充值收款主体、渠道或金额不匹配');
  }
  return { id, status, ...order };
}

export function readRechargeAttempt(reply: unknown, paymentOrderId: string): RechargeAttempt {
  const mismatch = fault('充值支付尝试不匹配');
  const sent = rechargeRecord(reply);
  const attempt = attemptAt(paymentOrderId).require(sent, mismatch);
  if (sent.terminal !== 'android' || sent.paymentProduct !== 'app') throw mismatch();
  return attempt;
}

/** Whether WeChat still takes the attempt. */
export function isPayableAttempt({ status, expiresAt }: RechargeAttempt, now = serverNow()): boolean {
  const awaited = status === 'pending_user' || status === 'processing';
  return awaited && expiresAt !== null && Date.parse(expiresAt) > now;
}

export function domesticWechatRequest(
  purchase: RechargePurchase,
  payment: RechargePayment,
  attempt: RechargeAttempt,
  inspection: WechatNativeInspection,
  now = serverNow(),
): WechatPayRequest {
  if (
    purchase.status !== 'pending' ||
    !isOpenPayment(payment) ||
    payment.businessOrderId !== purchase.id ||
    attempt.paymentOrderId !== payment.id ||
    !isPayableAttempt(attempt, now)
  ) {
    throw new Error('这笔充值现在不能付款，请查询原充值单');
  }
  return readBoundWechatSdkAction(attempt.clientAction, inspection.binding, now);
}
