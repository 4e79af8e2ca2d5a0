/*
 * Checks pending records, store transactions and server replies against one another and refuses
 * what doesn't fit. The account token links them: for App Store diamonds it is the purchase's own
 * id, so a transaction can be traced to its order. Predicates answer true or false, while
 * assertions throw an error with a code. The functions keep no state, and recoverSandboxPurchase
 * combines several of them to rebuild a test purchase.
 */
import { fault } from '../../core/ensure';
import { isUuidText } from '../../core/ids';
import { holdsFields, isOneOf, type JsonRecord, recordOf } from '../../core/json';
import { is } from '../../core/shape';
import type { StoreTransaction } from '../../platform/ports';
import { assertAccountSandboxIsolation } from './diamondScopes';
import { isAppStoreProductId, isStoreUuid } from './storeValues';

/** Names one request for a community's annual plan. */
export interface AnnualOriginalBinding {
  version: 1;
  planId: string;
  /**
   * Has the form 'ios-plan-' followed by a UUID, which isAnnualOriginalBinding enforces.
   */
  idempotencyKey: string;
}

/**
 * The phase type is derived from this list and isAnnualStoreAttempt checks against it, so a new
 * phase needs adding here alone for both.
 */
const ANNUAL_PHASES = ['preparing', 'app_cancelled_before_dispatch', 'submitted'] as const;

export interface AnnualStoreAttempt extends AnnualOriginalBinding {
  phase: (typeof ANNUAL_PHASES)[number];
}

export function isAnnualOriginalBinding(value: unknown): value is AnnualOriginalBinding {
  const { version, planId, idempotencyKey: key } = recordOf(value);
  // The prefix is nine characters long, so slice(9) leaves the bare UUID:
  // 'ios-plan-aaaaaaaa-1111-4111-8111-111111111111' gives the part from 'aaaaaaaa' on. The typeof
  // test comes first because startsWith exists on strings.
  const isPlanKey = typeof key === 'string' && key.startsWith('ios-plan-') && isUuidText(key.slice(9));
  return version === 1 && isUuidText(planId) && isPlanKey;
}

export const isAnnualStoreAttempt = (value: unknown): value is AnnualStoreAttempt =>
  isOneOf(ANNUAL_PHASES, recordOf(value).phase) && isAnnualOriginalBinding(value);

/**
 * Lower case is the common form, since the same token may arrive in capitals. A value that isn't a
 * store UUID gives null.
 */
export const normalizeIOSAccountToken = (value: unknown) => (isStoreUuid(value) ? value.toLowerCase() : null);

/**
 * The left side must be a UUID itself, so two missing or malformed tokens don't count as a match.
 */
export const matchesIOSAccountToken = (left: unknown, right: unknown) =>
  isStoreUuid(left) && left.toLowerCase() === normalizeIOSAccountToken(right);

/**
 * The loose comparison treats null and undefined alike as not revoked, while a date or reason of 0
 * still counts as a revocation.
 */
export const isIOSRevokedTransaction = (transaction: StoreTransaction) =>
  transaction.revocationDateIOS != null || transaction.revocationReasonIOS != null;

/**
 * The id and the channel have to fit as well, so that the reversal of another purchase can't clear
 * this record.
 */
export const isIOSDiamondServerReversal = (reply: unknown, id: string) =>
  holdsFields(reply, { id, channel: 'apple_iap', status: 'reversed' });

export function assertIOSDiamondServerConfirmation(reply: unknown, id: string): void {
  if (!holdsFields(reply, { id, channel: 'apple_iap', status: 'succeeded' })) {
    throw new Error('IOS_DIAMOND_SERVER_CONFIRMATION_INVALID');
  }
}

export const isAppStoreDiamond = (record: object) =>
  holdsFields(record, { platform: 'ios', kind: 'diamond' });

/** The account token of diamonds from the App Store is their purchase's id. Other records pass. */
export function assertIOSDiamondPendingPurchase(record: object): void {
  if (!isAppStoreDiamond(record)) return;
  const { recordId, productId }: JsonRecord = recordOf(record);
  // The token has to equal the record's id as it is written, whereas matchesIOSAccountToken
  // ignores case.
  const isBound = holdsFields(record, {
    productType: 'in-app',
    consumable: true,
    appleAccountToken: recordId,
  });
  if (!isStoreUuid(recordId) || !isAppStoreProductId(productId) || !isBound) {
    throw new Error('IOS_DIAMOND_PENDING_PURCHASE_INVALID');
  }
}

/** What the banner says of a store's error, and the state that the pending record takes. */
export function resolveIOSDiamondPurchaseError(code?: string) {
  const wait = (storeState: 'cancelled' | 'pending', message: string) =>
    ({ kind: 'wait', storeState, message }) as const;
  // An unfamiliar code, or none, gives 'unknown' and not 'cancelled', as the charge may have gone
  // through. For a record in that state retryPending looks for the payment, while 'cancelled' lets
  // it ask the store again.
  switch (code) {
    case 'user-cancelled':
      return wait('cancelled', '已取消 App Store 操作；原购买单已保留，可稍后继续');
    case 'pending':
    case 'deferred-payment':
      return wait('pending', 'App Store 交易仍在处理中；原购买单已保留，到账前不会发放钻石');
    case 'duplicate-purchase':
    case 'already-owned':
      return wait('pending', '检测到同一 App Store 交易；将按原购买单继续验单，不会重复发放');
    default:
      return {
        kind: 'error',
        storeState: 'unknown',
        message: 'App Store 结果暂不确定；原购买单已保留，请稍后继续验单',
      } as const;
  }
}

export const validateIOSDiamondPackEconomics = (pack: unknown) =>
  is
    .record({ priceMinor: is.integer(1), diamondAmount: is.integer(1) })
    .require(pack, fault('IOS_DIAMOND_PACK_ECONOMICS_INVALID'));

export function sandboxRecoveryId({ appAccountToken, environmentIOS }: StoreTransaction): string {
  const id = normalizeIOSAccountToken(appAccountToken);
  // A transaction that names no environment counts as sandbox, while 'Production' is refused. The
  // id returned is in lower case, whatever the transaction had.
  if (id && isOneOf(['sandbox', 'Sandbox'], environmentIOS ?? 'sandbox')) return id;
  throw new Error('IOS_SANDBOX_RECOVERY_BINDING_INVALID');
}

/** Rebuilds the request for test diamonds from the server's purchase and the store's transaction. */
export function recoverSandboxPurchase(serverPurchase: unknown, transaction: StoreTransaction) {
  const recordId = sandboxRecoveryId(transaction);
  const { productId } = transaction;
  // Comes before the fields are compared, so a purchase outside the separate test wallet fails
  // with the isolation error and not with the intent error below.
  assertAccountSandboxIsolation(serverPurchase);
  const { status, pack, developmentConfirmToken, clientPayload } = recordOf(serverPurchase);
  // Ties the server's purchase to the transaction from both sides: its id and the token in its
  // payload must be the transaction's token, and the payload must name the product that was paid
  // for. A reversed purchase, a pack for development or a development token is refused.
  const isOwn =
    holdsFields(serverPurchase, { id: recordId, channel: 'apple_iap' }) &&
    isOneOf(['pending', 'succeeded'], status) &&
    holdsFields(pack, { developmentDefault: false }) &&
    !developmentConfirmToken &&
    holdsFields(clientPayload, { appAccountToken: recordId, productId });
  if (!isOwn) throw new Error('IOS_SANDBOX_RECOVERY_INTENT_INVALID');
  validateIOSDiamondPackEconomics(pack);
  return {
    kind: 'diamond',
    recordId,
    productId,
    productType: 'in-app',
    consumable: true,
    appleAccountToken: recordId,
    successMessage: 'App Store 验单成功，测试钻石已到账',
    targetScreen: 'diamonds',
  } as const;
}
