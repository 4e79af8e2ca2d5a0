/*
 * Ties what a checkout stores, sends and reads back to one owner, server and app, and builds its
 * request paths. applePurchaseV2Context makes the context, and echoOf turns it into field checks
 * that other shapes spread into their own, so a value that belongs to another account fails to
 * parse. A failed check throws ApplePurchaseV2Error, whose sentence tells the user that the record
 * is kept and the original transaction should be looked up.
 */
import { APPLE_PURCHASE_V2_ROUTES } from '../../../core/finance/domainConstants';
import { isRequestKey } from '../../../core/ids';
import { PRODUCTION_API_BASE } from '../../../core/settings';
import { type Checked, is } from '../../../core/shape';
import { APP_ID, isStoreUuid } from '../storeValues';

export { isRequestKey as applePurchaseV2Key, isStoreUuid as applePurchaseV2Uuid };

export class ApplePurchaseV2Error extends Error {
  override name = 'ApplePurchaseV2Error';
  constructor() {
    super('原交易尚未确认，记录已保留，请查询原交易');
  }
}

export const unconfirmed = () => new ApplePurchaseV2Error();

export function ensure(condition: unknown): asserts condition {
  if (!condition) throw unconfirmed();
}

const API_PATH = '/api/v1';
/**
 * Cuts the last seven characters by length without comparing them, so it relies on
 * PRODUCTION_API_BASE ending in /api/v1.
 */
const apiOrigin = (): string => PRODUCTION_API_BASE.slice(0, -API_PATH.length);

/** The fields by which a reply or a record says whose it is. */
export const echoOf = (context: { ownerUserId: string; apiOrigin: string; bundleId: string }) => ({
  version: is.equal(2),
  ownerUserId: is.either(isStoreUuid).where((id) => id === context.ownerUserId),
  apiOrigin: is.equal<string>(apiOrigin()).where((origin) => origin === context.apiOrigin),
  bundleId: is.equal<string>(APP_ID).where((id) => id === context.bundleId),
});
export const contextLike = (context: Parameters<typeof echoOf>[0]) => is.record(echoOf(context));

/** Binds a checkout to one account, one server and one app. */
export type ApplePurchaseV2Context = Checked<typeof contextLike>;

export function assertApplePurchaseV2Context(value: unknown, context: ApplePurchaseV2Context): void {
  contextLike(context).require(value, unconfirmed);
}

export function applePurchaseV2Context(ownerUserId: string, apiUrl: string): ApplePurchaseV2Context {
  // Any API URL other than the production one throws here, before a context exists.
  ensure(isStoreUuid(ownerUserId) && apiUrl === apiOrigin() + API_PATH);
  return { version: 2, ownerUserId, apiOrigin: apiOrigin(), bundleId: APP_ID };
}

/** The only gate of the checkout. */
export const applePurchaseV2Runtime = (
  platform: string,
  apiUrl: string,
  mode?: string,
  appEnvironment?: string,
) =>
  platform === 'ios' &&
  apiUrl === PRODUCTION_API_BASE &&
  mode === 'production' &&
  appEnvironment === 'production';

export const isCheckoutPath = (path: string) => path.startsWith('/me/apple-purchases');

/** The route tables name their paths in full, and requests go under the API base. */
export const underApiBase = (template: string) => template.slice(API_PATH.length);

export function applePurchaseV2Path(
  context: ApplePurchaseV2Context,
  route: keyof typeof APPLE_PURCHASE_V2_ROUTES,
  argument = '',
): string {
  // Compared with itself, the context can't fail on ownership. What this tests is the rest:
  // version 2, a UUID as owner, and this build's origin and app id.
  assertApplePurchaseV2Context(context, context);
  const path = underApiBase(APPLE_PURCHASE_V2_ROUTES[route]);
  if (route === 'original') {
    ensure(isStoreUuid(argument));
    return path.replace(':id', argument);
  }
  if (route !== 'recover') return path;
  // An omitted argument arrives as the empty string and has to pass the same test as a real key.
  ensure(isRequestKey(argument));
  return `${path}?idempotencyKey=${encodeURIComponent(argument)}`;
}
