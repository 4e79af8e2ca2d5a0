/*
 * Pins down which replies count as the order that was asked for, and what the page says about
 * payment and failures. Cases spread their changes over one shared order, so each shows the effect
 * of a few fields.
 */
import { expect, test } from 'vitest';

import { testReader } from '../../core/testing/replies';
import {
  androidOrderDetailError,
  androidOrderPaymentPresentation,
  readAndroidOrderDetail,
} from './orderDetail';

const id = '0b8f2c1e-7a53-4d0e-9c65-00000000000a';
const order = {
  id,
  orderNo: 'ZT1',
  subjectTitle: '读懂一首诗',
  status: 'paid',
  createdAt: '2026-03-07T06:00:00.000Z',
  money: { paidMinor: 7150 },
  paymentChannel: 'wechat',
  medium: 'rmb',
  diamondAmount: 120,
  payee: { type: 'merchant', displayName: '城南读书会' },
} as const;
/**
 * Without channel, medium, diamonds and payee the order reaches the fallback wording below.
 */
const { paymentChannel: _, medium: _medium, diamondAmount: _amount, payee: _payee, ...bare } = order;

testReader('the detail of an order', (reply) => readAndroidOrderDetail(reply, 'lin', id), order, {
  ...bare,
  buyerUserId: 'lin',
});

// In turn: upper case no longer equals the requested id, U+202E reverses the text shown, 501
// characters exceed the limit of 500, and the payee's name ends in a space.
test.each([
  { id: id.toUpperCase() },
  { createdAt: 'soon' },
  { subjectTitle: '诗\u202e首一懂读' },
  { subjectTitle: '诗'.repeat(501) },
  { payee: { type: 'merchant', displayName: '城南读书会 ' } },
])('an order that could deceive is refused: %j', (fields) => {
  expect(() => readAndroidOrderDetail({ ...order, ...fields }, 'lin', id)).toThrow(
    '原订单信息暂时无法核对，请重新查询',
  );
});

// 7150 becomes ¥71.50, and a paid amount of zero is still shown as an amount. The diamond order
// keeps its channel `wechat`, yet the medium decides the method.
test.each([
  [order, '¥71.50', '微信支付'],
  [{ ...bare, money: { paidMinor: 0 }, medium: 'rmb' }, '¥0.00', '人民币支付，具体方式以原付款记录为准'],
  [{ ...order, medium: 'diamond' }, '120 钻', '钻石支付'],
  [{ ...bare, medium: 'diamond' }, '待确认', '钻石支付'],
  [bare, '待确认', '待确认'],
] as const)('how an order was paid', (paid, amount, method) => {
  expect(androidOrderPaymentPresentation(paid)).toEqual({
    statusLabel: '已支付',
    amountTitle: '原订单金额',
    amount,
    method,
    notice: '原订单已支付。内容或权益尚未更新时，请先刷新，不要再次付款。',
  });
});

test('why an order cannot be shown', () => {
  expect(androidOrderDetailError({ status: 404 })).toMatch('暂时找不到这笔原订单');
  expect(androidOrderDetailError({ status: 401 })).toBe('登录已过期，请重新登录');
  expect(androidOrderDetailError(null)).toBe('订单详情暂时无法读取，请重新查询；先不要再次付款。');
});
