import { expect, test } from 'vitest';

import { testReader } from '../../../core/testing/replies';
import { readOwnerRefundQueue } from './createOwnerRefundRecoveryClient';
import { approvedAmount, ownerRefundDecision, readStoredDecision } from './ownerRefundDecision';
import { readOwnerRefundLookup } from './ownerRefundReceipt';
import { originalOf } from './ownerRefundRecord';
import { resolveOwnerRefundReleaseConfig } from './ownerRefundRelease';
import { readOwnerRefundReview } from './ownerRefundReview';

const id = '0b8f2c1e-7a53-4d0e-9c65-2f1d3a4b5c61';
const at = '2026-05-01T08:00:00Z';
const refund = {
  id,
  orderId: id,
  applicantUserId: id,
  refundNo: 'RF1',
  status: 'owner_review',
  requestedMinor: 2000,
  approvedMinor: null,
  refundedMinor: 0,
  reason: '买错了',
  decisionReason: null,
  ownerDecisionBy: at,
  platformDecisionBy: null,
  channelAttemptCount: 0,
  lastChannelError: null,
  createdAt: at,
};
const amounts = { paidMinor: 3000, refundedMinor: 1500, refundableRemainingMinor: 1500 };
const order = {
  id,
  orderNo: 'ZT1',
  subjectTitle: '共读营',
  currency: 'CNY',
  minorUnitScale: 100,
  ...amounts,
};
const waiting = { communityId: id, reviewVersion: 'a'.repeat(64), decidedByUserId: null, refund, order };
const decided = {
  ...waiting,
  decidedByUserId: id,
  refund: {
    ...refund,
    status: 'processing',
    approvedMinor: 1250,
    decisionReason: '同意',
    platformDecisionBy: at,
    lastChannelError: '无',
  },
};
const read = (reply: unknown) => readOwnerRefundReview(reply, id, id);
const approve = (mode: 'full' | 'amount' | 'percent', value = '', review = waiting) =>
  ownerRefundDecision(read(review), { decision: 'approve', mode, value, reason: ' 同意 ' }, id);
const bodyJson = `{"communityId":"${id}","expectedVersion":"${'a'.repeat(64)}","decision":"approve","approvedMinor":1250,"reason":"同意"}`;

const identity = { requestKey: id, actorUserId: id, communityId: id, refundId: id, orderId: id };
const receipt = { ...identity, decision: 'approve', approvedMinor: 1250, completedAt: at, result: decided };
const lookUp = (reply: unknown) =>
  readOwnerRefundLookup(reply, {
    version: 1,
    accountId: id,
    communityId: id,
    origin: '',
    requestKey: id,
    bodyJson,
    original: originalOf(read(waiting)),
  });
const proof = { rejectedAt: at, provesNotApplied: true, mayStartNewIntent: true };
const rejection = { status: 'rejected', code: 'OWNER_REFUND_RECONFIRM_REQUIRED', ...identity, ...proof };

testReader('a review', read, decided, waiting);
testReader(
  'the queue',
  (reply) => readOwnerRefundQueue(reply, 1),
  { items: [refund], total: 1, page: 1, pageSize: 10 },
  { items: [decided.refund], total: 1, page: 1, pageSize: 10 },
);
testReader(
  'a completed lookup',
  lookUp,
  { status: 'completed', receipt },
  {
    status: 'completed',
    receipt: {
      ...receipt,
      result: { ...decided, refund: { ...decided.refund, platformDecisionBy: null, lastChannelError: null } },
    },
  },
);
testReader('a rejected lookup', lookUp, { status: 'rejected', rejection });

test.each([
  [true, 'true', 'true', true, true],
  [true, 'true', undefined, true, false],
  [true, 'true', 'TRUE', false, false],
  [true, ' true', 'true', false, false],
  [true, undefined, 'true', false, false],
  [false, 'true', 'true', false, false],
])(
  'production %s, recovery %j, decisions %j',
  (productionAllowed, recovery, decisions, recoveryEnabled, writesEnabled) => {
    expect(resolveOwnerRefundReleaseConfig({ productionAllowed, recovery, decisions })).toEqual({
      recoveryEnabled,
      writesEnabled,
    });
  },
);

test('a decision has one spelling, and a share is rounded down exactly', () => {
  expect(JSON.stringify(approve('amount', '12.5'))).toBe(bodyJson);
  expect(() => readStoredDecision(bodyJson.replace(':1250', ': 1250'), id)).toThrow('原退款资料暂时无法核实');
  expect(approvedAmount(approve('percent', '33.33'), 2000)).toBe(666);
  expect(approvedAmount(approve('percent', '33.33'), 9_007_199_254_740_988)).toBe(3_002_099_511_605_171);
});

test.each([
  ['full', '', 2000],
  ['percent', '33.33', 1],
] as const)('%s %s of %i fen is more than remains, or nothing', (mode, value, requestedMinor) => {
  const review = { ...waiting, refund: { ...refund, requestedMinor } };
  expect(() => approve(mode, value, review)).toThrow('本次读取的可退金额不足，请重新核对原订单');
});

const completed = (changes: object) => ({ status: 'completed', receipt: { ...receipt, ...changes } });
const withResult = (changes: object) => completed({ result: { ...decided, ...changes } });
const other = id.replace(/1$/, '2');

test.each([
  completed({ actorUserId: other }),
  completed({ requestKey: other }),
  withResult({ decidedByUserId: other }),
  withResult({ refund: { ...decided.refund, approvedMinor: 1249 } }),
  withResult({ refund: { ...decided.refund, status: 'succeeded' } }),
  withResult({ refund: { ...decided.refund, decisionReason: '另一个理由' } }),
  withResult({ order: { ...order, refundableRemainingMinor: 1499 } }),
  withResult({ order: { ...order, refundedMinor: 0, refundableRemainingMinor: 3000 } }),
  { status: 'rejected', rejection: { ...rejection, provesNotApplied: false } },
  { status: 'rejected', rejection: { ...rejection, note: '' } },
  { status: 'not_found', provesNotApplied: true, mayStartNewIntent: true },
])('an answer about something else proves nothing (%#)', (reply) => {
  expect(() => lookUp(reply)).toThrow('原退款资料暂时无法核实，请重新核对');
});
