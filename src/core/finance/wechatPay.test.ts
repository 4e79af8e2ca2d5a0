import { afterEach, expect, test } from 'vitest';

import { emitNativeEvent, installNativeModule } from '../../platform/nativeModules.web';
import { testReader } from '../testing/replies';
import { validQuote } from './funding';
import {
  adaptWechatSdkAction,
  fundingCapability,
  optionalWechatNativePort,
  readBoundWechatSdkAction,
  wechatNativePort,
} from './wechatPay';

const NOW = 1_700_000_000_000;
const binding = { appId: 'wx0123456789abcdef', merchantId: '1900000109' };
const payload = {
  appId: binding.appId,
  partnerId: binding.merchantId,
  prepayId: 'wx-prepay_1',
  package: 'Sign=WXPay',
  nonceStr: 'nonce',
  timeStamp: '1700000000',
  sign: 'A'.repeat(40),
};
const action = (changes: object = {}) => ({ type: 'sdk', payload: { ...payload, ...changes } });

const MISMATCH = '微信 App 支付参数与已核验绑定不匹配';
const UNREADABLE = '这笔订单的支付信息暂时无法确认，请返回原订单查看';
const UNOPENABLE = '暂时无法打开微信支付，请返回原订单查看，先不要重复付款';

testReader('a WeChat payment', (reply) => readBoundWechatSdkAction(reply, binding, NOW), action());

test('turns the server action into the request that WeChat takes', () => {
  const { package: packageValue, ...fields } = payload;
  expect(readBoundWechatSdkAction(action(), binding, NOW)).toEqual({ ...fields, packageValue });
});

test.each<[unknown, string | null]>([
  [action({ timeStamp: '1700000300', sign: 'A'.repeat(1024) }), null],
  [action({ timeStamp: '1700000301' }), MISMATCH],
  [action({ timeStamp: '1699999699' }), MISMATCH],
  [action({ appId: 'wx0123456789ABCDEF' }), MISMATCH],
  [action({ partnerId: '1900000108' }), MISMATCH],
  [action({ sign: 'A'.repeat(39) }), MISMATCH],
  [action({ nonceStr: 'n'.repeat(65) }), MISMATCH],
  [action({ extra: '' }), UNREADABLE],
  [action({ timeStamp: 1700000000 }), UNREADABLE],
  [action({ package: 'Sign=Other' }), UNREADABLE],
  [{ type: 'h5', payload }, UNOPENABLE],
  [null, UNOPENABLE],
])('the action %j gives %j', (given, refusal) => {
  const read = () => readBoundWechatSdkAction(given, binding, NOW);
  if (refusal) expect(read).toThrow(refusal);
  else expect(read).not.toThrow();
});

const quote = {
  id: 'q1',
  accountId: 'a',
  distribution: 'android_domestic',
  available: true,
  priceMinor: 100,
  diamonds: 100,
  expiresAt: NOW + 1,
};
const order = {
  accountId: 'a',
  quoteId: 'q1',
  distribution: 'android_domestic',
  presentation: 'wechat_app',
  status: 'pending',
  ledgerStatus: 'pending',
};

test.each<[string, object, object, boolean]>([
  ['as quoted', {}, {}, true],
  ['already credited', { ledgerStatus: 'credited' }, {}, false],
  ['of another quote', { quoteId: 'q2' }, {}, false],
  ['with an expired quote', {}, { expiresAt: NOW }, false],
])('a recharge %s', (_, orderChange, quoteChange, accepted) => {
  const adapt = () =>
    adaptWechatSdkAction(action(), binding, { ...order, ...orderChange }, { ...quote, ...quoteChange }, NOW);
  if (accepted) expect(adapt().prepayId).toBe(payload.prepayId);
  else expect(adapt).toThrow('微信 App 支付参数、账号或报价不匹配，已停止调起');
});

test.each([
  [{}, true],
  [{ priceMinor: 150 }, false],
  [{ priceMinor: 100_100 }, false],
  [{ accountId: 'b' }, false],
  [{ available: 1 }, false],
  [{ diamonds: 0 }, false],
])('a quote with %j', (change, valid) => {
  expect(validQuote({ ...quote, ...change }, 'a', 'android_domestic', NOW)).toBe(valid);
});

test.each([
  [{}, true],
  [{ expiresAt: NOW }, false],
  [{ custom: 'true' }, false],
  [{ distribution: 'ios' }, false],
])('a capability with %j', (change, able) => {
  const capability = { accountId: 'a', distribution: 'android_domestic', expiresAt: NOW + 1, custom: true };
  expect(fundingCapability({ ...capability, ...change }, 'a', 'custom', NOW)).toBe(able);
});

afterEach(() => installNativeModule('ZtvWechatAppPay', null));

test('reaches WeChat only through a complete native module', async () => {
  expect(wechatNativePort).toThrow('当前安装包未包含微信 App 支付适配');
  installNativeModule('ZtvWechatAppPay', { inspect: async () => 'inspection' });
  expect(optionalWechatNativePort()).toBeNull();

  installNativeModule('ZtvWechatAppPay', {
    inspect: async () => 'inspection',
    open: async (request: unknown) => request,
  });
  const port = wechatNativePort();
  const request = readBoundWechatSdkAction(action(), binding, NOW);
  expect(await port.inspect()).toBe('inspection');
  expect(await port.open(request)).toBe(request);

  const results: string[] = [];
  const unsubscribe = port.subscribe((result) => results.push(result));
  for (const code of [-2, 0, -1, '-2', 0.5]) emitNativeEvent('ztvWechatReturn', code);
  unsubscribe();
  emitNativeEvent('ztvWechatReturn', -2);
  expect(results).toEqual(['cancelled', 'returned', 'returned']);
});
