import { NonpaymentInputError } from './messages/inputErrors';
import { isBareHttps, parseUrl } from './url';

export const LOCAL_HOST = /^(localhost|127\.|0\.|10\.|192\.168\.|169\.254\.|172\.(1[6-9]|2\d|3[01])\.)/i;

/** Whether an address is HTTPS on the usual port, without a user or a fragment. `url` is the parsed `text`. */
export function isPlainHttps(text: string, url: URL): boolean {
  return isBareHttps(text) && url.port === '';
}

/** Refuses an address from the server that no file may be sent to, and that may not be kept as a reference. */
export function verifyCourseUploadUrl(text: string): URL {
  const url = parseUrl(text);
  if (!url) throw new NonpaymentInputError('上传授权地址无效');
  if (!isPlainHttps(text, url) || !url.hostname.includes('.') || LOCAL_HOST.test(url.hostname)) {
    throw new NonpaymentInputError('上传授权地址不安全');
  }
  return url;
}
