import { parseUrl } from '../../core/url';
import { isPlainHttpsUrl } from './verificationRequest';

export type MessageSourceClass = 'missing' | 'legacy-blank' | 'legacy-other' | 'exact-full' | 'modern-origin';

/** Newer web views report a message's source as the page's bare origin, older ones as its whole address. */
export function classifyAndroidVerificationMessageSource(
  source: unknown,
  baseUrl: string,
): MessageSourceClass {
  if (typeof source !== 'string' || !source) return 'missing';
  if (source === 'about:blank') return 'legacy-blank';
  const base = parseUrl(baseUrl);
  if (!base || !isPlainHttpsUrl(base)) return 'legacy-other';
  if (isExactVerificationNavigation(source, baseUrl)) return 'exact-full';
  return parseAndroidVerificationMessageOrigin(source) === base.origin ? 'modern-origin' : 'legacy-other';
}

/** The page's address for a source that is the page, else the source itself. */
export function normalizeAndroidVerificationMessageSource(source: unknown, baseUrl: string): unknown {
  const kind = classifyAndroidVerificationMessageSource(source, baseUrl);
  return kind === 'exact-full' || kind === 'modern-origin' ? baseUrl : source;
}

export function isExactVerificationNavigation(address: unknown, baseUrl: string): boolean {
  const url = typeof address === 'string' ? parseUrl(address) : null;
  return url !== null && url.href === parseUrl(baseUrl)?.href && isPlainHttpsUrl(url);
}

/** The origin of a text that names an https origin without a port and nothing else. */
export function parseAndroidVerificationMessageOrigin(source: string): string | null {
  if (!/^https:\/\/[^/?#@\\\s]+\/?$/i.test(source)) return null;
  const url = parseUrl(source);
  return url && !url.port ? url.origin : null;
}
