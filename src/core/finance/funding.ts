import { isRecord, isSafeInteger } from '../json';
import { labelFor } from '../labels';
import { isRechargePrice } from '../money';
import { serverNow } from '../serverClock';

/** The server's offer for one diamond recharge. */
export interface RechargeQuote {
  id: string;
  accountId: string;
  distribution: string;
  available: boolean;
  priceMinor: number;
  diamonds: number;
  /** The end of its validity, in milliseconds since the epoch. */
  expiresAt: number;
}

export function validQuote(
  quote: unknown,
  accountId: string,
  distribution: string,
  now = serverNow(),
): quote is RechargeQuote {
  return (
    isRecord(quote) &&
    typeof quote.id === 'string' &&
    /^[A-Za-z0-9_-]{1,128}$/.test(quote.id) &&
    quote.accountId === accountId &&
    quote.distribution === distribution &&
    quote.available === true &&
    isRechargePrice(quote.priceMinor) &&
    isSafeInteger(quote.diamonds, 1) &&
    isSafeInteger(quote.expiresAt) &&
    quote.expiresAt > now
  );
}

const CHECKOUTS = ['android_domestic:wechat_app', 'android_google_play:google_play', 'ios:storekit'];

/** Each distribution pays through one presentation only. */
export function acceptsCheckout(distribution: string, presentation: string): boolean {
  return CHECKOUTS.includes(`${distribution}:${presentation}`);
}

/** Why a way to move money isn't there. */
export const fundingGaps = Object.freeze({
  domestic: '微信充值暂不可用，你可以继续查看余额、明细和原订单。',
  play: 'Google Play 钻石充值尚未启用；不会切换为微信网页支付。',
  withdrawal: '提现申请暂未开放，请联系平台客服了解进度。',
  tip: '钻石打赏尚未开启真实扣款，等待受控联合验收。',
});

export function fundingUnavailable(distribution: string): string {
  if (distribution === 'android_domestic') return fundingGaps.domestic;
  if (distribution === 'android_google_play') return fundingGaps.play;
  return 'iOS 充值仅由独立 StoreKit 适配器处理。';
}

const WITHDRAWAL_STATUS: Readonly<Record<string, string>> = {
  pending_review: '待管理员审核',
  approved: '审核通过，尚未到账',
  processing: '出款处理中，尚未确认到账',
  paid: '服务端已确认到账',
  failed: '出款失败',
  rejected: '申请已驳回',
};

export function withdrawalStatus(status: unknown): string {
  return labelFor(WITHDRAWAL_STATUS, status, '状态待服务端确认');
}

const PAYEE_GUIDANCE: Readonly<Record<string, string>> = {
  personal: '个人采用方案 A 累计预扣；税额与净额以服务端结果为准。最低申请额为税前 100 元。',
  company:
    '企业先开票，经单管理员审核后由财务对公银行转账并回填回单；平台不代扣企业个人所得税，不向负责人个人微信零钱出款。',
  sole_proprietor: '个体工商户规则待 A 总控单独确认，不自动套用企业或个人出款流程。',
};

/** How a payee of this type is paid out. */
export function withdrawalGuidance(payeeType: unknown): string {
  return labelFor(PAYEE_GUIDANCE, payeeType, '请先确认收益方主体类型；未确认前不申请提现。');
}
