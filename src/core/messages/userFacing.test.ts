/*
 * Checks which sentence a failure gets from its status, code, message and label, and what is kept
 * of it afterwards. The cases turn on whether an operation may have taken effect: an unsure write
 * must warn against repeating it, while a plain refusal may show the label. Notices and status
 * labels from the server are checked at the end.
 */
import { expect, test } from 'vitest';

import { ApiError } from '../request/apiError';
import {
  getRecentUserErrorTraces,
  userErrorTrace,
  userFacingError,
  userFacingNotice,
  type UserFacingOptions,
  userStatusLabel,
} from './userFacing';

const UNSURE_WRITE = '操作结果还没确认，请刷新查看原记录，先不要重复提交';
const UNSURE_PAYMENT = '支付结果还没确认，请查询原订单，先不要重复付款';
/**
 * This label already says to look up the order and not to pay again, so it is shown in place of
 * the stock warning.
 */
const BUY_LABEL = '购买结果还没确认，请查询原订单，先不要重复付款';

const http = (status: number, code?: string) => new ApiError('x', 'business', status, code);
const timeout = new ApiError('x', 'timeout');
const write: UserFacingOptions = { operation: 'write' };
const read: UserFacingOptions = { operation: 'read' };

// Where the options are undefined, the label alone decides between read, write and payment. A 400
// on a write shows the label because the server did answer, whereas a 500 leaves the outcome open.
test.each<[string, unknown, string, UserFacingOptions | undefined, string]>([
  ['a read that timed out', timeout, '作者资料加载失败', read, '网络连接不稳定，请检查网络后重试'],
  ['a label that says what to do', timeout, BUY_LABEL, { ...write, payment: true }, BUY_LABEL],
  ['a payment that timed out', timeout, '付款失败', undefined, UNSURE_PAYMENT],
  ['a write at a failing server', http(500), '评论失败', write, UNSURE_WRITE],
  ['a write by its label', http(500), '保存失败', undefined, UNSURE_WRITE],
  ['a read at a failing server', http(500), '列表加载失败', undefined, '服务暂时不可用，请稍后再试'],
  ['a cancelled read', http(408), '列表加载失败', undefined, '网络连接超时，请检查网络后重试'],
  ['a refusal', http(400), '评论失败', write, '评论失败'],
  [
    'a known code before its status',
    http(409, 'IOS_APPLE_DIAMOND_CATALOGUE_CHANGED'),
    '购买失败',
    undefined,
    '套餐信息已更新，请返回钱包刷新后再试',
  ],
  ['a known status', http(429), '评论失败', write, '操作太快了，请稍后再试'],
  [
    'a message that may show',
    new Error('钻石余额不足，请先充值'),
    '解锁失败',
    write,
    '钻石余额不足，请先充值',
  ],
  ['a technical one of them', new Error('课程响应不匹配'), '读取失败', read, '读取失败'],
  ['a technical one of a write', new Error('课程响应不匹配'), '保存失败', write, UNSURE_WRITE],
  [
    'a message with a plain form',
    new Error('保存结果不匹配'),
    '读取失败',
    read,
    '保存结果还没确认，请刷新查看，先不要重复保存',
  ],
  ['any other message', new Error('一切正常'), '读取失败', read, '读取失败'],
  ['a technical label', http(400), '服务端读取失败', read, '暂时无法完成，请重新打开页面后再试'],
  ['a technical label of a write', http(400), '服务端保存失败', write, UNSURE_WRITE],
])('%s', (_, error, label, options, sentence) => {
  expect(userFacingError(error, label, options)).toBe(sentence);
});

test('keeps the latest 20 failures, without anything written freely', () => {
  // These are 21 failures, 400 to 420, so the one with 400 drops out along with whatever earlier
  // tests left in the shared list. The code 'lower case' doesn't have the form of a code and is
  // kept as null.
  for (let status = 400; status <= 420; status++) userFacingError(http(status, 'lower case'));
  const traces = getRecentUserErrorTraces();
  expect(traces.map((trace) => trace.status)).toEqual(Array.from({ length: 20 }, (_, n) => 420 - n));
  expect(traces[0]).toEqual({ status: 420, code: null, requestId: null, at: expect.any(Number) });

  // Writing to a returned trace must not reach the stored one.
  Object.assign(traces[0] ?? {}, { status: 1 });
  expect(getRecentUserErrorTraces()[0]?.status).toBe(420);
  expect(userErrorTrace(null)).toEqual({ status: null, code: null, requestId: null });
});

// 'ISO' counts as technical only as a whole word, which is why 'ISOLATED' may show. The long text
// is one character over the limit of 2000.
test.each([
  ['  按法律保留交易记录。 ', '按法律保留交易记录。'],
  [' ', 'fallback'],
  ['好'.repeat(2001), 'fallback'],
  ['see https://example.com', 'fallback'],
  ['Token : abc', 'fallback'],
  ['回读失败', 'fallback'],
  ['an ISO date', 'fallback'],
  ['ISOLATED', 'ISOLATED'],
  [null, 'fallback'],
])('a notice of the server: %j', (text, shown) => {
  expect(userFacingNotice(text, 'fallback')).toBe(shown);
});

test.each([
  ['PAID', '已支付'],
  ['Paid ', '状态待确认'],
  ['constructor', '状态待确认'],
  [5, '状态待确认'],
])('the label of the status %j', (value, label) => {
  expect(userStatusLabel(value)).toBe(label);
});
