const SENTENCES = {
  unavailable: '年度方案暂时无法购买，请稍后再试。当前不会发起付款。',
  owner: '登录状态或社群主身份已变化，请重新进入后重试。',
  plan: '暂时无法确认社群版本或有效期，请刷新后重试。',
  product: '此年度方案暂时无法购买，请稍后再试。',
  price: 'App Store 价格与这次订单不一致，暂不能付款。购买记录会保留，请稍后查询或联系客服。',
  existing: '已有购买记录，暂不能再次购买。请先查询这次购买的付款与生效状态。',
  stored: '暂时无法读取购买记录，请联系客服核对。请勿再次付款。',
  retired: '登录状态、当前社群或页面已变化。购买记录会保留，请重新进入后查询。',
  order: '暂时无法确认这次订单的状态。购买记录会保留，请稍后查询，勿重复付款。',
  pending: '这次 App Store 付款结果尚未确认，请查询购买记录，勿重复付款。',
};
type Reason = keyof typeof SENTENCES;

export class CommunityPlanPurchaseError extends Error {
  readonly reason: Reason;

  constructor(reason: Reason) {
    super(SENTENCES[reason]);
    this.reason = reason;
  }
}

export const refusal = (reason: Reason) => () => new CommunityPlanPurchaseError(reason);

export function demand(rule: unknown, reason: Reason): asserts rule {
  if (!rule) throw new CommunityPlanPurchaseError(reason);
}
