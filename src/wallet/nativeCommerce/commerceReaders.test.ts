/*
 * Holds the readers of quotes and capabilities to tables of good and bad replies. A quote must fit
 * its product type in route, community, amount and extra fields, and comes out in a fixed field
 * order. A capability must also agree with the product it was asked for.
 */
import { expect, test } from 'vitest';

import { testReader } from '../../core/testing/replies';
import { nativeCommerceCapabilityMessage, readNativeCommerceCapability } from './nativeCommerceCapability';
import { nativeCommerceProduct, nativeCommerceQuote } from './nativeCommerceQuote';

/**
 * This id has 0 where a standard UUID has its version and variant, and the next one is in upper
 * case. Both have to be taken and given back unchanged.
 */
const productId = '3f0c8a52-1d7e-0b6a-0f11-9a4be2d1c001';
const communityId = '3F0C8A52-1D7E-4B6A-8F11-9A4BE2D1C002';
/**
 * A route is a pair. Taking the scene of one and the mode of the other is refused.
 */
const platform = { collectionScene: 'platform_direct', providerMode: 'wechat_direct' };
const merchant = { collectionScene: 'community_merchant', providerMode: 'wechat_partner' };

const UNCONFIRMED = '微信订单暂时无法确认，请保留原记录，不要重复付款';
const CHANGED = '订单金额或收款信息已变化，请重新查看';

// With a community, a course needs the merchant route and a plan the platform route. `toString`
// exists on every plain object, so a careless lookup by type would find it. 2 ** 53 is the first
// whole number past the safe integers. An offer id is required for a post and refused for a
// course, and the acceptance flag must be a boolean, not 1.
test.each<[object, string | null]>([
  [{ productType: 'course', ...platform }, null],
  [{ productType: 'course', communityId, ...platform }, CHANGED],
  [{ productType: 'course', communityId, ...merchant }, null],
  [{ productType: 'community_plan', communityId, ...platform }, null],
  [{ productType: 'community_plan', communityId, ...merchant }, CHANGED],
  [{ productType: 'community_plan', ...platform }, UNCONFIRMED],
  [{ productType: 'toString', ...platform }, UNCONFIRMED],
  [{ productType: 'course', communityId: null, ...platform }, UNCONFIRMED],
  [{ productType: 'course', ...platform, expectedAmountMinor: 0 }, CHANGED],
  [{ productType: 'course', ...platform, expectedAmountMinor: 1.5 }, CHANGED],
  [{ productType: 'course', ...platform, expectedAmountMinor: 2 ** 53 }, CHANGED],
  [{ productType: 'course', ...platform, expectedOfferId: productId }, CHANGED],
  [{ productType: 'course', ...platform, note: '' }, CHANGED],
  [{ productType: 'paid_post', ...platform }, '内容报价已变化，请重新查看'],
  [{ productType: 'paid_post', ...platform, expectedOfferId: productId }, null],
  [{ productType: 'creation_code', ...platform, creationCodeNonRefundableAccepted: 1 }, CHANGED],
  [{ productType: 'community_membership', ...platform, communityAgreementAccepted: true }, null],
])('the quote %j', (fields, refusal) => {
  // `fields` comes last, so a row's own amount replaces the 100.
  const read = () => nativeCommerceQuote({ productId, expectedAmountMinor: 100, ...fields });
  if (refusal) expect(read).toThrow(refusal);
  else expect(read()).toEqual({ productId, expectedAmountMinor: 100, ...fields });
});

test('a quote has its fields in the order that is stored, whatever order they came in', () => {
  const fields = { ...merchant, expectedAmountMinor: 5, communityId, productId, productType: 'course' };
  // Compared as text because `toEqual` ignores the order of keys. An offer id of undefined counts
  // as absent, though a real one would be refused for a course.
  expect(JSON.stringify(nativeCommerceQuote({ ...fields, expectedOfferId: undefined }))).toBe(
    JSON.stringify({ productType: 'course', productId, communityId, expectedAmountMinor: 5, ...merchant }),
  );
  expect(nativeCommerceProduct(fields)).toEqual({ productType: 'course', productId, communityId });
});

const course = { productType: 'course', productId };
const plan = { productType: 'community_plan', productId, communityId };
const asked = { platform: 'wechat', clientPlatform: 'android', virtualProduct: false };
const allowed = {
  ...asked,
  allowed: true,
  status: 'enabled',
  reasonCode: 'APP_READY',
  channel: 'wechat',
  paymentProduct: 'app',
};
const refused = {
  ...asked,
  allowed: false,
  channel: null,
  paymentProduct: null,
  collectionScene: null,
  providerMode: null,
  status: 'disabled',
  reasonCode: 'STORE_PAYMENT_REQUIRED',
};

// A refusal may not name a channel. A refused plan may leave its community out but not name
// another, while a course accepts any community because it was asked for without one.
test.each<[string, object, object, boolean]>([
  ['a course', course, { ...allowed, ...platform, communityId: 'any' }, true],
  ['a refused course', course, refused, true],
  ['a refusal that names a channel', course, { ...refused, channel: 'wechat' }, false],
  ['a mixed route', course, { ...allowed, ...platform, providerMode: 'wechat_partner' }, false],
  ['a plan', plan, { ...allowed, ...platform, communityId }, true],
  ['a plan that names no community', plan, { ...allowed, ...platform }, false],
  ['a refused plan that names none', plan, refused, true],
  ['a plan of another community', plan, { ...refused, communityId: productId }, false],
  ['a plan sold by a merchant', plan, { ...allowed, ...merchant, communityId }, false],
  ['a post without diamonds', { productType: 'paid_post', productId }, refused, false],
])('the capability for %s', (_, product, fields, readable) => {
  // Blanks the product's own community, so a reply has one only where its row names it.
  const read = () => readNativeCommerceCapability({ ...product, communityId: undefined, ...fields }, product);
  // The whole product must match, so a refused plan that named no community still comes back with
  // the one asked about.
  if (readable) expect(read()).toMatchObject(product);
  else expect(read).toThrow(UNCONFIRMED);
});

testReader(
  'readNativeCommerceCapability',
  (reply) => readNativeCommerceCapability(reply, course),
  { ...course, ...allowed, ...platform },
  { ...course, ...refused },
);

test('says why a product has no WeChat payment', () => {
  const capability = readNativeCommerceCapability({ ...course, ...refused }, course);
  expect(nativeCommerceCapabilityMessage(capability)).toBe(
    '此发行渠道不支持此微信付款方式，请使用页面提供的其他方式。',
  );
  expect(nativeCommerceCapabilityMessage(null)).toBe('应用内微信付款尚未开放，可先查看已有订单。');
});
