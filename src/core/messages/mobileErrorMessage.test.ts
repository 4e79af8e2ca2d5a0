/*
 * Checks how a caught failure turns into one sentence for the user. A remembered sentence wins,
 * then the wording of an input error, and only then do the label and the status decide. The tables
 * and patterns that reword internal text are tested on their own as well, with inputs that miss by
 * one space or one suffix.
 */
import { expect, test } from 'vitest';

import { ApiError } from '../request/apiError';
import { NonpaymentInputError, UserInputError } from './inputErrors';
import {
  androidPublishNotice,
  androidStatusLabel,
  androidUserCopy,
  mobileErrorMessage,
  rememberAndroidError,
  verifiedAndroidErrorMessage,
} from './mobileErrorMessage';
import { USER_COPY } from './userCopy';

const failure = (fields: object) => Object.assign(new Error('internal'), fields);
/**
 * Stands for a feature's own error class, since a derived class must still pass the `instanceof`
 * check for input errors.
 */
class FeatureError extends UserInputError {}

const READ_FAILED = '暂时无法加载，请稍后刷新重试';
const WRITE_UNKNOWN = '暂时无法确认操作结果，请刷新查看，先不要重复提交';
const PAYMENT_UNKNOWN = '暂时无法确认处理结果，请刷新原记录查看，先不要重复提交或付款';

// '取消加载' holds a writing word and a reading word, and the reading word wins. A payment label
// outranks the status, so even a 404 gets the warning against paying twice.
test.each([
  ['a read label', new Error('x'), '课程目录读取失败', READ_FAILED],
  ['a read label that names a write too', new Error('x'), '取消加载', READ_FAILED],
  ['a write label', new Error('x'), '保存失败', WRITE_UNKNOWN],
  ['a payment label', failure({ status: 404 }), '退款申请失败', PAYMENT_UNKNOWN],
  ['a conflict', failure({ status: 409 }), '加入失败', '信息已变化，请刷新查看最新结果，先不要重复提交'],
  ['something thrown that is no object', undefined, undefined, READ_FAILED],
  ['input', new NonpaymentInputError('请填写名称'), '保存失败', '请填写名称'],
  [
    'input in internal wording, of a derived class',
    new FeatureError('  访问上下文与当前账号不匹配 '),
    '保存失败',
    '登录信息已变化，请重新打开此页面',
  ],
])('%s', (_, error, label, sentence) => {
  expect(mobileErrorMessage(error, label)).toBe(sentence);
});

// The sentence is stored as a string at the time of remembering, so a later change of `message`
// has no effect. An error that was not remembered gives undefined, whatever its class.
test('the sentence that the API client chose wins over the label, and stays as it was remembered', () => {
  const error = rememberAndroidError(new ApiError('网络连接不稳定，请检查网络后重试', 'timeout'));
  error.message = 'changed later';
  expect(mobileErrorMessage(error, '保存失败')).toBe('网络连接不稳定，请检查网络后重试');
  expect(verifiedAndroidErrorMessage(new ApiError('made elsewhere', 'network'))).toBeUndefined();
});

// Whitespace is folded only for the lookup, so a miss returns the text with its own spaces.
// 'constructor' is inherited by plain objects and must not count as an entry.
test.each([
  ['\tPush\n设备注册成功', '已开启当前设备的系统通知'],
  [' 不在表中  的文字 ', ' 不在表中  的文字 '],
  ['constructor', 'constructor'],
])('rewrites internal wording: %j', (text, copy) => {
  expect(androidUserCopy(text)).toBe(copy);
});

test('no copy speaks of how the system works inside', () => {
  const internal = /服务端|沙[箱盒]|回读|上下文|标识|幂等|契约|验签|会话|fixture|Push|SDK/;
  const left = Object.entries(USER_COPY).filter(([text, copy]) => copy !== text && internal.test(copy));
  expect(left).toEqual([]);
});

test.each([
  ['访问上下文与当前账号不匹配：课堂', '登录信息已变化，请重新打开此页面'],
  ['访问上下文与当前账号不匹配：课堂 ', '访问上下文与当前账号不匹配：课堂 '],
  ['服务端未授权此发布能力', '未获得授权，请联系管理员或社群主'],
  ['服务端未授权此发布能力：投稿广场', '未获得授权，请联系管理员或社群主'],
  ['服务端未授权此发布能力：课程', '服务端未授权此发布能力：课程'],
])('publishing refusal: %s', (text, notice) => {
  expect(androidPublishNotice(text)).toBe(notice);
});

test('labels a status by its kind', () => {
  expect(androidStatusLabel('activity', 'completed')).toBe('已结束');
  expect(androidStatusLabel('order', 'partially_refunded')).toBe('部分退款');
  for (const value of ['Paid', 'toString', undefined]) {
    expect(androidStatusLabel('order', value)).toBe('状态待确认');
  }
});
