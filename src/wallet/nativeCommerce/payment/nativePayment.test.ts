import { expect, test } from 'vitest';

import { PLATFORM_MERCHANT_ID, WECHAT_APP_ID } from '../../../core/settings';
import { testReader } from '../../../core/testing/replies';
import { nativeCommerceQuote } from '../nativeCommerceQuote';
import {
  nativePaymentSdkRequest,
  readNativePaymentAttempt,
  readNativePaymentOrder,
} from './nativePaymentOrder';
import { readNativePaymentPayee, readNativePaymentState, sameNativePaymentPayee } from './nativePaymentState';

const idOf = (number: number) => `0b8f2c1e-7a53-4d0e-9c65-${String(number).padStart(12, '0')}`;
const [courseId, communityId, orderId, paymentId, attemptId] = [1, 2, 3, 4, 5].map(idOf) as [
  string,
  string,
  string,
  string,
  string,
];

const UNCONFIRMED = '微信订单暂时无法确认，请保留原记录，不要重复付款';
const CHANGED = '原支付单的金额或收款方不一致，请保留记录并联系客服';

const collection = {
  sellerMerchantId: '1900000117',
  serviceProviderMerchantId: PLATFORM_MERCHANT_ID,
  capabilityVersion: 'v1',
};
const byMerchant = { collectionScene: 'community_merchant', providerMode: 'wechat_partner' };
const byPlatform = { collectionScene: 'platform_direct', providerMode: 'wechat_direct' };
const directly = { ...collection, sellerMerchantId: PLATFORM_MERCHANT_ID, serviceProviderMerchantId: null };
const product = { productType: 'course', productId: courseId, expectedAmountMinor: 1990 };
const payment = {
  id: paymentId,
  businessOrderId: orderId,
  ...byMerchant,
  provider: 'wechat',
  channel: 'wechat',
  terminal: 'android',
  paymentProduct: 'app',
  currency: 'CNY',
  payableMinor: 1990,
  status: 'paying',
  capabilityVersion: 'v1',
  collectionBinding: collection,
};
const merchantQuote = nativeCommerceQuote({ ...product, communityId, ...byMerchant });
const directQuote = nativeCommerceQuote({ ...product, ...byPlatform });

testReader('a payment order', (reply) => readNativePaymentOrder(reply, orderId, merchantQuote), payment);

test.each([
  ['of a merchant', {}, null],
  [
    'without a service provider',
    { collectionBinding: { ...collection, serviceProviderMerchantId: null } },
    CHANGED,
  ],
  ['of another price', { payableMinor: 1991 }, CHANGED],
  ['of another capability', { capabilityVersion: 'v2' }, CHANGED],
  ['with a broken collection', { collectionBinding: [] }, '收款信息暂时无法确认，请查看原订单'],
  ['of the platform', { ...byPlatform, collectionBinding: directly }, null],
  [
    'of another seller in the name of the platform',
    { ...byPlatform, collectionBinding: { ...directly, sellerMerchantId: '1900000117' } },
    CHANGED,
  ],
  ['of the platform through a provider', { ...byPlatform, collectionBinding: collection }, CHANGED],
])('a payment order %s', (_, fields, refusal) => {
  const quote = 'providerMode' in fields ? directQuote : merchantQuote;
  const read = () => readNativePaymentOrder({ ...payment, ...fields }, orderId, quote);
  if (refusal) expect(read).toThrow(refusal);
  else expect(read()).toMatchObject({ id: paymentId, status: 'paying', payableMinor: 1990 });
});

test('a payment order stays with the merchants it was first read with', () => {
  const known = { ...collection, sellerMerchantId: '1900000118' };
  expect(() => readNativePaymentOrder(payment, orderId, merchantQuote, paymentId, known)).toThrow(CHANGED);
  expect(() => readNativePaymentOrder(payment, orderId, merchantQuote, attemptId)).toThrow(CHANGED);
});

const payee = { type: 'merchant', displayName: '城南读书会' };

test.each([
  [{ displayName: '城南读书会 ' }],
  [{ displayName: '会'.repeat(121) }],
  [{ displayName: '会书读\u202e南城' }],
  [{ type: 'unconfirmed' }],
  [{ note: '' }],
])('no payee: %j', (fields) => {
  expect(() => readNativePaymentPayee({ ...payee, ...fields })).toThrow(UNCONFIRMED);
});

const review = {
  reviewId: 'review-1',
  paymentOrderId: paymentId,
  attemptId,
  amountMinor: 1990,
  collection: { ...collection },
  payee,
};
const checkout = {
  paymentKey: 'payment-1',
  attemptKey: 'attempt-1',
  queryKey: 'query-01',
  closeKey: 'close-01',
  paymentCreateStarted: true,
  attemptCreateStarted: true,
  attemptId,
  collection,
  review,
  reviewConsumed: false,
};
const fresh = { ...checkout, queryKey: null, attemptId: null, collection: null, review: null };
const { payee: _, ...oldReview } = review;

testReader('a stored checkout', readNativePaymentState, checkout, fresh, { ...checkout, review: oldReview });

test.each([
  [
    'a review of another capability',
    { review: { ...review, collection: { ...collection, capabilityVersion: 'v2' } } },
  ],
  ['a review of another attempt', { attemptId: paymentId }],
  ['an attempt that was never begun', { attemptCreateStarted: false }],
  ['a consumed review that is missing', { review: null, reviewConsumed: true }],
  ['a field too many', { note: '' }],
])('a stored checkout is damaged by %s', (_name, fields) => {
  expect(() => readNativePaymentState({ ...checkout, ...fields })).toThrow(UNCONFIRMED);
});

test('a checkout comes back with its fields in the order of the comparison', () => {
  const shuffled = Object.fromEntries(Object.entries(checkout).reverse());
  expect(JSON.stringify(readNativePaymentState(shuffled))).toBe(JSON.stringify(checkout));
  expect(sameNativePaymentPayee({ displayName: payee.displayName, type: payee.type }, payee)).toBe(true);
});

test('WeChat is asked only for a payment of its own merchant that can still be made', () => {
  const now = Date.parse('2026-03-07T06:00:00Z');
  const expiresAt = '2026-03-07T06:15:00Z';
  const binding = { appId: WECHAT_APP_ID, merchantId: PLATFORM_MERCHANT_ID };
  const inspection = { ready: true, installed: true, paymentSupported: true, binding };
  const payload = {
    appId: WECHAT_APP_ID,
    partnerId: PLATFORM_MERCHANT_ID,
    prepayId: 'wx01',
    package: 'Sign=WXPay',
    nonceStr: 'n1',
    timeStamp: String(now / 1000),
    sign: 'A'.repeat(64),
  };
  const order = readNativePaymentOrder(payment, orderId, merchantQuote);
  const app = { terminal: 'android', paymentProduct: 'app', clientAction: { type: 'sdk', payload } };
  const attempt = readNativePaymentAttempt(
    { id: attemptId, paymentOrderId: paymentId, status: 'pending_user', expiresAt, ...app },
    paymentId,
  );
  expect(nativePaymentSdkRequest(order, attempt, inspection, now)).toMatchObject({ prepayId: 'wx01' });

  const ended = '原支付尝试暂不可用，请查询原订单';
  expect(() => nativePaymentSdkRequest(order, attempt, inspection, Date.parse(expiresAt))).toThrow(ended);
  const settled = { ...order, status: 'settled' } as const;
  expect(() => nativePaymentSdkRequest(settled, attempt, inspection, now)).toThrow(ended);
  const other = { ...inspection, binding: { ...binding, merchantId: '1900000117' } };
  expect(() => nativePaymentSdkRequest(order, attempt, other, now)).toThrow(
    '原支付单、微信或应用绑定暂不支持付款，请查询原订单',
  );
});
