import { nativeModules } from '../../platform/nativeModules';
import { hasExactKeys, isRecord, isSafeInteger } from '../json';
import { serverNow } from '../serverClock';
import { validQuote } from './funding';

/** The application and merchant that the native side is bound to. */
export interface WechatBinding {
  appId: string;
  merchantId: string;
}

export interface WechatNativeInspection {
  ready: boolean;
  installed: boolean;
  paymentSupported: boolean;
  binding: WechatBinding;
}

export interface WechatPayRequest {
  appId: string;
  partnerId: string;
  prepayId: string;
  packageValue: string;
  nonceStr: string;
  /** Seconds since the epoch. */
  timeStamp: string;
  sign: string;
}

export type WechatReturn = 'cancelled' | 'returned';

export interface WechatNativePort {
  inspect: () => Promise<WechatNativeInspection>;
  /**
   * Settles once WeChat is in front, and at the latest when the app is again. Only the server knows the payment's
   * outcome.
   */
  open: (request: WechatPayRequest) => Promise<unknown>;
  subscribe: (listener: (result: WechatReturn) => void) => () => void;
}

interface WechatModule {
  inspect: () => Promise<WechatNativeInspection>;
  open: (request: WechatPayRequest) => Promise<unknown>;
}

export function wechatResult(code: number): WechatReturn {
  return code === -2 ? 'cancelled' : 'returned';
}

/** The way into WeChat's App Pay; null in a build or on a phone without it. */
export function optionalWechatNativePort(): WechatNativePort | null {
  const found = nativeModules.find('ZtvWechatAppPay');
  if (typeof found?.inspect !== 'function' || typeof found.open !== 'function') return null;
  const native = found as unknown as WechatModule;
  return {
    inspect: () => native.inspect(),
    open: (request) => native.open(request),
    subscribe: (listener) =>
      nativeModules.onEvent('ztvWechatReturn', (code) => {
        if (isSafeInteger(code)) listener(wechatResult(code));
      }),
  };
}

export function wechatNativePort(): WechatNativePort {
  const port = optionalWechatNativePort();
  if (!port) throw new Error('当前安装包未包含微信 App 支付适配');
  return port;
}

const FIELDS: Readonly<Record<keyof WechatPayRequest, RegExp>> = {
  appId: /^wx[0-9a-f]{16}$/,
  partnerId: /^\d{6,15}$/,
  prepayId: /^[A-Za-z0-9_-]{1,128}$/,
  packageValue: /^Sign=WXPay$/,
  nonceStr: /^[A-Za-z0-9_-]{1,64}$/,
  timeStamp: /^\d{10}$/,
  sign: /^[A-Za-z0-9+/=]{40,1024}$/,
};
const MAX_AGE_MS = 300_000;

/** Whether the request is well formed, fresh and made for this application and merchant. */
function fitsBinding(request: WechatPayRequest, binding: WechatBinding, now: number): boolean {
  const names = Object.keys(FIELDS) as (keyof WechatPayRequest)[];
  return (
    hasExactKeys({ ...request }, names) &&
    names.every((name) => FIELDS[name].test(request[name])) &&
    request.appId === binding.appId &&
    request.partnerId === binding.merchantId &&
    Math.abs(Number(request.timeStamp) * 1000 - now) <= MAX_AGE_MS
  );
}

/** The server's description of a payment as the request that WeChat takes. */
function readSdkAction(action: unknown): WechatPayRequest {
  if (
    !isRecord(action) ||
    !hasExactKeys(action, ['type', 'payload']) ||
    action.type !== 'sdk' ||
    !isRecord(action.payload)
  ) {
    throw new Error('暂时无法打开微信支付，请返回原订单查看，先不要重复付款');
  }
  const { package: packageValue, ...fields } = action.payload;
  const texts = ['appId', 'partnerId', 'prepayId', 'nonceStr', 'timeStamp', 'sign'];
  if (
    packageValue !== 'Sign=WXPay' ||
    !hasExactKeys(fields, texts) ||
    !texts.every((name) => typeof fields[name] === 'string')
  ) {
    throw new Error('这笔订单的支付信息暂时无法确认，请返回原订单查看');
  }
  return { ...(fields as unknown as Omit<WechatPayRequest, 'packageValue'>), packageValue };
}

export function readBoundWechatSdkAction(
  action: unknown,
  binding: WechatBinding,
  now = serverNow(),
): WechatPayRequest {
  const request = readSdkAction(action);
  if (!fitsBinding(request, binding, now)) throw new Error('微信 App 支付参数与已核验绑定不匹配');
  return request;
}

/** What a diamond recharge pays, as the server returned it. */
export interface RechargeOrder {
  accountId: string;
  quoteId: string;
  distribution: string;
  presentation: string;
  status: string;
  ledgerStatus: string;
}

/** Ties the request to a recharge that is still to be paid, and to its quote. */
export function validateWechatRequest(
  request: WechatPayRequest,
  binding: WechatBinding,
  order: RechargeOrder,
  quote: unknown,
  now = serverNow(),
): WechatPayRequest {
  const valid =
    validQuote(quote, order.accountId, 'android_domestic', now) &&
    order.quoteId === quote.id &&
    order.distribution === 'android_domestic' &&
    order.presentation === 'wechat_app' &&
    order.status === 'pending' &&
    order.ledgerStatus === 'pending' &&
    fitsBinding(request, binding, now);
  if (!valid) throw new Error('微信 App 支付参数、账号或报价不匹配，已停止调起');
  return request;
}

export function adaptWechatSdkAction(
  action: unknown,
  binding: WechatBinding,
  order: RechargeOrder,
  quote: unknown,
  now = serverNow(),
): WechatPayRequest {
  return validateWechatRequest(readSdkAction(action), binding, order, quote, now);
}

/** Whether the server has switched this recharge feature on for the account, for now. */
export function fundingCapability(
  capability: unknown,
  accountId: string,
  flag: string,
  now = serverNow(),
): boolean {
  return (
    isRecord(capability) &&
    capability.accountId === accountId &&
    capability.distribution === 'android_domestic' &&
    isSafeInteger(capability.expiresAt) &&
    capability.expiresAt > now &&
    Object.hasOwn(capability, flag) &&
    capability[flag] === true
  );
}
