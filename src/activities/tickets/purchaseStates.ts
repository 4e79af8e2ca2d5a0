/** Whether a ticket can be offered for WeChat payment, and the sentence that says so. */
export interface PurchaseState {
  status: 'checking' | 'unavailable' | 'blocked' | 'ready' | 'error';
  message: string;
}

/**
 * `as const satisfies` checks each entry against `PurchaseState` yet keeps its literal types, so a
 * misspelt status fails to compile. Entries may share a status and differ in the sentence, as
 * `closed` and `noWechat` do with `unavailable`.
 */
export const PURCHASE_STATES = {
  unchecked: { status: 'checking', message: '正在核对活动购买资格…' },
  checking: { status: 'checking', message: '正在核对活动与票种…' },
  closed: { status: 'unavailable', message: '当前版本尚未开放活动微信付款，不会报名或扣款。' },
  noWechat: { status: 'unavailable', message: '未安装微信或当前微信无法付款，不会报名或扣款。' },
  changed: { status: 'blocked', message: '活动或票价已变化，可核对原报名，不会重新报名或付款。' },
  ready: { status: 'ready', message: '付款前还须核对服务端应用支付能力与实际收款商户。' },
  readyForKnown: {
    status: 'ready',
    message: '可核对已有报名与原订单；首次报名安全恢复尚未启用，暂不可新报名。',
  },
  failed: { status: 'error', message: '活动资格暂未核对，请保留原记录后重试。' },
} as const satisfies Record<string, PurchaseState>;
