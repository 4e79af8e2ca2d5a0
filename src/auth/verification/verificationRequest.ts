import { isOneOf, isRecord } from '../../core/json';
import { parseUrl } from '../../core/url';

const PURPOSES = ['sms_login', 'passport_password_login', 'password_recovery'] as const;
/** What the token will be spent on. */
export type HumanVerificationPurpose = (typeof PURPOSES)[number];

export const isHumanVerificationPurpose = (value: unknown): value is HumanVerificationPurpose =>
  isOneOf(PURPOSES, value);

export const isHumanVerificationNonce = (value: unknown): value is string =>
  typeof value === 'string' && /^[A-Za-z0-9_-]{16,128}$/.test(value);

/** The identity of one verification page, read from its address. */
export interface HumanVerificationRequest {
  baseOrigin: string;
  baseUrl: string;
  purpose: HumanVerificationPurpose;
  nonce: string;
}

/** Where the page's widget talks to the server. */
export interface CapEndpoint {
  endpoint: string;
  siteKey: string;
}

export const VERIFICATION_PATH = '/security-verification';

/** Https, without user name, password and fragment. */
export function isPlainHttpsUrl(url: URL): boolean {
  return url.protocol === 'https:' && !url.username && !url.password && !url.hash;
}

/** An https address that names an origin and nothing else. */
export function isOriginUrl(url: URL): boolean {
  return isPlainHttpsUrl(url) && url.pathname === '/' && !url.search;
}

export function resolveAndroidHumanVerificationRequest(
  verificationUrl: string,
  bridgeOrigin: string,
): HumanVerificationRequest | null {
  const bridge = parseUrl(bridgeOrigin);
  const page = parseUrl(verificationUrl);
  if (!bridge || !page || !isOriginUrl(bridge) || !isPlainHttpsUrl(page)) return null;
  if (page.origin !== bridge.origin || page.pathname !== VERIFICATION_PATH) return null;

  // Three entries and all three names: none comes twice, and there is no other.
  const query = [...page.searchParams];
  const { platform, purpose, nonce } = Object.fromEntries(query);
  if (query.length !== 3 || platform !== 'android') return null;
  if (!isHumanVerificationPurpose(purpose) || !isHumanVerificationNonce(nonce)) return null;
  return { baseOrigin: page.origin, baseUrl: page.href, purpose, nonce };
}

export function resolveAndroidCapEndpoint(
  configuration: unknown,
  { baseOrigin }: HumanVerificationRequest,
): CapEndpoint | null {
  if (!isRecord(configuration)) return null;
  const { required, provider, capApiEndpoint } = configuration;
  if (required !== true || provider !== 'cap' || typeof capApiEndpoint !== 'string') return null;
  const url = parseUrl(capApiEndpoint, baseOrigin);
  const siteKey = url?.pathname.split('/')[2];
  if (!url || !siteKey) return null;
  const cap = { endpoint: url.href, siteKey };
  return isCapEndpointOf(baseOrigin, cap) ? cap : null;
}

/** Nothing but the endpoint's path may follow the origin, so this also refuses query, fragment and the rest. */
export function isCapEndpointOf(baseOrigin: string, { endpoint, siteKey }: CapEndpoint): boolean {
  return (
    baseOrigin.startsWith('https://') &&
    /^[0-9a-f]{10}$/.test(siteKey) &&
    endpoint === `${baseOrigin}/captcha/${siteKey}/`
  );
}
