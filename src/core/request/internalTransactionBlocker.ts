import { isUuidV4, isVersionedUuid, isWithdrawalKey } from '../ids';
import { hasExactKeys, parseJsonRecord } from '../json';
import { isReadMethod } from './methods';

const PERSONAL_ROUTE = /(?:^|\/)(?:me|admin(?:\/[^/]+)*)\/personal-withdrawals/i;
const CORPORATE_ROUTE = /(?:^|\/)(?:me|admin(?:\/[^/]+)*)\/corporate-withdrawals/i;
const MAX_DECODINGS = 8;

const withoutQuery = (path: string) => path.split(/[?#]/, 1)[0] ?? '';

/** The path without control characters and spaces, and with "\" as "/". */
const cleaned = (path: string) => path.replace(/[^\u0021-\u007e\u0080-\uffff]/g, '').replaceAll('\\', '/');

function resolved(path: string): string {
  const kept: string[] = [];
  for (const segment of cleaned(path).split('/')) {
    if (segment === '..') kept.pop();
    else if (segment && segment !== '.') kept.push(segment);
  }
  return `/${kept.join('/')}`;
}

/** Follows a path through its escapes, as a server might, until it matches or stops changing. */
function reaches(
  path: string,
  matches: (path: string) => boolean,
  suspectAtLimit: (path: string) => boolean,
): boolean {
  let current = path;
  for (let decodings = 0; decodings < MAX_DECODINGS; decodings++) {
    const bare = withoutQuery(current);
    if (matches(bare)) return true;
    try {
      current = decodeURIComponent(bare);
    } catch {
      return true;
    }
    if (current === bare) return false;
  }
  return suspectAtLimit(current);
}

/** Whether a path may address the personal withdrawals in any form: escaped, dotted, administrative. */
export function personalWithdrawalRouteCandidate(path: string): boolean {
  return reaches(
    path,
    (bare) => PERSONAL_ROUTE.test(cleaned(bare)) || PERSONAL_ROUTE.test(resolved(bare)),
    () => true,
  );
}

export function corporateWithdrawalRouteCandidate(path: string): boolean {
  return reaches(
    path,
    (bare) => CORPORATE_ROUTE.test(bare) || CORPORATE_ROUTE.test(resolved(bare)),
    (last) => last.includes('%') || last.startsWith('/me/corporate-withdrawals'),
  );
}

export function isPersonalWithdrawalRead(path: string, method: string): boolean {
  const collection = '/me/personal-withdrawals';
  return (
    isReadMethod(method) &&
    (path === collection ||
      path === `${collection}/capabilities` ||
      (path.startsWith(`${collection}/`) && isVersionedUuid(path.slice(collection.length + 1))))
  );
}

function holdsOnly(body: unknown, key: string, valid: (value: unknown) => boolean): boolean {
  const record = parseJsonRecord(body);
  return record !== null && hasExactKeys(record, [key]) && valid(record[key]);
}

/** The question after the outcome of an earlier application, which moves no money itself. */
export function isPersonalWithdrawalOriginalQuery(path: string, method: string, body: unknown): boolean {
  return (
    path === '/me/personal-withdrawals/query-original' &&
    method === 'POST' &&
    holdsOnly(body, 'idempotencyKey', isWithdrawalKey)
  );
}

export function isCorporateWithdrawalOriginalQuery(path: string, method: string, body: unknown): boolean {
  if (method !== 'POST') return false;
  if (path === '/me/corporate-withdrawals/query-original') {
    return holdsOnly(body, 'idempotencyKey', isWithdrawalKey);
  }
  const upload = /^\/me\/corporate-withdrawals\/([^/]+)\/invoice\/upload\/query-original$/.exec(path);
  return isVersionedUuid(upload?.[1]) && holdsOnly(body, 'uploadAttemptId', isUuidV4);
}

const MONEY_PATHS = [
  /^\/commerce\/app-orders(?:\/|$)/i,
  /^\/(?:orders|payment-orders|payment-callbacks|payments|refunds|withdrawals|settlements|invoices)(?:\/|$)/,
  /^\/me\/(?:diamonds|earnings|withdrawals|personal-withdrawals|corporate-withdrawals|settlements|invoices)(?:\/|$)/,
  /\/(?:payments?|diamond-quote|diamond-purchase|refunds?|profit-sharing|settlements?|withdrawals?|confirm-delivery|fulfillment|checkout)(?:\/|$)/,
];

export function isMoneyWrite(path: string, method: string): boolean {
  if (isReadMethod(method)) return false;
  const bare = withoutQuery(path);
  return MONEY_PATHS.some((family) => family.test(bare));
}

/** An internal build reads everything and moves no money. */
export function assertAndroidInternalRequest(path: string, method = 'GET', body?: unknown): void {
  if (personalWithdrawalRouteCandidate(path)) {
    if (isPersonalWithdrawalRead(path, method)) return;
    if (isPersonalWithdrawalOriginalQuery(path, method, body)) return;
    throw new Error('当前安卓内部测试包未开放个人提现操作');
  }
  if (!isReadMethod(method) && corporateWithdrawalRouteCandidate(path)) {
    if (isCorporateWithdrawalOriginalQuery(path, method, body)) return;
    throw new Error('当前安卓内部测试包未开放企业提现操作');
  }
  if (isMoneyWrite(path, method)) throw new Error('当前安卓内部测试包未开放交易操作');
}
