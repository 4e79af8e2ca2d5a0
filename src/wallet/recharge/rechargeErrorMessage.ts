import { isOneOf } from '../../core/json';
import { labelFor } from '../../core/labels';
import { fieldsOf, isRefusal } from '../../core/request/apiError';
import { androidKnownBusinessErrorCode, androidRequestErrorMessage } from '../../core/request/errorMessages';

export const rechargeUnavailable = '微信充值暂不可用，请稍后查看；你仍可查看余额和收支明细。';

const UNAVAILABLE = 'PAYMENT_METHOD_UNAVAILABLE';
export const rechargeUnavailableError = () =>
  Object.assign(new Error(rechargeUnavailable), { code: UNAVAILABLE });

export const WECHAT_MISSING = '未安装微信，不会改用网页支付';
export const WECHAT_TOO_OLD = '微信版本不支持 App 支付，不会改用网页支付';
export const QUOTE_CHANGED = '目录报价已变化，请重新选择金额';
const NOT_BEGUN = '充值未开始';

/** The failure of a recharge's very first request. A refusal leaves nothing to look up, and no payment in doubt. */
export function beginningFailure(failure: unknown): unknown {
  const { status, code } = fieldsOf(failure);
  const hasOwnSentence = isOneOf([403, 429], status) || androidKnownBusinessErrorCode(code) !== undefined;
  return isRefusal(failure) && !hasOwnSentence ? new Error(NOT_BEGUN) : failure;
}

/** The few failures whose cause the member can do something about. */
const SENTENCES = {
  [rechargeUnavailable]: rechargeUnavailable,
  [WECHAT_MISSING]: '未安装微信，请先安装微信，再返回原订单继续支付。',
  [WECHAT_TOO_OLD]: '当前微信版本不支持此支付方式，请更新微信后再试。',
  [QUOTE_CHANGED]: '充值价格已更新，请重新选择金额并确认。',
  [NOT_BEGUN]: '这次充值未能开始，没有产生付款；请刷新充值目录，重新选择金额后再试。',
};

export function rechargeErrorMessage(error: unknown): string {
  const { message, status, code } = fieldsOf(error);
  const own = labelFor(SENTENCES, message, '');
  if (own) return own;
  if (code === UNAVAILABLE) return rechargeUnavailable;
  return androidRequestErrorMessage({ path: '/me/diamonds/purchases', method: 'POST', status, code });
}
