/*
 * Tests the readers of server replies, store prices and stored records for iOS purchases, largely
 * by spoiling valid data and expecting a refusal. The fixtures build on one another: the quote
 * goes into the catalogue and the intents, and the intents grow from unbound through bound to
 * posted or reversed. One id serves as user, pack and purchase alike, which keeps the bindings
 * between them simple. Each test starts from the iOS release build, and a test that needs another
 * sets it itself.
 */
import { beforeEach, expect, test } from 'vitest';

import { API_URL } from '../../core/api';
import { testReader } from '../../core/testing/replies';
import { IOS_RELEASE, setOpenPaths } from '../../platform/shutPaths.web';
import { quotedStorePrices, readApplePurchaseV2Catalog, readApplePurchaseV2Quote } from './apple/catalog';
import { applePurchaseV2Context } from './apple/checkoutContext';
import {
  assertApplePurchaseV2Transition,
  readApplePurchaseV2Intent,
  readApplePurchaseV2Resolution,
} from './apple/intent';
import { readAppleReviewStatus } from './apple/reviewStatus';
import {
  getIOSProductionScope,
  iosDiamondApiPrefix,
  resolveAppleDiamondRuntimePolicy,
} from './diamondScopes';
import { parsePendingPurchase } from './pendingPurchase';
import { readIOSProductionPurchase, readIOSProductionRecovery } from './productionPurchase';
import { recoverSandboxPurchase } from './purchaseChecks';

/**
 * A UUID of version 4. Its first '-4' is the version digit, which a case below replaces with '-7',
 * and its letters let toUpperCase produce a different spelling.
 */
const id = 'aaaaaaaa-1111-4111-8111-111111111111';
const time = '2026-01-01T00:00:00Z';
const productId = 'com.zentrova.diamonds';
const context = applePurchaseV2Context(id, API_URL);
/**
 * A function because the scope depends on the build in force, which beforeEach and some tests set.
 * The assertion hides a null that the test with an Android build does receive.
 */
const scope = () => getIOSProductionScope(id)!;
beforeEach(() => setOpenPaths([], IOS_RELEASE));

/**
 * The priceMinor of 1990 is 19.90 yuan, the price that the store's products are compared with
 * further down.
 */
const quote = {
  version: 2,
  packId: id,
  name: '钻',
  productId,
  quantity: 1,
  currency: 'CNY',
  priceMinor: 1990,
  diamondAmount: 9,
};
const allowedStoreEnvironments = ['production', 'sandbox'];
const allowed = { canCreateNewPurchase: true, canReconcileOriginal: true };
/**
 * The fields that mark the separate test wallet, shared by the policy, the review entitlement and
 * the test purchase so that they agree.
 */
const testWallet = {
  namespace: 'account_sandbox',
  walletEnvironment: 'apple_sandbox',
  productionTransactionsEnabled: false,
};
const policy = {
  ...context,
  ...allowed,
  production: { ...allowed, namespace: 'diamond_purchase', walletEnvironment: 'production' },
  sandbox: { ...allowed, ...testWallet, reviewEntitlementsEnabled: true, reviewResourceIds: [id] },
};
const catalog = { ...context, policy, packs: [{ ...quote, allowedStoreEnvironments }] };
/**
 * The token is in capitals although the id isn't, so accepting this intent shows that a token's
 * case doesn't matter. The case of ownerUserId does, as a refusal below shows.
 */
const unbound = {
  ...context,
  id,
  appAccountToken: id.toUpperCase(),
  idempotencyKey: 'key 1234',
  createdAt: time,
  quote,
  allowedStoreEnvironments,
  bindingState: 'unbound',
  status: 'pending',
  storeEnvironment: null,
  namespace: null,
  transactionId: null,
  creditReceipt: null,
  finishAllowed: false,
};
/**
 * Binding sets the store environment, the namespace and the transaction together, but the intent
 * is still pending and may not be finished.
 */
const bound = {
  ...unbound,
  bindingState: 'bound',
  storeEnvironment: 'production',
  namespace: 'diamond_purchase',
  transactionId: '1',
};
/**
 * Repeats the id, the transaction and the diamond amount of the intent, so these need to be kept
 * in step when a fixture changes.
 */
const creditReceipt = {
  kind: 'production_credit',
  originalId: id,
  transactionId: '1',
  diamondAmount: 9,
  postedAt: time,
};
const posted = { ...bound, status: 'posted', creditReceipt, finishAllowed: true };
const reversed = { ...bound, status: 'reversed' };
/**
 * The price of 600 and the 9 diamonds appear again as amountMinor and diamondAmount in the
 * recovery fixture; change them together.
 */
const pack = { id, iosProductId: productId, developmentDefault: false, priceMinor: 600, diamondAmount: 9 };
const purchase = {
  id,
  pack,
  channel: 'apple_iap',
  storeEnvironment: 'production',
  walletEnvironment: 'production',
  idempotencyKey: 'key 1234',
  status: 'pending',
  creditStatus: 'pending',
  clientPayload: { productId, appAccountToken: id },
};

const readIntent = (reply: unknown) => readApplePurchaseV2Intent(reply, context);
/**
 * The expected id and product are given to the reader, which lets it refuse a purchase that is
 * valid in itself but belongs to another checkout.
 */
const readPurchase = (reply: unknown) =>
  readIOSProductionPurchase(reply, scope(), { id, productId, checkout: true });
const request = { version: 1, ownerUserId: id, packId: id, idempotencyKey: `mobile-diamond-${id}` } as const;

/** These readers refuse with a code, which their callers turn into a sentence. */
const worded = (read: (reply: unknown) => unknown) => (reply: unknown) => {
  try {
    return read(reply);
  } catch (error) {
    // Just this one code is reworded. Other errors pass through unchanged, so an unexpected
    // failure isn't disguised as a refusal.
    throw String(error).endsWith('IOS_PRODUCTION_ORIGINAL_UNCONFIRMED') ? new Error('未确认') : error;
  }
};

testReader('the catalogue', (reply) => readApplePurchaseV2Catalog(reply, context), catalog);
testReader('a lookup', (reply) => readApplePurchaseV2Resolution(reply, context), {
  ...context,
  outcome: 'found',
  mayStartNewIntent: false,
  intent: posted,
});
testReader('the review status', (reply) => readAppleReviewStatus(reply, context, id), {
  ...context,
  resourceId: id,
  outcome: 'active',
  entitlement: { ...context, ...testWallet, resourceId: id, originalId: id, status: 'active' },
});
testReader('a production purchase', worded(readPurchase), purchase);
testReader(
  'its recovery',
  worded((reply) => readIOSProductionRecovery(reply, request, scope())),
  {
    canCreateNewPurchase: false,
    status: 'found',
    purchase: {
      ...purchase,
      packId: id,
      clientPlatform: 'ios',
      amountMinor: 600,
      diamondAmount: 9,
      createdAt: time,
    },
  },
);

// A row gives a reader, a reply that it accepts and the fields that spoil it. The change is merged
// at the top level, so a nested object such as clientPayload has to be written out whole.
test.each<[string, (reply: unknown) => unknown, object, object]>([
  ['a placeholder product', readApplePurchaseV2Quote, quote, { productId: 'com.Example.pack' }],
  ['a product for development', readApplePurchaseV2Quote, quote, { productId: 'dev.pack' }],
  ['a UUID of version 7', readApplePurchaseV2Quote, quote, { packId: id.replace('-4', '-7') }],
  ['an owner in another case', readIntent, unbound, { ownerUserId: id.toUpperCase() }],
  ['a posted intent without a receipt', readIntent, posted, { creditReceipt: null }],
  ['a pending intent that may be finished', readIntent, bound, { finishAllowed: true }],
  ['an environment that is not allowed', readIntent, bound, { allowedStoreEnvironments: ['sandbox'] }],
  [
    'a real receipt in the sandbox',
    readIntent,
    posted,
    { storeEnvironment: 'sandbox', namespace: 'account_sandbox' },
  ],
  ['a credit before the success', readPurchase, purchase, { creditStatus: 'posted' }],
  ['half a reversal', readPurchase, purchase, { status: 'reversed' }],
  ['a token for development', readPurchase, purchase, { developmentConfirmToken: 'x' }],
  [
    'a checkout of another product',
    readPurchase,
    purchase,
    { clientPayload: { productId: 'a.b', appAccountToken: id } },
  ],
])('%s is refused', (_, read, valid, change) => {
  // Read unchanged first, so that the refusal below is due to the change and not to a fixture that
  // was broken already.
  read(valid);
  // The readers refuse in different ways, so the pattern accepts either the Chinese sentence or a
  // code that contains UNCONFIRMED.
  expect(() => read({ ...valid, ...change })).toThrow(/尚未确认|UNCONFIRMED/);
});

test('an intent only moves on', () => {
  const steps = [unbound, bound, posted, reversed].map(readIntent);
  // Tries all 16 pairs of the four steps. Staying or moving ahead must pass, so 0 to 3 is fine
  // even though it skips two steps, while 3 to 2 must throw.
  for (const [from, previous] of steps.entries()) {
    for (const [to, next] of steps.entries()) {
      const move = expect(() => assertApplePurchaseV2Transition(previous, next), `${from} to ${to}`);
      (to < from ? move : move.not).toThrow();
    }
  }
  // Both intents are bound, so this isn't a step back; it is refused because the transaction
  // changes from '1' to '2'.
  expect(() =>
    assertApplePurchaseV2Transition(steps[1]!, readIntent({ ...bound, transactionId: '2' })),
  ).toThrow();
});

// The quote asks for 1990 minor units, so 19.9 matches, while 19.901 would be 1990.1 and isn't
// rounded into a match. Another currency gives no price, and neither do two products with the same
// id, even at equal prices.
test.each([
  [[{ price: 19.9 }], 1],
  [[{ price: 19.901 }], 0],
  [[{ price: 19.9, currency: 'USD' }], 0],
  [[{ price: 19.9 }, { price: 19.9 }], 0],
])('the products %j give %i prices', (products, count) => {
  // The row is spread last, so that it can override the currency given here.
  const offered = products.map((one) => ({ id: productId, currency: 'CNY', displayPrice: '¥', ...one }));
  expect(quotedStorePrices(readApplePurchaseV2Catalog(catalog, context).packs, offered).size).toBe(count);
});

// The rows also fix which reason wins. The Android row has an empty apiUrl too, yet reports the
// platform, so the platform is judged before the address. 'toString' is a name that plain objects
// inherit, and it must not pass as a known mode.
test.each([
  [{ mode: undefined }, 'disabled'],
  [{ mode: 'toString' }, 'invalid-mode'],
  [{ platform: 'android', apiUrl: '' }, 'platform-mismatch'],
  [{ mode: 'sandbox' }, 'api-mismatch'],
  [{ userId: ' lin' }, 'account-unavailable'],
  [{ trustedServerPolicy: null }, 'server-policy-missing'],
  [{ userId: 'another' }, 'server-policy-mismatch'],
  [{ mode: 'account-sandbox' }, 'server-policy-mismatch'],
  [{}, 'production-purchases-disabled'],
])('the policy %j is disabled as %s', (change, reason) => {
  // Copied from the scope so that it fits the input. With new purchases turned off, even the
  // unchanged input of the last row ends as disabled.
  const trustedServerPolicy = { ...scope(), version: 1, newPurchasesEnabled: false };
  const input = { ...scope(), platform: 'ios', trustedServerPolicy, ...change };
  expect(resolveAppleDiamondRuntimePolicy(input)).toEqual({ mode: 'disabled', reason });
});

test('only an iOS build has a production scope or the prefix of the account sandbox', () => {
  setOpenPaths([], { ...IOS_RELEASE, diamondMode: 'account-sandbox' });
  // The account sandbox adds its prefix to the API path, but the production scope of an iOS build
  // remains.
  expect([scope().mode, iosDiamondApiPrefix()]).toEqual(['production', '/apple-account-sandbox']);
  setOpenPaths([], { ...IOS_RELEASE, diamondMode: 'account-sandbox', platform: 'android' });
  expect([scope(), iosDiamondApiPrefix()]).toEqual([null, '']);
});

test('a test purchase is rebuilt only from the separate wallet and a test transaction', () => {
  // testWallet has to come after purchase, since it replaces the walletEnvironment of 'production'
  // with that of the test wallet.
  const record = { ...purchase, ...testWallet, spendable: false };
  const paid = { id: '1', productId, appAccountToken: id.toUpperCase(), environmentIOS: 'Sandbox' };
  // The transaction's token is in capitals, and the rebuilt record holds it in lower case, equal
  // to the server's id.
  expect(recoverSandboxPurchase(record, paid)).toMatchObject({ recordId: id, appleAccountToken: id });
  // The two refusals have different causes: first a purchase without the test wallet's fields,
  // then a proper one whose transaction is from production.
  expect(() => recoverSandboxPurchase(purchase, paid)).toThrow('ISOLATION_REQUIRED');
  expect(() => recoverSandboxPurchase(record, { ...paid, environmentIOS: 'Production' })).toThrow(
    'BINDING_INVALID',
  );
});

test('an older pending record is upgraded in its own order of fields, and one that is wrongly bound is unreadable', () => {
  const subject = {
    ownerUserId: 'lin',
    kind: 'diamond',
    recordId: id,
    productId,
    platform: 'ios',
    targetScreen: 'diamonds',
  };
  // The order of the keys matters here, because the test compares JSON text and JSON.stringify
  // writes keys in the order they were inserted. The values 'done' and 'x' are ones that the
  // upgrade replaces.
  const stored = {
    storeState: 'done',
    ...subject,
    consumable: true,
    appleAccountToken: id,
    version: 2,
    productType: 'x',
  };
  const annualAttempt = { version: 1, planId: id, idempotencyKey: `ios-plan-${id}`, phase: 'submitted' };
  const parse = (change: object) => parsePendingPurchase(JSON.stringify({ ...stored, ...change }));
  // Overwriting a key after a spread keeps its position, so this has the order of the stored
  // record. The annualAttempt is left out because a record of version 2 loses it, while the one of
  // version 3 below keeps it.
  const upgraded = { ...stored, storeState: 'unknown', version: 3, productType: 'in-app' };
  expect(JSON.stringify(parse({ annualAttempt }))).toBe(JSON.stringify(upgraded));
  expect(parse({ annualAttempt, version: 3 })).toMatchObject({ annualAttempt });
  // A token in capitals is refused here because it isn't the record's id as written. Both bad
  // records give null and don't throw.
  expect([parse({ appleAccountToken: id.toUpperCase() }), parse({ targetScreen: 'nowhere' })]).toEqual([
    null,
    null,
  ]);
});
