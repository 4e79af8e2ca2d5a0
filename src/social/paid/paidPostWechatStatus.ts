import type { WechatNativeInspection } from '../../core/finance/wechatPay';

export interface PaidPostWechatConditions {
  domestic: boolean;
  transactionsAllowed: boolean;
  /** Null when the server hasn't said. */
  paymentsEnabled: boolean | null;
  inspection: WechatNativeInspection | null;
}

/** The first thing that stands between a reader and paying for a post with WeChat. */
export function paidPostWechatStatus(conditions: PaidPostWechatConditions): string {
  const { domestic, transactionsAllowed, paymentsEnabled, inspection } = conditions;
  if (!domestic) return '此发行渠道不能使用国内微信付款，已有订单仍可在我的订单中查看。';
  if (paymentsEnabled === false) return '此内容暂未开放微信付款，请查看已有订单或选择其他已开放方式。';
  if (paymentsEnabled === null) return '暂时无法确认此内容是否支持微信付款，请重新检查。';
  if (!transactionsAllowed) return '当前为测试模式，仅核对付款条件，不会创建订单或发起付款。';
  if (inspection?.ready !== true) return '当前版本尚未开通微信付款，请查看已有订单。';
  if (!inspection.installed) return '未安装微信，请先安装微信后重新检查。';
  if (inspection.paymentSupported) return '此内容的微信付款正在准备中，暂不可用；可查看已有订单。';
  return '当前微信版本不支持应用付款，请更新微信后重新检查。';
}
