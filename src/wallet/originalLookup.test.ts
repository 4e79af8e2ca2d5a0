/*
 * Exercises the shared lookup through its two users, the recovery of diamond purchases and that of
 * original orders. Each test builds a context with scripted replies and may record the paths
 * requested. The first half covers the question itself: its query, its refusals and the rule of
 * one at a time. The second half shows which pairs of order and payment replies are accepted for
 * one binding.
 */
import { expect, test } from 'vitest';

import { testReader } from '../core/testing/replies';
import {
  createAndroidOriginalOrderRecovery,
  type OriginalOrderBinding,
} from './orders/originalOrderRecovery';
import type { OriginalLookupContext } from './originalLookup';
import { createAndroidDiamondPurchaseRecovery } from './recharge/recovery/diamondPurchaseRecovery';

const id = '0c5ce0a5-5a5f-4c12-9d39-3f1f5a0f8d21';
const other = '0c5ce0a5-5a5f-4c12-9d39-3f1f5a0f8d22';
const createdAt = '2026-01-01T00:00:00Z';

/**
 * `shift` empties the list passed in, so replies come back in the order listed, and a request past
 * the end gets undefined. Passing `sent` lets a test see which paths went out, or that none did.
 */
function contextWith(replies: unknown[], sent: string[] = []): OriginalLookupContext {
  return {
    accountId: id,
    token: 'zts_token',
    distribution: 'domestic',
    isCurrent: () => true,
    isContractAvailable: () => true,
    request: async (path) => {
      sent.push(path);
      return replies.shift();
    },
  };
}

const question = {
  idempotencyKey: 'purchase key',
  selection: { packId: id, priceMinor: 1000, diamondAmount: 1000, amountMinor: 1000 },
};
/**
 * Agrees with `question` in pack, price and diamonds; its own id differs from the pack's so that
 * the two can't be mixed up unnoticed.
 */
const purchase = {
  id: other,
  packId: id,
  clientPlatform: 'android',
  channel: 'wechat',
  amountMinor: 1000,
  diamondAmount: 1000,
  status: 'pending',
  createdAt,
};
const foundPurchase = { status: 'found', canCreateNewPurchase: false, purchase };
const noPurchase = { status: 'not_found', canCreateNewPurchase: false, purchase: null };
const UNCLEAR = '这笔充值暂时无法核对，请保留记录，不要重复充值。';

// The second call succeeds because the first has ended and released the lock.
test('finds the purchase by the key of its request', async () => {
  const sent: string[] = [];
  const { lookup } = createAndroidDiamondPurchaseRecovery(contextWith([foundPurchase, noPurchase], sent));
  expect(await lookup(question)).toEqual(foundPurchase);
  expect(await lookup(question)).toEqual(noPurchase);
  // The space in the key is sent as %20.
  expect(sent[0]).toBe(
    `/me/diamonds/purchases/recovery?idempotencyKey=purchase%20key&packId=${id}&clientPlatform=android` +
      '&androidDistribution=domestic&preferredChannel=wechat&amountMinor=1000',
  );
});

// Each case spoils one field of a good reply. `not_found` is refused because the purchase is still
// in it, and a price of 2000 because the question says 1000.
test.each<[string, object]>([
  ['lets the client buy again', { canCreateNewPurchase: true }],
  ['finds nothing and shows a purchase', { status: 'not_found' }],
  ['shows another pack', { purchase: { ...purchase, packId: other } }],
  ['shows another price', { purchase: { ...purchase, amountMinor: 2000 } }],
  ['shows no time', { purchase: { ...purchase, createdAt: 'lately' } }],
])('a reply that %s proves nothing', async (_, change) => {
  const { lookup } = createAndroidDiamondPurchaseRecovery(contextWith([{ ...foundPurchase, ...change }]));
  await expect(lookup(question)).rejects.toThrow(UNCLEAR);
});

// A null refusal stands for an ordinary answer with status `unavailable`; the other cases reject.
// The key `k-zts_token` contains the context's token, which would otherwise travel in the query.
// An extra field such as `note` fails the check of the question.
test.each<[string, Partial<OriginalLookupContext>, object, string | null]>([
  ['while the server may not be asked', { isContractAvailable: () => false }, {}, null],
  ['by a stranger', { token: '' }, {}, UNCLEAR],
  ['from a screen that has gone', { isCurrent: () => false }, {}, UNCLEAR],
  ['with a key that gives the session away', {}, { idempotencyKey: 'k-zts_token' }, UNCLEAR],
  ['with more than it knows', {}, { note: '' }, UNCLEAR],
])('a question %s is never sent', async (_, change, more, refusal) => {
  const sent: string[] = [];
  const { lookup } = createAndroidDiamondPurchaseRecovery({ ...contextWith([], sent), ...change });
  const answer = lookup({ ...question, ...more });
  if (refusal) await expect(answer).rejects.toThrow(refusal);
  else expect(await answer).toEqual({ ...noPurchase, status: 'unavailable' });
  // Holds for both outcomes: the refusal comes before the request, not after a reply.
  expect(sent).toEqual([]);
});

test('one question at a time, and its answer counts only while the server may be asked', async () => {
  let available = true;
  const context = contextWith([foundPurchase, foundPurchase]);
  const { lookup } = createAndroidDiamondPurchaseRecovery({
    ...context,
    isContractAvailable: () => available,
  });
  // Not awaited, so it still holds the lock when the next line asks again. The second question is
  // rejected at once instead of waiting its turn, and the first is not disturbed.
  const first = lookup(question);
  await expect(lookup(question)).rejects.toThrow(UNCLEAR);
  expect(await first).toEqual(foundPurchase);

  const second = lookup(question);
  // By now the lookup has passed its first availability check, which runs before anything is
  // awaited. The check repeated after the reply then refuses an otherwise good answer.
  available = false;
  await expect(second).rejects.toThrow(UNCLEAR);
});

/**
 * Names no community and no payment order, so the null community and the payment id used below are
 * accepted without comparison.
 */
const binding: OriginalOrderBinding = {
  idempotencyKey: 'business-key',
  subjectType: 'diamond',
  subjectId: id,
  clientPlatform: 'android',
  expectedPaidMinor: 1000,
  expectedPayeeType: 'official',
  knownBusinessOrderId: id,
};
/**
 * Fits `binding` in subject, price, payee type and channel; the failing cases below each change
 * one of these or the community.
 */
const order = {
  id,
  orderNo: 'ZT1',
  subjectTitle: '钻石充值',
  subjectType: 'diamond',
  subjectId: id,
  communityId: null,
  status: 'pending_payment',
  createdAt,
  money: { paidMinor: 1000 },
  paymentChannel: 'wechat',
  payee: { type: 'official', displayName: '平台' },
};
const commercePayment = { id, channel: 'wechat', status: 'pending' };
const foundOrder = { status: 'found', canCreateNewOrder: false, order, commercePayment };
const noOrder = { status: 'not_found', canCreateNewOrder: false, order: null, commercePayment: null };
const paymentOrder = {
  id: other,
  businessOrderId: id,
  channel: 'wechat',
  terminal: 'android',
  status: 'paying',
};
const foundPayment = { status: 'found', canCreateNewOrder: false, paymentOrder };
const noPayment = { status: 'not_found', canCreateNewOrder: false, paymentOrder: null };

// Replies are listed in the order of the questions: first the recovery of the order, then its
// payment order. Null stands for a rejection. An undefined community is refused although null
// passes, and a payment order that names another business order spoils the whole result, even
// though the order itself was good.
test.each<[string, unknown[], string | null]>([
  ['an order and its payment', [foundOrder, foundPayment], 'found'],
  ['an order without a payment', [foundOrder, noPayment], 'business_only'],
  ['nothing', [noOrder], 'not_found'],
  ['nothing, with an order', [{ ...noOrder, order }], null],
  ['leave to order again', [{ ...noOrder, canCreateNewOrder: true }], null],
  ['an order for another subject', [{ ...foundOrder, order: { ...order, subjectId: other } }], null],
  ['a dearer order', [{ ...foundOrder, order: { ...order, money: { paidMinor: 2000 } } }], null],
  [
    'an order that pays a merchant',
    [{ ...foundOrder, order: { ...order, payee: { type: 'merchant' } } }],
    null,
  ],
  [
    'an order that hides its community',
    [{ ...foundOrder, order: { ...order, communityId: undefined } }],
    null,
  ],
  [
    'the payment of another order',
    [foundOrder, { ...foundPayment, paymentOrder: { ...paymentOrder, businessOrderId: other } }],
    null,
  ],
])('a lookup that finds %s', async (_, replies, status) => {
  // Each case gets a context and lookup of its own, so neither replies nor lock carry over.
  const answer = createAndroidOriginalOrderRecovery(contextWith(replies)).lookup(binding);
  if (status) expect(await answer).toMatchObject({ status, canCreateNewOrder: false });
  else await expect(answer).rejects.toThrow('原订单暂时无法核对，请保留记录，不要重复付款');
});

// Builds a new context for each reply, since replies are used up. The payment reply is fixed and
// good, so the result depends on the order's reply alone.
testReader(
  'the original order',
  async (reply) => createAndroidOriginalOrderRecovery(contextWith([reply, foundPayment])).lookup(binding),
  { ...foundOrder, order: { ...order, medium: 'rmb', diamondAmount: 5, buyerUserId: id } },
  foundOrder,
  noOrder,
);
