import { isSafeInteger } from '../json';

export { parseWithdrawalYuan } from '../money';
export * from './huaweiPurchase';

// The pass code that identifies a member to others.
export const USER_PASSPORT_PREFIX = 'ZTV';
export const USER_PASSPORT_MIN_NUMERIC_ID = 1001;
export const USER_PASSPORT_MAX_NUMERIC_ID = 2_147_483_647;
export const USER_PASSPORT_CODE_PATTERN = /^ZTV[1-9]\d{3,9}$/;

const isPassportNumber = (value: unknown): value is number =>
  isSafeInteger(value, USER_PASSPORT_MIN_NUMERIC_ID, USER_PASSPORT_MAX_NUMERIC_ID);

export function formatUserPassportCode(id: number): string {
  if (!isPassportNumber(id)) throw new RangeError('Invalid user passport numeric id');
  return `${USER_PASSPORT_PREFIX}${id}`;
}

export function parseUserPassportCode(value: unknown): number | null {
  const code = typeof value === 'string' ? value.trim().toUpperCase() : '';
  if (!USER_PASSPORT_CODE_PATTERN.test(code)) return null;
  const id = Number(code.slice(USER_PASSPORT_PREFIX.length));
  return isPassportNumber(id) ? id : null;
}

export const DEFAULT_COURSE_CATEGORIES = [
  '自媒体',
  '学科教育',
  '创业商业',
  '艺术教育',
  'AI教育',
  '其他教育',
] as const;

export const MERCHANT_ONBOARDING_CHANNEL_CONFIG_KEY = 'payment.merchant_onboarding.channels.v1';
export const MERCHANT_ONBOARDING_CHANNEL_SCHEMA_VERSION = 1;

/** The server's refusal of a free registration whose ticket has a price by now. */
export const ACTIVITY_REGISTRATION_FREE_ONLY_PRICE_CHANGED = 'ACTIVITY_REGISTRATION_FREE_ONLY_PRICE_CHANGED';

export const WECHAT_BANK_BRANCH_ID_ERROR =
  '联行号格式不正确：仅允许1至64位半角数字，请按开户资料核对，不要填写支行名称或银行卡号';

const INVISIBLE = /\u200B|\u200C|\u200D|\u2060|\uFEFF/g;
const SPACES_AROUND = /^[ \u00A0]+|[ \u00A0]+$/g;

/** The bank's branch number as digits, or null when none was given. Tolerates what pasting adds. */
export function parseWechatOnboardingBankBranchId(value: unknown): string | null {
  if (value === undefined || value === null || value === '') return null;
  const text = typeof value === 'string' && value.length <= 128 ? value : '';
  const digits = text.replace(INVISIBLE, '').replace(SPACES_AROUND, '');
  if (!/^\d{1,64}$/.test(digits)) throw new Error(WECHAT_BANK_BRANCH_ID_ERROR);
  return digits;
}

export const DIAMOND_REFUND_POLICY_VERSION = 'diamond-web-refund-v1';
export const DIAMOND_REFUND_POLICY_NOTICE =
  '充值成功到账后不支持普通主动退款，钻石不可提现、不可转账。重复扣款、未到账、未成年人依法退款、未履约等依法应退情形及渠道退款，仍可提交售后核查；本约定不排除法定退款权利。';
export const DIAMOND_REFUND_EXCEPTION_LABELS = {
  duplicate_payment: '疑似重复扣款',
  not_delivered: '已扣款但钻石未到账',
  minor_payment: '未成年人依法申请退款',
  service_not_performed: '服务未履约或停止提供',
  other_statutory: '其他依法应退情形',
} as const;

export const WECHAT_BINDING_ERRORS = {
  WECHAT_BINDING_NOT_CONFIGURED:
    '微信绑定暂未开放，平台需完成小程序授权配置；无需反复点击，也不影响手机号登录。',
  WECHAT_BINDING_UPSTREAM_UNAVAILABLE:
    '暂未取得微信绑定入口，平台需核查小程序发布状态、接口权限及连接情况；当前账号尚未绑定，无需重新注册。',
} as const;

export const PERSONAL_WITHDRAWAL_STATES = {
  pending_review: '待管理员审核',
  approved: '审核通过，待发起微信转账',
  processing: '转账结果待微信确认',
  awaiting_confirmation: '待本人在微信确认收款',
  paid: '微信已确认到账',
  paid_tax_review: '已到账，跨月税务待复核',
  rejected: '已退回原收益账户',
} as const;

export const CORPORATE_WITHDRAWAL_STATES = {
  awaiting_invoice: '待上传企业发票',
  pending_review: '发票待审核',
  approved: '审核通过，待对公出款',
  transfer_pending: '已登记对公出款，待银行回单',
  paid: '已核验银行回单',
  rejected: '已拒绝，申请资金已退回',
} as const;

/** These paths begin with the API base path, which callers take off before a path goes to `apiRequest`. */
export const APPLE_PURCHASE_V2_ROUTES = Object.freeze({
  policy: '/api/v1/me/apple-purchases/policy',
  packs: '/api/v1/me/apple-purchases/packs',
  create: '/api/v1/me/apple-purchases',
  recover: '/api/v1/me/apple-purchases/recovery',
  original: '/api/v1/me/apple-purchases/:id',
  confirm: '/api/v1/me/apple-purchases/confirm-apple',
});
export const APPLE_REVIEW_ENTITLEMENT_ROUTE = '/api/v1/me/apple-purchases/review-entitlements/:resourceId';
