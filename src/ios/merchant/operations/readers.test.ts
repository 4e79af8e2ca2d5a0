import { expect, test } from 'vitest';

import { createSandbox } from '../../../../sandbox/sandbox';
import { dashboardOf } from '../../../../sandbox/world/merchantBooks';
import { testReader } from '../../../core/testing/replies';
import { merchantChannels } from './merchantChannels';
import { merchantDashboard } from './merchantDashboard';
import { merchantRefund } from './merchantRefund';

const { world } = createSandbox();
const { id } = world.communities.reading;
const whole = dashboardOf(world, id);
const order = { ...whole.orders[0], paidMinor: 9900, refundedMinor: 5 };
const books = { ...whole, orderCount: 1, orders: [order], settlements: whole.settlements.slice(0, 1) };
const summary = (change: object) => merchantDashboard({ ...books, ...change }, id);

const route = {
  channel: 'wechat',
  mode: 'wechat_direct',
  status: 'disabled',
  enabledProducts: ['app', 'h5'],
  splitAuthorized: false,
};
const policy = { productionFailClosed: true, providerApprovalIsAuthoritative: true };
const capabilities = { communityId: id, policy, routes: [route] };
const channels = (change: object) => merchantChannels({ ...capabilities, ...change }, id);

const refund = {
  id: 'r',
  orderId: 'o',
  refundNo: 'TK1',
  applicantUserId: 'u',
  reason: '',
  requestedMinor: 1200,
  refundedMinor: 0,
  approvedMinor: null,
  status: 'owner_review',
  createdAt: '2026-01-01T00:00:00Z',
  currency: 'CNY',
  minorUnitScale: 100,
  lastChannelError: 'Bearer abc',
};

testReader('the summary', (reply) => merchantDashboard(reply, id), books);
testReader('the channels', (reply) => merchantChannels(reply, id), capabilities);
testReader('a refund', merchantRefund, refund);

test.each([
  [() => summary({ communityId: 'other' }), '财务记录与当前社群不一致'],
  [() => summary({ orderCount: 0 }), '订单数量尚未确认'],
  [() => summary({ merchant: undefined }), '返回的资料暂时无法确认'],
  [() => summary({ orders: [{ ...order, settledAt: undefined }] }), '返回的资料暂时无法确认'],
  [() => channels({ communityId: 'other' }), '渠道资料尚未确认'],
  [() => channels({ policy: { ...policy, productionFailClosed: false } }), '渠道资料尚未确认'],
  [() => channels({ routes: [{ ...route, splitAuthorized: 'yes' }] }), '渠道资料尚未确认'],
  [() => merchantRefund({ ...refund, currency: 'USD', approvedMinor: undefined }), '返回的金额暂时无法确认'],
])('refusal %#', (read, sentence) => expect(read).toThrow(sentence));

test('a restricted merchant is warned of, and a technical reason stays hidden', () => {
  const merchant = {
    legalName: '书店',
    status: 'suspended',
    riskStatus: 'new',
    riskReason: 'https://risk.example',
  };
  expect(summary({ merchant }).notices).toEqual([
    '商户已暂停',
    '状态待确认',
    '当前存在收款限制，请联系支持核对',
    '当前商户不处于已启用状态，不应发起收款或结算',
    '当前存在风险限制或状态尚未确认，请先核对办理条件',
  ]);
});

test('totals in other units aren’t shown as yuan, while an order in yuan is', () => {
  const { metrics, notices, orders } = summary({ minorUnitScale: 1 });
  expect(metrics.filter((line) => line.endsWith('：金额单位待确认'))).toHaveLength(11);
  expect(notices.at(-1)).toMatch(/^金额单位待确认/);
  expect(orders[0]?.lines[2]).toBe('实付：¥99.00；退款：¥0.05');
});

test('channels and refunds are put into words', () => {
  const [first, second] = channels({ routes: [route, { ...route, enabledProducts: [] }] });
  expect(first?.lines).toEqual([
    '平台自营收款',
    '渠道状态：收款已停用',
    '收款方式：APP支付、网页支付',
    '分账授权：尚未授权',
  ]);
  expect([second?.id, second?.lines[2]]).toEqual(['1', '收款方式：未开放']);
  const { lines } = merchantRefund(refund);
  expect([lines[1], lines[4]]).toEqual([
    '申请：¥12.00；批准金额：尚未批准',
    '退款渠道结果尚待核对，请勿重复退款',
  ]);
});
