import type { WechatReturn } from '../../../core/finance/wechatPay';
import type { RechargePurchase } from '../rechargeReplies';

/** Where a diamond payment stands after it was begun or looked at again. */
export interface PaymentRecoveryResult {
  /** No record; not confirmed yet; the diamonds are there; closed or failed. */
  state: 'idle' | 'pending' | 'credited' | 'failed';
  orderId: string | null;
  purchase?: RechargePurchase;
  /** What of the original isn't known yet. */
  pendingReason?: 'purchase_missing' | 'lookup_unavailable' | 'order_not_found' | 'payment_not_found';
  afterSalesState?: 'partially_refunded' | 'refunded' | 'reversed';
}

const AFTER_SALES = {
  partially_refunded:
    '原支付记录显示部分退款，请查看原订单及钻石明细；不再继续原单付款。实际退款到账情况以支付渠道为准。',
  refunded:
    '原支付记录显示已退款，充值与钻石处理结果仍需核对。请查看原订单及钻石明细；实际退款到账情况以支付渠道为准。',
  reversed: '原充值记录已撤销，请查看原订单及钻石明细；退款是否到账以原订单和支付渠道结果为准。',
};

const PENDING = {
  purchase_missing: '原充值记录尚未确认，已保留本机记录，请勿重复充值。',
  lookup_unavailable: '原订单查询暂未开放，已保留充值记录，请稍后再查。',
  order_not_found: '暂未查到原订单，结果仍待确认，请勿再次付款。',
  payment_not_found: '原订单已找到，付款记录仍待确认，请勿再次付款。',
};

/** The one sentence that the screen shows; `wechatReturn` is how WeChat gave the app back. */
export function androidPaymentRecoveryMessage(
  { state, afterSalesState, pendingReason }: PaymentRecoveryResult,
  wechatReturn?: WechatReturn,
): string {
  if (afterSalesState) return AFTER_SALES[afterSalesState];
  switch (state) {
    case 'idle':
      return '当前账号没有待确认的支付单。';
    case 'credited':
      return '已确认到账';
    case 'failed':
      return '这笔支付已关闭或失败，请查看原订单。';
    case 'pending':
      if (pendingReason) return PENDING[pendingReason];
      return wechatReturn === 'cancelled'
        ? '已取消微信支付；原单尚未确认入账，可查询原单。'
        : '正在确认这笔支付的结果；取消、断网或返回不代表到账，请勿重复付款。';
  }
}
