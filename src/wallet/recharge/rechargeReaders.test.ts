import { expect, test } from 'vitest';

import { testReader } from '../../core/testing/replies';
import { customRechargeSelection, readRechargeOptions, readRechargePack } from './rechargeCatalogue';
import {
  domesticWechatRequest,
  readRechargeAttempt,
  readRechargePayment,
  readRechargePurchase,
} from './rechargeReplies';

const id = '0c5ce0a5-5a5f-4c12-9d39-3f1f5a0f8d21';
const other = '0c5ce0a5-5a5f-4c12-9d39-3f1f5a0f8d22';
const pack = {
  id,
  name: '1000 钻',
  priceMinor: 1000,
  diamondAmount: 1000,
  active: true,
  developmentDefault: false,
};
const custom = {
  packId: id,
  minimumMinor: 1000,
  maximumMinor: 100_000,
  incrementMinor: 500,
  diamondsPerYuan: 100,
};
const purchase = { id, pack, channel: 'wechat', status: 'pending', idempotencyKey: 'purchase-key' };
const payment = {
  id: other,
  businessOrderId: id,
  collectionScene: 'platform_direct',
  providerMode: 'wechat_direct',
  provider: 'wechat',
  channel: 'wechat',
  terminal: 'android',
  paymentProduct: 'app',
  currency: 'CNY',
  payableMinor: 1000,
  status: 'paying',
};
const attempt = {
  id,
  paymentOrderId: other,
  terminal: 'android',
  paymentProduct: 'app',
  status: 'pending_user',
  expiresAt: '2026-01-01T00:15:00Z',
  clientAction: null,
};
const selection = { packId: id, priceMinor: 1000, diamondAmount: 1000 };
const readPurchase = (reply: unknown, knownId?: string) =>
  readRechargePurchase(reply, selection, 'purchase-key', knownId);
const readPayment = (reply: unknown) => readRechargePayment(reply, readPurchase(purchase));
const readAttempt = (reply: unknown) => ({ ...readRechargeAttempt(reply, other), clientAction: null });

testReader('readRechargePack', readRechargePack, pack);
testReader(
  'readRechargeOptions',
  readRechargeOptions,
  { policyVersion: '1', custom },
  { policyVersion: '1', custom: null },
);
testReader('readRechargePurchase', readPurchase, purchase);
testReader('readRechargePayment', readPayment, payment);
testReader('readRechargeAttempt', readAttempt, attempt, { ...attempt, expiresAt: null });

const QUOTE = '充值原单或报价不匹配，已保留记录并停止支付';
const PAYEE = '充值收款主体、渠道或金额不匹配';

test.each<[string, () => unknown, string]>([
  [
    'a pack for half a yuan more',
    () => readRechargePack({ ...pack, priceMinor: 1050 }),
    '充值套餐未通过校验',
  ],
  [
    'a pack for a developer',
    () => readRechargePack({ ...pack, developmentDefault: true }),
    '充值套餐未通过校验',
  ],
  ['terms without a word on amounts', () => readRechargeOptions({ policyVersion: '1' }), '充值响应格式无效'],
  [
    'the purchase of another request',
    () => readPurchase({ ...purchase, idempotencyKey: 'other-key' }),
    QUOTE,
  ],
  ['another purchase', () => readPurchase(purchase, other), QUOTE],
  ['a dearer purchase', () => readPurchase({ ...purchase, pack: { ...pack, priceMinor: 2000 } }), QUOTE],
  [
    'a payment to a merchant',
    () => readPayment({ ...payment, collectionScene: 'community_merchant' }),
    PAYEE,
  ],
  ['a dearer payment', () => readPayment({ ...payment, payableMinor: 2000 }), PAYEE],
  [
    'the attempt for another payment',
    () => readAttempt({ ...attempt, paymentOrderId: id }),
    '充值支付尝试不匹配',
  ],
])('%s is refused', (_, read, sentence) => {
  expect(read).toThrow(sentence);
});

test.each([
  ['10', 1000],
  ['15', 1500],
  ['12', null],
  ['9', null],
  ['1000', 100_000],
  ['1005', null],
  ['10000', null],
  ['0', null],
  ['010', null],
  ['10.0', null],
  [' 10', null],
])('the typed amount "%s" buys for %s fen', (text, priceMinor) => {
  const bought = customRechargeSelection(text, { policyVersion: '1', custom });
  expect(bought?.priceMinor ?? null).toBe(priceMinor);
  expect(customRechargeSelection(text, { policyVersion: '1', custom: null })).toBeNull();
});

const NOW = Date.parse('2026-01-01T00:00:00Z');

test.each([
  ['as it is', {}, {}, true],
  ['that expires now', { expiresAt: '2026-01-01T00:00:00Z' }, {}, false],
  ['without an end', { expiresAt: null }, {}, false],
  ['that has failed', { status: 'failed' }, {}, false],
  ['for a paid order', {}, { status: 'paid_unsettled' }, false],
])('WeChat and an attempt %s', (_, attemptChange, paymentChange, opens) => {
  const binding = { appId: 'wx0123456789abcdef', merchantId: '1900000109' };
  const payload = {
    appId: binding.appId,
    partnerId: binding.merchantId,
    prepayId: 'prepay',
    package: 'Sign=WXPay',
    nonceStr: 'nonce',
    timeStamp: String(NOW / 1000),
    sign: 'A'.repeat(40),
  };
  const clientAction = { type: 'sdk', payload };
  const request = () =>
    domesticWechatRequest(
      readPurchase(purchase),
      readPayment({ ...payment, ...paymentChange }),
      readRechargeAttempt({ ...attempt, clientAction, ...attemptChange }, other),
      { ready: true, installed: true, paymentSupported: true, binding },
      NOW,
    );
  if (opens) expect(request()).toMatchObject({ prepayId: 'prepay' });
  else expect(request).toThrow();
});
