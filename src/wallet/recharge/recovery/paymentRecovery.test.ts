import { expect, test } from 'vitest';

import { coordinateAndroidPaymentRecovery } from './paymentRecovery';
import { androidPaymentRecoveryMessage, type PaymentRecoveryResult } from './paymentRecoveryResult';

const pending: PaymentRecoveryResult = { state: 'pending', orderId: null };
const BUSY = '原支付单正在处理中，请勿重复操作';

test('a payment is looked at after the one being begun, once for all who ask', async () => {
  const calls: string[] = [];
  let fail = (_: Error) => {};
  const source = {
    accountId: 'lin',
    start: (_quote: string) => {
      calls.push('start');
      return new Promise<PaymentRecoveryResult>((_, reject) => (fail = reject));
    },
    restore: async () => {
      calls.push('restore');
      return pending;
    },
  };
  const recovery = coordinateAndroidPaymentRecovery(source);
  expect(recovery.accountId).toBe('lin');

  const started = recovery.start('a');
  const restored = [recovery.restore(), recovery.restore()];
  await expect(recovery.start('b')).rejects.toThrow(BUSY);
  expect(calls).toEqual(['start']);
  fail(new Error('lost'));
  await expect(started).rejects.toThrow('lost');
  expect(await Promise.all(restored)).toEqual([pending, pending]);
  expect(calls).toEqual(['start', 'restore']);

  const again = recovery.start('c');
  await Promise.resolve();
  expect(calls).toEqual(['start', 'restore', 'start']);
  fail(new Error('lost'));
  await expect(again).rejects.toThrow('lost');
});

test.each<[Partial<PaymentRecoveryResult>, 'cancelled' | undefined, string]>([
  [{ state: 'failed', afterSalesState: 'reversed' }, undefined, '原充值记录已撤销'],
  [{ pendingReason: 'order_not_found' }, 'cancelled', '暂未查到原订单'],
  [{}, 'cancelled', '已取消微信支付'],
  [{}, undefined, '正在确认这笔支付的结果'],
])('%j after WeChat said %s', (change, wechatReturn, sentence) => {
  expect(androidPaymentRecoveryMessage({ ...pending, ...change }, wechatReturn)).toContain(sentence);
});
