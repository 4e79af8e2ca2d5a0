import { isKeyOf } from '../json';
import { androidRecoveryOtpCode } from '../recoveryRules';
import { textOf } from '../text';
import { isReadMethod } from './methods';

const KNOWN_CODES: Record<string, string> = {
  COURSE_ENTITLEMENT_REQUIRED: '当前课节需要有效课程权益，请核对课程详情',
  PAID_DIAMOND_INSUFFICIENT: '可用于本次支付的付费钻石不足，请先查看钻石账户余额，再选择支付方式',
  DIAMOND_ACCOUNT_RESTRICTED: '钻石账户暂被限制，无法充值或消费，请联系平台客服',
  MERCHANT_NOT_ACTIVE: '商家暂不具备此项收款资格，请联系商家；暂时不要继续付款',
  OTP_NOT_FOUND: '验证码已失效，请重新获取',
  OTP_CONSUMED: '验证码已使用，请重新获取',
  OTP_EXPIRED: '验证码已过期，请重新获取',
  OTP_TOO_MANY_ATTEMPTS: '验证码尝试次数过多，请重新获取',
  OTP_INVALID: '验证码不正确，请重新输入',
};

/** The known code that a code or a message of the server stands for. */
export function androidKnownBusinessErrorCode(value: unknown): string | undefined {
  if (typeof value !== 'string') return undefined;
  if (value === '需要有效课程权益才能学习') return 'COURSE_ENTITLEMENT_REQUIRED';
  return androidRecoveryOtpCode(value) ?? (isKeyOf(KNOWN_CODES, value) ? value : undefined);
}

const MONEY_SEGMENT =
  /(?:^|\/)(?:orders|payments|refunds|invoices|withdrawals|tips|diamond-purchase)(?:\/|$)/;
const DIAMOND_SPENDING = /(?:^|\/)diamonds\/.*(?:purchases|spend)/s;

export interface RequestFailure {
  /** Status and code as the caught error has them; anything but a number or a text counts as absent. */
  status?: unknown;
  code?: unknown;
  path?: string;
  method?: string;
  fallback?: string;
}

/** The one sentence for a failed request. The first rule that fits decides, so their order matters. */
export function androidRequestErrorMessage(failure: RequestFailure): string {
  const { status, path = '', method = 'GET', fallback = '暂时无法加载，请稍后刷新重试' } = failure;
  const code = textOf(failure.code);
  const barePath = path.split(/[?#]/, 1)[0] ?? '';
  const write = !isReadMethod(method);
  const money = MONEY_SEGMENT.test(barePath) || DIAMOND_SPENDING.test(barePath);

  if (status === 401) return '登录已过期，请重新登录';
  const known = androidKnownBusinessErrorCode(code);
  if (known && (status === 400 || status === 403 || status === 409 || status === 422)) {
    return KNOWN_CODES[known] ?? fallback;
  }
  if (status === 403) return '未获得授权，请联系管理员或社群主';
  if (status === 429) return '操作太频繁，请稍等片刻再试';
  if (write && money) return '暂时无法确认处理结果，请刷新原记录查看，先不要重复提交或付款';
  if (code === 'CLIENT_ABORTED') {
    return write ? '操作结果还没确认，请查看原记录，先不要重复提交' : '已取消加载，可重新打开页面查看';
  }
  if (status === 409) return '信息已变化，请刷新查看最新结果，先不要重复提交';
  if (status === 410) return '内容已过期或已失效，请刷新查看';
  if (code.includes('HUMAN_VERIFICATION')) return '安全验证未完成，请重新验证后再试';
  if (/OTP.*(?:INVALID|EXPIRED)|(?:INVALID|EXPIRED).*OTP/s.test(code)) {
    return '验证码不正确或已过期，请重新获取';
  }
  if (status === 404) return '暂时找不到这项内容，请返回后刷新查看';
  if (status === 400 || status === 422) return '信息未能提交，请检查填写内容后再试';
  if (write) return '暂时无法确认操作结果，请刷新查看，先不要重复提交';
  if (code === 'CLIENT_TIMEOUT' || code === 'CLIENT_NETWORK_ERROR') {
    return '网络连接不稳定，请检查网络后重试';
  }
  return fallback;
}
