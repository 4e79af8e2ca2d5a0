import { expect, test } from 'vitest';

import { assertAndroidInternalRequest } from './internalTransactionBlocker';
import { assertDomesticTransactionRequest, type TransactionRequest } from './releaseTransactionGuard';

const ID = '0B8F2C1E-7A53-4D0E-9C65-2F1D3A4B5C6D';
const V4 = '3f0c6a52-91de-4b7a-8c41-5d2e6f7a8b9c';
const KEY = 'order:2026-1';

/** Sends a request past the guard; answers the refusal, or how often the stored token was read. */
async function guard(request: Partial<TransactionRequest>, tokens: (string | null)[] = ['t', 't']) {
  let reads = 0;
  const loadToken = async () => tokens[reads++] ?? null;
  try {
    await assertDomesticTransactionRequest({
      path: '/',
      method: 'POST',
      token: 't',
      enabled: true,
      loadToken,
      ...request,
    });
    return reads;
  } catch (error) {
    return (error as Error).message;
  }
}

const UNSUPPORTED = '当前版本暂不支持这项交易，请选择其他可用功能';
const PERSONAL = '个人提现申请请求不完整或不在本端允许范围，未发送';
const CORPORATE = '企业提现请求不完整或不在本端允许范围，未发送';

const appOrder = {
  subjectType: 'course',
  subjectId: ID,
  communityId: ID,
  clientPlatform: 'android',
  preferredChannel: 'wechat',
  idempotencyKey: KEY,
  expectedAmountMinor: 1,
};
const pack = {
  packId: ID,
  clientPlatform: 'android',
  androidDistribution: 'domestic',
  preferredChannel: 'wechat',
  rechargePolicyAccepted: true,
  idempotencyKey: 'k',
};
const invoice = {
  number: '12345678',
  code: '',
  sellerTaxIdentity: '91350100M000100Y43',
  buyerTaxIdentity: '91350100M000100Y43',
  amountMinor: 10_000,
};

type Body = Record<string, unknown>;
interface Write {
  path: string;
  body?: Body;
  key?: string;
  refusal?: string;
  /** Each of these makes the write unfit. */
  spoilt: { path?: string; body?: Body; key?: string }[];
}

test.each<Write>([
  {
    path: '/commerce/app-orders',
    body: appOrder,
    spoilt: [
      { body: { clientPlatform: 'google_play' } },
      { body: { subjectType: 'community' } },
      { body: { subjectId: 'course-1' } },
      { body: { communityId: undefined } },
      { body: { expectedAmountMinor: '100' } },
      { body: { acceptedOffer: true } },
      { body: { idempotencyKey: 'short' } },
      { key: 'another-key' },
      { path: '/commerce/app-orders?x=1' },
    ],
  },
  {
    path: '/me/diamonds/purchases',
    body: { ...pack, amountMinor: 100_000 },
    key: 'not-compared',
    spoilt: [
      { body: { amountMinor: 150 } },
      { body: { amountMinor: null } },
      { body: { rechargePolicyAccepted: 'true' } },
    ],
  },
  { path: '/me/diamonds/purchases', body: pack, spoilt: [{ body: { packId: undefined } }] },
  { path: '/payment-orders', body: { businessOrderId: ID }, key: 'k', spoilt: [{ key: undefined }] },
  {
    path: `/payment-orders/${ID}/close`,
    key: 'k',
    spoilt: [{ body: {} }, { key: undefined }, { path: `/payment-orders/${ID}/refund` }],
  },
  {
    path: `/posts/${ID}/diamond-purchase`,
    body: { offerId: ID, idempotencyKey: 'k' },
    spoilt: [{ path: `/courses/${ID}/diamond-purchase` }, { path: `/posts/${ID}/%64iamond-purchase/refund` }],
  },
  {
    path: '/me/personal-withdrawals',
    body: { amountMinor: 20_000, idempotencyKey: KEY },
    refusal: PERSONAL,
    spoilt: [
      { body: { amountMinor: 20_001 } },
      { body: { note: 'x' } },
      { key: 'another-key' },
      { path: '/me/x/../personal-withdrawals' },
      { path: '/me/%2570ersonal-withdrawals' },
    ],
  },
  {
    path: '/me/corporate-withdrawals',
    body: { amountMinor: 10_000, idempotencyKey: KEY },
    refusal: CORPORATE,
    spoilt: [{ body: { amountMinor: 9_999 } }, { path: `/me/corporate-withdrawals/${ID}/cancel` }],
  },
  {
    path: `/me/corporate-withdrawals/${ID}/invoice`,
    body: { documentId: V4, invoice },
    refusal: CORPORATE,
    spoilt: [{ body: { invoice: { ...invoice, code: '12345678901' } } }, { key: KEY }],
  },
  {
    path: `/me/corporate-withdrawals/${ID}/invoice/upload`,
    body: { byteSize: 20_971_520, uploadAttemptId: V4 },
    refusal: CORPORATE,
    spoilt: [{ body: { byteSize: 20_971_521 } }],
  },
  {
    path: `/me/corporate-withdrawals/${ID}/invoice/upload/${V4}/reauthorize`,
    body: {},
    refusal: CORPORATE,
    spoilt: [{ body: { force: true } }, { body: undefined, path: '/me/corporate-withdrawals/' }],
  },
])('sends $path in its exact shape only', async ({ path, body, key, refusal = UNSUPPORTED, spoilt }) => {
  const text = (value?: Body) => value && JSON.stringify(value);
  expect(await guard({ path, body: text(body), idempotencyKey: key })).toBe(2);
  for (const change of spoilt) {
    const spoiltBody = 'body' in change ? { ...body, ...change.body } : body;
    const request = { path, idempotencyKey: key, ...change, body: text(spoiltBody) };
    if ('key' in change) request.idempotencyKey = change.key;
    expect(await guard(request), JSON.stringify(change)).toBe(refusal);
  }
});

test.each([
  ['GET', '/orders', undefined, 0],
  ['HEAD', '/me/corporate-withdrawals?page=1', undefined, 0],
  ['GET', '/me/personal-withdrawals/capabilities', undefined, 0],
  ['GET', '/me/personal-withdrawals?page=1', undefined, PERSONAL],
  ['POST', `/activities/${ID}/register`, '{}', 0],
  ['POST', '/refunds', '{}', UNSUPPORTED],
  ['POST', '/orders', 'not JSON', UNSUPPORTED],
  ['PUT', '/me/personal-withdrawals', '{}', PERSONAL],
  ['POST', '/me/personal-withdrawals/query-original', JSON.stringify({ idempotencyKey: KEY }), 2],
])('%s %s', async (method, path, body, outcome) => {
  expect(await guard({ method, path, body })).toBe(outcome);
});

test('money moves only while the stored session is the one that asks', async () => {
  const order = { path: '/commerce/app-orders', body: JSON.stringify(appOrder) };
  expect(await guard(order, ['t', 'other'])).toBe('登录状态已变化，交易未发送');
  expect(await guard({ ...order, token: '' }, ['', ''])).toBe('登录状态已变化，交易未发送');
  expect(await guard({ ...order, enabled: false })).toBe('当前安卓内部测试包未开放交易操作');

  const upload = {
    path: `/me/corporate-withdrawals/${V4}/invoice/upload/query-original`,
    body: JSON.stringify({ uploadAttemptId: V4 }),
    enabled: false,
  };
  expect(await guard(upload)).toBe(2);
  expect(await guard(upload, [null])).toBe('登录状态已变化，企业原申请查询未发送');
  expect(await guard({ ...upload, idempotencyKey: KEY })).toBe('企业原申请查询标识不一致，未发送');
});

test.each([
  ['GET', '/orders/mine/page'],
  ['POST', `/activities/${ID}/register`],
  ['GET', '/me/personal-withdrawals'],
  ['GET', '/posts/a%20b'],
  ['GET', '/me/corporate-withdrawals'],
  ['POST', '/me/corporate-withdrawals/query-original', JSON.stringify({ idempotencyKey: KEY })],
  ['POST', '/orders', '{}', '交易'],
  ['POST', '/Commerce/App-Orders', '{}', '交易'],
  ['POST', `/courses/${ID}/refund?x`, '{}', '交易'],
  ['POST', '/me/corporate-withdrawals', '{}', '企业提现'],
  ['GET', '/ME/Personal-Withdrawals', undefined, '个人提现'],
  ['GET', '/me/./personal-withdrawals', undefined, '个人提现'],
  ['GET', '/me%2Fpersonal-withdrawals', undefined, '个人提现'],
  ['GET', '/admin/users/1/personal-withdrawals', undefined, '个人提现'],
  ['GET', '/me/personal-withdrawals-archive', undefined, '个人提现'],
  ['GET', '/posts/100%', undefined, '个人提现'],
])('an internal build: %s %s', (method, path, body?: string, refused?: string) => {
  const request = () => assertAndroidInternalRequest(path, method, body);
  if (refused) expect(request).toThrow(`当前安卓内部测试包未开放${refused}操作`);
  else expect(request).not.toThrow();
});
