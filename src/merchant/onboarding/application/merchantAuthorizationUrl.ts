import { WECHAT_PAY_AUTHORIZATION_HOST } from '../../../core/settings';
import { isBareHttps, parseUrl } from '../../../core/url';
import { demand } from './fieldRules';

/** The address of WeChat Pay's own page, in its normal form. Any other is refused. */
export function merchantAuthorizationUrl(value: unknown): string {
  const isPlain = typeof value === 'string' && value.length <= 8192 && !/[^!-\uffff]|\\/.test(value);
  const url = isPlain && isBareHttps(value) ? parseUrl(value) : null;
  demand(url && url.host === WECHAT_PAY_AUTHORIZATION_HOST, '微信授权地址无法确认，请稍后重新读取');
  return url.href;
}
