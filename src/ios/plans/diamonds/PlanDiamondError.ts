/**
 * Gives diamond purchases one error type, whose message is the sentence for the user and whose
 * reason lets code tell the cases apart.
 */
const SENTENCES = {
  unavailable: '钻石购买年度方案暂未开放，请稍后再试。',
  account: '账号或社群主权限已变化，请重新进入后核对。',
  retired: '页面或当前账号已变化，请回到原账号查询购买结果。',
  quote: '年度方案报价已过期或发生变化，请重新获取后确认。',
  balance: '正式钻石余额不足或暂不可用，请充值到账后重新获取报价并确认。',
  existing: '已有未确认的年度购买，请先查询原购买结果，勿重复扣钻。',
  legacy: '已有年费订单尚未确认，请先查询原订单，不会自动改用钻石支付。',
  stored: '原购买记录暂时无法核对，请保留记录，勿重复购买。',
  receipt: '原购买结果尚未确认，请保留记录并继续查询，勿重复扣钻。',
};
type Reason = keyof typeof SENTENCES;

export class PlanDiamondError extends Error {
  readonly reason: Reason;

  constructor(reason: Reason) {
    super(SENTENCES[reason]);
    this.reason = reason;
  }
}

/**
 * Returns a maker and not an error, so the error is built only when a check really fails.
 */
export const refusal = (reason: Reason) => () => new PlanDiamondError(reason);

/**
 * Tests for truthiness, so null, 0 and empty text fail too. After the call TypeScript treats the
 * condition as proven, which the callers use to narrow types.
 */
export function demand(rule: unknown, reason: Reason): asserts rule {
  if (!rule) throw new PlanDiamondError(reason);
}
