import { expect, test } from 'vitest';

import { testReader } from '../../core/testing/replies';
import { readAndroidConsumerOrder } from './consumerOrder';

const order = {
  id: 'o1',
  orderNo: 'ZT1',
  subjectTitle: '山野周末',
  status: 'paid',
  createdAt: '2026-01-01T00:00:00Z',
  money: { paidMinor: 0 },
  paymentChannel: 'wechat',
  medium: 'rmb',
  diamondAmount: 0,
  payee: { type: 'merchant', displayName: '山野徒步社' },
  buyerUserId: 'lin',
};
const { paymentChannel: _, medium: __, diamondAmount: ___, payee, ...bare } = order;
const read = (reply: unknown) => readAndroidConsumerOrder(reply, 'lin');

testReader('readAndroidConsumerOrder', read, order, bare);

test('keeps what it knows and drops what it does not', () => {
  const { buyerUserId, ...shown } = order;
  expect(read({ ...order, note: '' })).toEqual(shown);
  expect(read({ ...bare, medium: 'cash', payee: { ...payee, type: 'friend' } })).toEqual(
    read({ ...bare, buyerUserId }),
  );
});

test.each([
  [{ buyerUserId: 'chen' }, '订单账户归属不匹配'],
  [{ buyerUserId: undefined, payee: null }, '订单消费者信息未确认'],
  [{ orderNo: ' ' }, '订单数据格式无效'],
  [{ money: { paidMinor: -1 } }, '订单数据格式无效'],
])('an order with %j is refused', (change, sentence) => {
  expect(() => read(JSON.parse(JSON.stringify({ ...order, ...change })))).toThrow(sentence);
});
