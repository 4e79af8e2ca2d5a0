import { expect, test } from 'vitest';

import { type PaidPostWechatConditions, paidPostWechatStatus } from './paidPostWechatStatus';

const binding = { appId: 'wx0', merchantId: '1' };
const wechat = { ready: true, installed: true, paymentSupported: true, binding };
const inOrder = { domestic: true, transactionsAllowed: true, paymentsEnabled: true, inspection: wechat };

test.each<[string, Partial<PaidPostWechatConditions>]>([
  ['此发行渠道不能使用', { domestic: false, paymentsEnabled: false }],
  ['此内容暂未开放', { paymentsEnabled: false, transactionsAllowed: false }],
  ['暂时无法确认', { paymentsEnabled: null, transactionsAllowed: false }],
  ['当前为测试模式', { transactionsAllowed: false, inspection: null }],
  ['当前版本尚未开通', { inspection: null }],
  ['当前版本尚未开通', { inspection: { ...wechat, ready: false, installed: false } }],
  ['未安装微信', { inspection: { ...wechat, installed: false, paymentSupported: false } }],
  ['当前微信版本不支持', { inspection: { ...wechat, paymentSupported: false } }],
  ['正在准备中', {}],
])('of several obstacles the first is told: %s', (told, obstacles) => {
  expect(paidPostWechatStatus({ ...inOrder, ...obstacles })).toContain(told);
});
