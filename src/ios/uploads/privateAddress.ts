import { API_URL } from '../../core/api';
import { OBJECT_STORAGE_DOMAIN } from '../../core/settings';
import { isBareHttps, parseUrl } from '../../core/url';

/** Where a private document is sent to or read from; null unless that is a bare HTTPS address. */
export function privateAddress(address: string) {
  const url = parseUrl(address);
  if (!url || !isBareHttps(address)) return null;
  const { hostname, port } = url;
  const isOnApi = url.origin === parseUrl(API_URL)?.origin;
  const isTrusted = isOnApi || `.${hostname}`.endsWith(`.${OBJECT_STORAGE_DOMAIN}`);
  try {
    return { hostname, port, isOnApi, isTrusted, path: decodeURIComponent(url.pathname) };
  } catch {
    return null;
  }
}
