/*
 * Shows buyers whether an order can be refunded, and takes their requests and appeals. Orders and
 * refunds are sought among the caller's own, so those of others are answered as not found.
 * standingOf decides whether an order is eligible, and both the options and the request use it, so
 * they judge by the same rules. A request sent with a key keeps that key and a fingerprint, by
 * which it can be looked up later.
 */
import { createHash } from 'node:crypto';

import { isSafeInteger } from '../../src/core/json';
import { found, oncePerKey, pageOf, textOf } from '../answers';
import { refuse, routes } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import { type MemberOrder, ordersOf } from '../world/orders';
import { appealRefund, isOpenRefund, refundView, requestRefund } from '../world/refunds';

/**
 * The keys are also the reason codes sent to the client, and standingOf takes its return type from
 * them.
 */
const MESSAGES = {
  eligible: '可以申请退款，审核通过后按原支付渠道退回。',
  non_refundable: '这笔订单不支持现金退款。',
  order_not_paid: '订单尚未支付，无需退款。',
  no_remaining_amount: '这笔订单已全额退款。',
  active_request: '这笔订单已有退款申请，请查看处理进度。',
};

const DIAMOND_EXCEPTIONS = [
  { code: 'duplicate_charge', label: '重复扣款' },
  { code: 'not_credited', label: '付款后钻石未到账' },
  { code: 'minor_purchase', label: '未成年人误充' },
];

const orderOf = (world: World, account: Account, id: string) =>
  found(
    ordersOf(world, account).find((order) => order.id === id),
    'ORDER_NOT_FOUND',
    '订单不存在',
  );

/**
 * The order of the checks decides which reason is given. A refunded order is recognised first,
 * because with nothing remaining it could otherwise be reported as unpaid. An open refund is
 * looked for last, once money is known to remain.
 */
function standingOf({ refunds }: World, order: MemberOrder): keyof typeof MESSAGES {
  if (order.medium !== 'rmb' || order.subjectType === 'creation_code') return 'non_refundable';
  if (order.status === 'refunded') return 'no_remaining_amount';
  if (refunds.remainingOf(order) === 0) return 'order_not_paid';
  return refunds.ofOrder(order.id).some(isOpenRefund) ? 'active_request' : 'eligible';
}

/**
 * A list that is not empty also sets requiresDiamondException, so the flag and the choices cannot
 * disagree.
 */
const exceptionsOf = ({ subjectType }: MemberOrder) => (subjectType === 'diamond' ? DIAMOND_EXCEPTIONS : []);

/** The buyer's side of refunds. This build's guard lets neither of the two writes out. */
export const refundRoutes = routes({
  'GET /refunds/mine/page': (request, { refunds }) =>
    pageOf(request, refunds.ofBuyer(request.account.id), refundView),

  'GET /orders/{id}/refund-options': ({ account, params }, world) => {
    const order = orderOf(world, account, params.id);
    const reason = standingOf(world, order);
    return {
      contractVersion: 'consumer-refund-options-v1',
      orderId: order.id,
      orderStatus: order.status,
      subjectType: order.subjectType,
      medium: order.medium,
      currency: order.currency,
      minorUnitScale: order.minorUnitScale,
      paidMinor: order.money.paidMinor,
      refundableRemainingMinor: world.refunds.remainingOf(order),
      canRequest: reason === 'eligible',
      reason,
      requiresDiamondException: exceptionsOf(order).length > 0,
      exceptionReasons: exceptionsOf(order),
      handling: {
        kind: 'platform_review_then_provider',
        channel: 'wechat',
        executionRequiresProviderReadiness: true,
      },
      message: MESSAGES[reason],
    };
  },

  'POST /orders/{id}/refunds': (request, world) => {
    const order = orderOf(world, request.account, request.params.id);
    const { requestedMinor, evidence = [], diamondExceptionReason = null, idempotencyKey } = request.body;
    const reason = textOf(request.body.reason);
    if (!isSafeInteger(requestedMinor, 1) || !reason) {
      throw refuse(400, 'VALIDATION_ERROR', '请填写退款金额和原因');
    }
    // Diamond purchases are refunded only for one of the listed exceptions, and other orders need
    // none.
    if (
      order.subjectType === 'diamond' &&
      !DIAMOND_EXCEPTIONS.some(({ code }) => code === diamondExceptionReason)
    ) {
      throw refuse(400, 'VALIDATION_ERROR', '请选择充值异常原因');
    }
    // The fingerprint covers this object's JSON text, so renaming or reordering its members
    // changes the result for the same request. The reason goes in as textOf returned it.
    const content = {
      version: 1,
      orderId: order.id,
      requestedMinor,
      reason,
      diamondExceptionReason,
      evidence,
    };
    const fingerprint = createHash('sha256').update(JSON.stringify(content)).digest('hex');
    const requestKey = textOf(idempotencyKey);
    // The standing and the amount are checked inside the callback and not before it. A repeated
    // request would otherwise meet the open refund that its first sending had created, and be
    // refused as active_request.
    const refund = oncePerKey(request, world, () => {
      const standing = standingOf(world, order);
      if (standing !== 'eligible') throw refuse(409, 'REFUND_NOT_AVAILABLE', MESSAGES[standing]);
      // The amount is held against what remains and not what was paid: if 1000 was paid and 700
      // remains, a request for 800 is refused.
      if (requestedMinor > world.refunds.remainingOf(order)) {
        throw refuse(409, 'REFUND_AMOUNT_EXCEEDED', '超过可退金额');
      }
      // Without a key nothing is kept for a later lookup, and such a refund reports a null
      // fingerprint.
      const original = requestKey ? { requestKey, fingerprint } : null;
      return requestRefund(world, { order, requestedMinor, reason, original });
    });
    return refundView(refund);
  },

  'GET /orders/{id}/refunds/requests/{key}': ({ account, params }, world) => {
    const order = orderOf(world, account, params.id);
    // The search is limited to this order's refunds, so the same key on another order does not
    // match.
    const refund = world.refunds
      .ofOrder(order.id)
      .find(({ original }) => original?.requestKey === params.key);
    // canSubmitNewRequest is false in both cases, so not_found gives no leave to send another
    // request.
    return {
      contractVersion: 'consumer-refund-request-v1',
      orderId: order.id,
      requestKey: params.key,
      canSubmitNewRequest: false,
      status: refund ? 'found' : 'not_found',
      requestFingerprint: refund?.original?.fingerprint ?? null,
      refund: refund ? refundView(refund) : null,
    };
  },

  'POST /refunds/{id}/appeal': ({ account, params, body }, world) => {
    const own = world.refunds.ofBuyer(account.id).find(({ id }) => id === params.id);
    const refund = found(own, 'REFUND_NOT_FOUND', '退款申请不存在');
    const reason = textOf(body.reason);
    if (!reason) throw refuse(400, 'VALIDATION_ERROR', '请填写申诉原因');
    // Only a refund that the owner rejected can be appealed. One in another state is refused, even
    // if it is the caller's own.
    if (refund.status !== 'owner_rejected') throw refuse(409, 'REFUND_NOT_APPEALABLE', '当前状态不能申诉');
    appealRefund(world, refund, reason);
    return refundView(refund);
  },
});
