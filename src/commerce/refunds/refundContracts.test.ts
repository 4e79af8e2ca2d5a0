/*
 * Checks the readers and rules for refund data against small hand-made replies. The fixtures build
 * on each other: the order is read into `summary`, the options are read against that summary, and
 * the later cases change one valid reply at a time. A change to the order's amount, channel or
 * type therefore has to be repeated in `reply`, or the fixtures fail before a test runs.
 */
import { expect, test } from 'vitest';

import { testReader } from '../../core/testing/replies';
import { readCustomerRefundOptions } from './refundOptions';
import { parseSnapshot, readCustomerRefundOrder } from './refundOrder';
import { parseRefund } from './refundReceipt';
import { refundEvidence } from './keyed/refundRequest';
import { customerRefundAmount, customerRefundHandlingNotice, requestAvailability } from './refundRules';

const ID = '11111111-1111-4111-8111-111111111111';
const createdAt = '2026-01-01T00:00:00.000Z';
const order = {
  id: ID,
  orderNo: 'ZT1',
  subjectTitle: '小课',
  subjectType: 'course',
  status: 'paid',
  createdAt,
  money: { paidMinor: 900 },
  medium: 'rmb',
  paymentChannel: 'wechat',
  payee: { type: 'official', displayName: '平台' },
  refundableRemainingMinor: 900,
};
/**
 * An order with the optional parts left out: no subject type, medium, channel, payee or remaining
 * amount.
 */
const bare = {
  id: ID,
  orderNo: 'ZT1',
  subjectTitle: '小课',
  status: 'paid',
  createdAt,
  money: order.money,
  buyerUserId: ID,
};
/**
 * Taken from the reader itself, so the tests below use the same shape that the app does.
 */
const summary = readCustomerRefundOrder(order, ID, ID);
const handling = {
  kind: 'platform_review_then_provider',
  channel: 'wechat',
  executionRequiresProviderReadiness: true,
};
/**
 * Agrees with `summary` wherever the reader compares them: id, status, subject type, paid and
 * remaining amount, and channel.
 */
const reply = {
  contractVersion: 'consumer-refund-options-v1',
  orderId: ID,
  orderStatus: 'paid',
  subjectType: 'course',
  medium: 'rmb',
  currency: 'CNY',
  minorUnitScale: 100,
  paidMinor: 900,
  canRequest: true,
  reason: 'eligible',
  requiresDiamondException: false,
  exceptionReasons: [],
  refundableRemainingMinor: 900,
  handling,
  message: '可以申请',
};
const options = readCustomerRefundOptions(reply, summary);
const refund = {
  id: ID,
  refundNo: 'RF1',
  orderId: ID,
  applicantUserId: ID,
  requestedMinor: 500,
  approvedMinor: 500,
  refundedMinor: 0,
  status: 'failed',
  reason: '买重了',
  decisionReason: '同意',
  createdAt,
};

testReader('the order of a refund', (value) => readCustomerRefundOrder(value, ID, ID), order, bare);
testReader('a stored order', (value) => parseSnapshot(value, ID, ID), summary, {
  ...bare,
  buyerUserId: undefined,
  payee: order.payee,
});
testReader('refund options', (value) => readCustomerRefundOptions(value, summary), reply, {
  ...reply,
  handling: undefined,
});
testReader('a refund', (value) => parseRefund(value, ID), refund, {
  ...refund,
  approvedMinor: null,
  decisionReason: null,
});

// Each row breaks one agreement: a refusal reason beside `canRequest: true`, 800 left where the
// order says 900, another channel than the order's, a handling flag that must be true, and
// exceptions on an order that isn't for diamonds.
test.each([
  [{ reason: 'active_request' }, '退款申请条件暂时无法核对'],
  [{ refundableRemainingMinor: 800 }, '退款申请额度暂时无法核对'],
  [{ handling: { ...handling, channel: 'alipay' } }, '退款处理渠道与原订单不一致'],
  [{ handling: { ...handling, executionRequiresProviderReadiness: false } }, '退款处理方式暂时无法核对'],
  [
    { requiresDiamondException: true, exceptionReasons: [{ code: 'twice', label: '重复' }] },
    '充值异常选项暂时无法核对',
  ],
])('options with %o are refused', (changes, sentence) => {
  expect(() => readCustomerRefundOptions({ ...reply, ...changes }, summary)).toThrow(sentence);
});

// A closed refund leaves the way open for a new request, but a failed or owner-rejected one does
// not. For a creation code, the server's own sentence is used when it refuses, and a fixed one
// when it would allow the request.
test.each([
  [{}, 'closed', ''],
  [{}, 'failed', '已有退款申请，请查看处理进度或对拒绝结果申诉'],
  [{}, 'owner_rejected', '已有退款申请，请查看处理进度或对拒绝结果申诉'],
  [{ subjectType: 'creation_code' }, 'closed', '创建码购买后不可退款'],
  [{ subjectType: 'creation_code', canRequest: false, requestReason: '不支持' }, 'closed', '不支持'],
  [{ subjectType: 'tip' }, 'closed', '此订单类型尚未开放退款申请'],
  [{ status: 'closed' }, 'closed', '订单当前不符合退款申请条件'],
])('an order with %o and a %s refund gets "%s"', (changes, status, sentence) => {
  expect(requestAvailability({ ...options, ...changes }, [parseRefund({ ...refund, status }, ID)])).toBe(
    sentence,
  );
});

test('typed yuan become exactly their fen, up to the largest amount that can be counted', () => {
  const remainingMinor = Number.MAX_SAFE_INTEGER;
  // The step grows with the amount, by about one percent, so small amounts are tried one by one
  // and the largest safe integer is approached in a few thousand rounds. BigInt keeps the expected
  // values exact.
  for (let fen = 1n; fen <= BigInt(remainingMinor); fen += fen / 97n + 1n) {
    // Drops one trailing zero to vary the decimals: 150 fen is typed as 1.5, 100 as 1.0 and 105 as
    // 1.05. The spaces around it must be tolerated.
    const typed = ` ${fen / 100n}.${String(fen % 100n)
      .padStart(2, '0')
      .replace(/0$/, '')} `;
    // `BigInt` throws on a fraction, so a result that isn't whole fails here as well.
    expect(BigInt(customerRefundAmount({ remainingMinor }, typed))).toBe(fen);
  }
});

// The first row is malformed text, the second well-formed but out of range. With 900 fen left,
// 9.01 is one fen too much, and thirty nines must be refused as too large, not as unreadable.
test.each([
  [['1.', '.5', '01', '1.001', '1e2', '-1', ''], '请填写有效的退款金额，最多两位小数'],
  [['0', '9.01', '9'.repeat(30)], '申请金额须大于0，且不能超过原订单可退金额'],
])('the amounts %j are refused', (texts, sentence) => {
  for (const text of texts) expect(() => customerRefundAmount(options, text)).toThrow(sentence);
});

test('a store that handles the refund is named', () => {
  const notice = (channel: 'apple_iap' | 'huawei_iap') =>
    customerRefundHandlingNotice({ handling: { kind: 'platform_review_then_store', channel } });
  expect(notice('apple_iap')).toMatch(/^Apple App Store订单/);
  expect(notice('huawei_iap')).toMatch(/^华为应用商店订单/);
});

test('evidence is kept as typed, unless its address could hold a secret', () => {
  // A URL parser would lower the host's case, drop the default port and escape the path. The
  // expected result shows that just the outer spaces may go.
  const item = { type: '截图', url: 'https://A.cn:443/凭证?a=1' };
  expect(refundEvidence([{ type: ' 截图 ', url: ` ${item.url} ` }])).toEqual([item]);
  // In order: no HTTPS, another port, a fragment, an empty user part, a password parameter in
  // mixed case, and a tab, which URL parsers silently remove.
  const unsafe = [
    'http://a.cn',
    'https://a.cn:8443',
    'https://a.cn/#b',
    'https://@a.cn',
    'https://a.cn?PassWord=1',
    'https://a.cn/a\tb',
  ];
  for (const url of unsafe) {
    expect(() => refundEvidence([{ ...item, url }])).toThrow('退款凭证地址必须是无账号凭据的HTTPS地址');
  }
  // One more than the 20 allowed.
  expect(() => refundEvidence(Array.from({ length: 21 }, () => item))).toThrow(
    '退款凭证最多20项，请核对顺序',
  );
});
