/*
 * Checks under which keys order journals lie and which stored texts are accepted when read back.
 * Most cases go through `peek`, which puts one text under the product's primary key in a map and
 * reads it from there. A complete journal of a course is the starting point, and the refused cases
 * each damage it in one place.
 */
import { expect, test } from 'vitest';

import type { NativeCommerceProduct } from './nativeCommerceQuote';
import {
  legacyNativeCommerceStorageKey,
  nativeCommerceStorageKey,
  type NativeOrderJournal,
  peekNativeCommerceJournal,
  readNativeOrderJournal,
} from './nativeOrderJournal';

const accountId = '0b8f2c1e-7a53-0d0e-0c65-000000000001';
/**
 * The upper-case letters go into the storage key unchanged, as the first test expects.
 */
const productId = '0B8F2C1E-7A53-4D0E-9C65-000000000002';
const communityId = '0b8f2c1e-7a53-4d0e-9c65-000000000003';
const course: NativeCommerceProduct = { productType: 'course', productId, communityId };
/**
 * Shares its id and community with the course, so the plan's old key is the course's own key.
 */
const plan: NativeCommerceProduct = { ...course, productType: 'community_plan' };
const token = 'zts_token';

const journal: NativeOrderJournal = {
  version: 1,
  accountId,
  quote: {
    ...course,
    expectedAmountMinor: 1990,
    collectionScene: 'community_merchant',
    providerMode: 'wechat_partner',
  },
  idempotencyKey: 'order key',
  orderId: communityId,
  commercePaymentId: communityId,
  paymentOrderId: null,
  checkout: {
    paymentKey: 'payment-1',
    attemptKey: 'attempt-1',
    queryKey: null,
    closeKey: 'close-01',
    paymentCreateStarted: true,
    attemptCreateStarted: false,
    attemptId: null,
    collection: null,
    review: null,
    reviewConsumed: false,
  },
};

/**
 * A null text plays an empty storage, and `isCurrent` false plays an account that has changed.
 */
function peek(text: string | null, { product = course, isCurrent = true } = {}) {
  const stored = new Map([[nativeCommerceStorageKey(accountId, product), text]]);
  const storage = { read: async (key: string) => stored.get(key) ?? null };
  return peekNativeCommerceJournal({ accountId, token, storage, isCurrent: () => isCurrent }, product);
}

test('an order lies under its account and product, a plan also under its community', async () => {
  expect(nativeCommerceStorageKey(accountId, course)).toBe(`ztv_native_order_v1_${accountId}_${productId}`);
  expect(nativeCommerceStorageKey(accountId, plan)).toBe(
    `ztv_native_order_v2_${accountId}_community_plan_${communityId}_${productId}`,
  );
  expect(legacyNativeCommerceStorageKey(accountId, plan)).toBe(nativeCommerceStorageKey(accountId, course));
  expect(await peek(JSON.stringify(journal))).toEqual(journal);
  expect(await peek(null)).toBeNull();
});

const UNREADABLE = '本机原订单记录暂时无法读取，请保留记录，不要重复下单';

// Each row replaces whole top-level fields, so the checkout and quote rows repeat their other
// values. In the row without an order, `commercePaymentId` stays set while `orderId` becomes null.
test.each<[string, object]>([
  ['with a field more', { note: null }],
  ['of a later version', { version: 2 }],
  ['of another account', { accountId: communityId }],
  ['with an empty checkout', { checkout: null }],
  ['with a payment of no order', { orderId: null }],
  ['with the session in a key', { idempotencyKey: `key-${token}` }],
  ['with the session in a key of its checkout', { checkout: { ...journal.checkout, closeKey: token } }],
  ['for another product', { quote: { ...journal.quote, productId: accountId } }],
])('a record %s is refused', async (_, damage) => {
  await expect(peek(JSON.stringify({ ...journal, ...damage }))).rejects.toThrow(UNREADABLE);
});

test('under the old key of a plan another product of that id may lie', async () => {
  const text = JSON.stringify(journal);
  // Read without `strict`, the course's journal comes back although a plan was asked for. The same
  // text under the plan's primary key is refused on the next line.
  expect(readNativeOrderJournal(text, accountId, token, plan, false)).toEqual(journal);
  await expect(peek(text, { product: plan })).rejects.toThrow(UNREADABLE);
  // This text fits the course it is read for, so the changed account alone causes the rejection.
  await expect(peek(text, { isCurrent: false })).rejects.toThrow('账号或页面已变化，原订单记录仍会保留');
});
