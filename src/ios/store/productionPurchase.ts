/*
 * Checks what the server and the store say of a production diamond purchase against one scope and
 * the purchase that the caller expects. A shared shape first tests a purchase reply by itself; the
 * reader then compares it with the expected ids and, for a checkout, with the payload meant for
 * the store. Recovery starts from an earlier request instead and yields just an id, which can
 * serve as the expected one. Readers throw one common error, while the request and transaction
 * tests answer true or false.
 */
import { isDateTime } from '../../core/dateTime';
import { fault } from '../../core/ensure';
import { isRequestKey } from '../../core/ids';
import { holdsFields, isOneOf, recordOf } from '../../core/json';
import { is } from '../../core/shape';
import type { StoreTransaction } from '../../platform/ports';
import { type AppleDiamondScope, matchesAppleDiamondRuntimeScope } from './diamondScopes';
import { matchesIOSAccountToken } from './purchaseChecks';
import { isAppStoreProductId, isSameUuid, isStoreUuid } from './storeValues';

/** Binds a purchase to the pack and the key of the request that created it. */
export interface ProductionOriginal {
  scope: AppleDiamondScope;
  packId: string;
  idempotencyKey: string;
}

export interface ProductionPurchaseRequest {
  version: 1;
  ownerUserId: string;
  packId: string;
  idempotencyKey: string;
}

/**
 * Only the id is compulsory. An optional name that is left out isn't compared, so callers should
 * pass all that they know.
 */
export interface ExpectedPurchase {
  id: string;
  productId?: string;
  packId?: string;
  idempotencyKey?: string;
  /** The reply must also say what the store is to be asked for. */
  checkout?: boolean;
}

export type ProductionDiamondPurchase = ReturnType<typeof readIOSProductionPurchase>;

export const originalUnconfirmed = fault('IOS_PRODUCTION_ORIGINAL_UNCONFIRMED');

const status = is.oneOf(['pending', 'succeeded', 'reversed', 'failed']);
const channel = is.equal('apple_iap');
const positive = is.integer(1);

/**
 * Payment and credit must agree. 'succeeded' with 'pending' passes, as the credit may still be to
 * come; 'failed' with 'posted' doesn't, and 'reversed' must stand in both or neither. A
 * development pack or a truthy confirm token is refused too.
 */
const purchase = is
  .record({
    id: isStoreUuid,
    channel,
    storeEnvironment: is.equal('production'),
    walletEnvironment: is.equal('production'),
    idempotencyKey: isRequestKey,
    pack: is.record({
      id: isStoreUuid,
      iosProductId: isAppStoreProductId,
      developmentDefault: is.equal(false),
      priceMinor: positive,
      diamondAmount: positive,
    }),
    developmentConfirmToken: is.readBy(Boolean).where((given) => !given),
    status,
    creditStatus: is.oneOf(['pending', 'posted', 'reversed']),
  })
  .where((read) => read.creditStatus !== 'posted' || read.status === 'succeeded')
  .where((read) => (read.creditStatus === 'reversed') === (read.status === 'reversed'));

export function readIOSProductionOriginal(value: unknown, scope: AppleDiamondScope): ProductionOriginal {
  // The stored scope is only compared; the result carries the caller's own scope object, not the
  // stored copy.
  if (!matchesAppleDiamondRuntimeScope(scope, recordOf(value).scope)) throw originalUnconfirmed();
  const request = is.record({ packId: isStoreUuid, idempotencyKey: isRequestKey });
  return Object.freeze({ scope, ...request.require(value, originalUnconfirmed) });
}

export function readIOSProductionPurchase(
  reply: unknown,
  scope: AppleDiamondScope,
  expected: ExpectedPurchase,
) {
  const { id, pack, idempotencyKey, status, creditStatus } = purchase.require(reply, originalUnconfirmed);
  const { id: packId, iosProductId: productId, priceMinor, diamondAmount } = pack;
  const read = {
    id,
    packId,
    productId,
    idempotencyKey,
    status,
    creditStatus,
    priceMinor,
    diamondAmount,
    scope,
  };
  // Read from the raw reply, because the purchase shape above doesn't cover clientPayload. It
  // counts only when checkout is set.
  const payload = recordOf(recordOf(reply).clientPayload);
  // A missing expectation falls back to the value just read and so equals itself: given just id
  // and packId, productId passes unchecked. The purchase's id doubles as the account token that
  // the store is to be given.
  const isExpected =
    isSameUuid(id, expected.id) &&
    (['productId', 'packId', 'idempotencyKey'] as const).every(
      (name) => (expected[name] ?? read[name]) === read[name],
    ) &&
    (!expected.checkout ||
      (payload.productId === productId && matchesIOSAccountToken(payload.appAccountToken, id)));
  if (!isExpected) throw originalUnconfirmed();
  return Object.freeze(read);
}

/**
 * The tail must be 36 characters, each a lowercase hex digit or a hyphen; where the hyphens stand
 * isn't tested.
 */
export const isProductionRequestOf = (request: ProductionPurchaseRequest, userId: string) =>
  holdsFields(request, { version: 1, ownerUserId: userId }) &&
  /^mobile-diamond-[0-9a-f-]{36}$/.test(request.idempotencyKey);

/** The id of the purchase that the request created; null when the server knows none. */
export function readIOSProductionRecovery(
  reply: unknown,
  request: ProductionPurchaseRequest,
  scope: AppleDiamondScope,
): string | null {
  const isSound = isProductionRequestOf(request, scope.userId) && isStoreUuid(request.packId);
  // Both outcomes need canCreateNewPurchase to be false, so a reply that would permit a new
  // purchase is an error, not a null.
  if (!isSound || !holdsFields(reply, { canCreateNewPurchase: false })) throw originalUnconfirmed();
  // Null needs both fields: 'not_found' beside a purchase falls through to the shape below and
  // throws.
  if (holdsFields(reply, { status: 'not_found', purchase: null })) return null;
  // Tied to the request by packId, so a purchase of another pack can't be taken up as this one.
  const found = is.record({
    id: isStoreUuid,
    packId: is.equal(request.packId),
    clientPlatform: is.equal('ios'),
    channel,
    status,
    amountMinor: positive,
    diamondAmount: positive,
    createdAt: isDateTime,
  });
  return is.record({ status: is.equal('found'), purchase: found }).require(reply, originalUnconfirmed)
    .purchase.id;
}

/**
 * A transaction that names no environment counts as production, while 'Sandbox' is refused. The
 * token must match the purchase's id, so the same product bought under another purchase doesn't
 * fit.
 */
export const matchesIOSProductionNativePurchase = (
  transaction: StoreTransaction,
  { id, productId }: { id: string; productId: string },
) =>
  transaction.productId === productId &&
  !!transaction.purchaseToken &&
  matchesIOSAccountToken(transaction.appAccountToken, id) &&
  isOneOf(['production', 'Production'], transaction.environmentIOS ?? 'production');
