import { expect, test } from 'vitest';

import { testReader } from '../../../core/testing/replies';
import { uuid } from '../../../core/ids';
import { newRefundDecision } from './draft/refundDecisionStore';
import { refundDecisionBody } from './draft/submitMerchantRefund';
import { checkedMerchantRefund } from './ownerQueueRefund';
import { readRefundPage } from './refundQueue';
import { checkedOwnerLookup, checkedOwnerReceipt } from './review/ownerDecisionOutcomes';
import { checkedOwnerReview, ownerDecisionBody } from './review/ownerReview';

const [id, orderId, communityId, actorUserId, requestKey] = [uuid(), uuid(), uuid(), uuid(), uuid()];
const time = '2026-03-01T08:00:00.000Z';
const units = { currency: 'CNY', minorUnitScale: 100 };
const refund = {
  ...units,
  id,
  refundNo: 'RF1',
  orderId,
  applicantUserId: uuid(),
  requestedMinor: 5000,
  approvedMinor: null,
  refundedMinor: 0,
  reason: '买重了',
  status: 'owner_review',
  ownerDecisionBy: time,
  platformDecisionBy: null,
  decisionReason: null,
  channelAttemptCount: 0,
  lastChannelError: null,
  createdAt: time,
};
const filled = {
  ...refund,
  currency: null,
  minorUnitScale: null,
  approvedMinor: 1,
  platformDecisionBy: time,
  decisionReason: '同意',
  lastChannelError: '余额不足',
};
const order = {
  id: orderId,
  orderNo: 'O1',
  subjectTitle: '共读营',
  ...units,
  paidMinor: 6000,
  refundedMinor: 3000,
  refundableRemainingMinor: 3000,
};
const reply = { communityId, reviewVersion: 'a'.repeat(64), decidedByUserId: null, refund, order };
const readReview = (value: unknown) => checkedOwnerReview(value, { communityId }, id);
const review = readReview(reply);

const identity = { requestKey, actorUserId, communityId, refundId: id };
const sent = { ...identity, review, body: ownerDecisionBody(review, 'approve', '30', '同意') };
const decided = { ...refund, status: 'processing', approvedMinor: 3000, decisionReason: '同意' };
const result = { ...reply, decidedByUserId: actorUserId, refund: decided };
const receipt = { ...identity, orderId, decision: 'approve', approvedMinor: 3000, completedAt: time, result };
const rejection = {
  status: 'rejected',
  code: 'OWNER_REFUND_RECONFIRM_REQUIRED',
  ...identity,
  orderId,
  rejectedAt: time,
  provesNotApplied: true,
  mayStartNewIntent: true,
};
const page = { items: [refund], page: 1, pageSize: 10, total: 1 };
const noted = { platformDecisionBy: time, lastChannelError: '余额不足' };

testReader('the queue', (value) => readRefundPage(value, 1), page, { ...page, items: [filled] });
testReader('the review', readReview, reply, { ...result, refund: { ...filled, ...units } });
testReader(
  'a completed lookup',
  (value) => checkedOwnerLookup(value, sent),
  { status: 'completed', receipt },
  { status: 'completed', receipt: { ...receipt, result: { ...result, refund: { ...decided, ...noted } } } },
);
testReader('a rejected lookup', (value) => checkedOwnerLookup(value, sent), {
  status: 'rejected',
  rejection,
});

test('a refund keeps its seventeen fields in one order, however it came', () => {
  const shuffled = Object.fromEntries([['extra', 1], ...Object.entries(refund).reverse()]);
  expect(JSON.stringify(checkedMerchantRefund(shuffled))).toBe(JSON.stringify(refund));
});

test.each([
  [{ page: 2 }, '退款待办页码尚未确认'],
  [{ pageSize: 20 }, '退款待办页码尚未确认'],
  [{ total: 0 }, '退款待办记录尚未确认'],
  [{ total: 2, items: [refund, refund] }, '退款待办记录尚未确认'],
  [{ items: [decided] }, '退款待办记录尚未确认'],
  [{ items: [{ ...refund, lastChannelError: undefined }] }, '退款资料不完整'],
  [{ items: [{ ...refund, approvedMinor: 5001 }] }, '退款资料不完整'],
])('a wrong page is refused, case %#', (changes, sentence) => {
  expect(() => readRefundPage({ ...page, ...changes }, 1)).toThrow(sentence);
});

test.each([
  [{ reviewVersion: 'A'.repeat(64) }, '原退款资料尚未核实'],
  [{ communityId: orderId }, '原退款资料尚未核实'],
  [{ order: { ...order, refundableRemainingMinor: 3001 } }, '原退款资料尚未核实'],
  [{ refund: { ...refund, currency: 'USD' } }, '原退款金额单位不一致'],
])('a wrong review is refused, case %#', (changes, sentence) => {
  expect(() => readReview({ ...reply, ...changes })).toThrow(sentence);
});

test.each([
  { requestKey: id },
  { approvedMinor: 2999 },
  { result: { ...result, decidedByUserId: id } },
  { result: { ...result, refund: { ...decided, status: 'owner_approved' } } },
  { result: { ...result, refund: { ...decided, decisionReason: '别的理由' } } },
  { result: { ...result, order: { ...order, orderNo: 'O2' } } },
])('a receipt of another decision is refused, case %#', (changes) => {
  expect(() => checkedOwnerReceipt({ ...receipt, ...changes }, sent)).toThrow('原审核回执尚未核实');
});

test('a lookup proves nothing without its flags', () => {
  expect(() => checkedOwnerLookup({ status: 'pending', provesNotApplied: false }, sent)).toThrow(
    '暂时无法核实',
  );
  const unproven = { status: 'rejected', rejection: { ...rejection, provesNotApplied: false } };
  expect(() => checkedOwnerLookup(unproven, sent)).toThrow('原审核未执行的结果尚未核实');
});

test('an approval stays within the request, and in a review within what is left of the order', () => {
  const draft = { ...newRefundDecision(refund), reason: ' 好 ' };
  expect(refundDecisionBody({ ...draft, amount: '1.5' })).toEqual({
    decision: 'approve',
    reason: '好',
    approvedMinor: 150,
  });
  expect(refundDecisionBody({ ...draft, decision: 'reject', amount: 'x' })).toEqual({
    decision: 'reject',
    reason: '好',
  });
  expect(() => refundDecisionBody({ ...draft, amount: '50.01' })).toThrow('批准金额不能超过用户申请金额');
  expect(() => refundDecisionBody({ ...draft, reason: '  ' })).toThrow('请填写审核理由');
  expect(() => ownerDecisionBody(review, 'approve', '30.01', '好')).toThrow(
    '同意金额不能超过申请金额及当前可退余额',
  );
  expect(() => ownerDecisionBody(readReview(result), 'reject', '', '好')).toThrow('请重新核对原申请');
});
