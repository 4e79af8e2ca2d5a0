import { expect, test } from 'vitest';

import { androidKnownBusinessErrorCode, androidRequestErrorMessage } from './errorMessages';

test.each([
  [{ status: 401, method: 'POST', path: '/orders' }, '登录已过期，请重新登录'],
  [{ status: 409, code: 'OTP_CONSUMED' }, '验证码已使用，请重新获取'],
  [{ status: 500, code: 'OTP_INVALID' }, '验证码不正确或已过期，请重新获取'],
  [{ status: 400, code: '需要有效课程权益才能学习' }, '当前课节需要有效课程权益，请核对课程详情'],
  [{ code: 'MERCHANT_NOT_ACTIVE' }, '暂时无法加载，请稍后刷新重试'],
  [{ status: 404, path: '/orders' }, '暂时找不到这项内容，请返回后刷新查看'],
  [
    { status: 404, path: '/orders', method: 'POST' },
    '暂时无法确认处理结果，请刷新原记录查看，先不要重复提交或付款',
  ],
  [
    { status: 400, path: '/me/diamonds/x/purchases?a', method: 'POST' },
    '暂时无法确认处理结果，请刷新原记录查看，先不要重复提交或付款',
  ],
  [
    { status: 404, path: '/commerce/app-orders#orders', method: 'POST' },
    '暂时找不到这项内容，请返回后刷新查看',
  ],
  [{ code: 'CLIENT_TIMEOUT', method: 'POST' }, '暂时无法确认操作结果，请刷新查看，先不要重复提交'],
  [{ code: 'CLIENT_TIMEOUT' }, '网络连接不稳定，请检查网络后重试'],
  [{ code: 'CLIENT_ABORTED', method: 'get' }, '已取消加载，可重新打开页面查看'],
  [{ status: 502, fallback: '稍后再来' }, '稍后再来'],
  [{ status: 400, code: { includes: 1 } }, '信息未能提交，请检查填写内容后再试'],
])('%o', (failure, sentence) => {
  expect(androidRequestErrorMessage(failure)).toBe(sentence);
});

test('only exact texts stand for a known code', () => {
  const values = ['验证码错误', 'OTP_INVALID', '验证码错误。', 'toString', ['验证码错误'], 42];
  expect(values.map(androidKnownBusinessErrorCode)).toEqual([
    'OTP_INVALID',
    'OTP_INVALID',
    undefined,
    undefined,
    undefined,
    undefined,
  ]);
});
