/*
 * Checks which plan and quota replies are accepted, which sentence refuses the others, and how
 * byte counts and terms are worded. The valid replies are built from the sandbox's own data, and
 * each further case changes a few fields of them.
 */
import { expect, test } from 'vitest';

import { createSandbox } from '../../../sandbox/sandbox';
import { allocationOf, annualTermOf, PLANS } from '../../../sandbox/world/plans';
import { testReader } from '../../core/testing/replies';
import { allocationLines, termLines } from './resourceLines';
import { resourceBytes, validateAllocation, validateResourceWorkspace } from './resourceReplies';

const { world } = createSandbox();
const allocation = allocationOf(world, world.communities.reading);
const { communityId } = allocation;
const plan = PLANS[1]!;
/**
 * Chosen late in the UTC day: 16:05 is already 00:05 on 2 January in Beijing, so a missing
 * conversion shows in the date.
 */
const annualTerm = annualTermOf(plan, 'o', Date.parse('2026-01-01T16:05:00Z'));
const workspace = { communityId, currentPlan: plan, plans: [plan], annualTerm };
/**
 * The nulls a plan may carry. The reply built from it also leaves out `annualTerm`, which is
 * allowed.
 */
const open = { ...plan, memberLimit: null, peakBandwidthMbps: null, cdnTrafficBytes: null };
const revoked = { ...annualTerm, revokedAt: annualTerm.expiresAt };

testReader(
  'the plans',
  (reply) => validateResourceWorkspace(reply, communityId),
  workspace,
  { communityId, currentPlan: open, plans: [open] },
  { ...workspace, annualTerm: revoked },
);
testReader('the quota', (reply) => validateAllocation(reply, communityId), allocation, {
  ...allocation,
  memberLimit: null,
  baseMemberLimit: null,
});

// The first row is about 0.0098 GiB, cut to nothing. The third is one byte short of 2 GiB and must
// not become 2. In the last, 2^36 bytes are 0.0625 TiB, a part that ordinary numbers would lose
// beside 2^100.
test.each([
  [10n * 2n ** 20n, '0 GiB'],
  [2n ** 29n, '0.50 GiB'],
  [2n ** 31n - 1n, '1.99 GiB'],
  [1023n * 2n ** 30n, '1023 GiB'],
  [2n ** 40n, '1 TiB'],
  [2n ** 100n + 2n ** 36n, '1152921504606846976.06 TiB'],
])('%s bytes are %s', (bytes, text) => {
  expect(resourceBytes(String(bytes))).toBe(text);
});

// The same plan twice is refused for its repeated id, and `1e9` because a quota may hold digits
// only.
test.each([
  [{ plans: [plan, plan] }, '版本信息与当前社群不匹配或不完整'],
  [{ communityId: 'other' }, '版本信息与当前社群不匹配或不完整'],
  [{ plans: [{ ...plan, storageBytes: null }] }, '版本存储额度未提供'],
  [{ plans: [{ ...plan, cdnTrafficBytes: '1e9' }] }, '资源额度格式不可用'],
  [{ annualTerm: { ...annualTerm, automaticDebit: true } }, '版本有效期或扣费规则未确认'],
  [{ annualTerm: { ...annualTerm, expiresAt: annualTerm.startsAt } }, '版本有效期或扣费规则未确认'],
])('the plans are refused, case %#', (change, sentence) => {
  expect(() => validateResourceWorkspace({ ...workspace, ...change }, communityId)).toThrow(sentence);
});

test('a term is told in Beijing time, and the places left are never negative', () => {
  expect(termLines({ ...revoked, automaticDebit: false })[0]).toBe(
    '有效期：2026/1/2 00:05:00 至 2027/1/2 00:05:00（北京时间） · 权益已回收；不自动扣费',
  );
  const overfull = validateAllocation({ ...allocation, memberLimit: 1, baseMemberLimit: null }, communityId);
  expect(allocationLines(overfull)).toContain('版本包含成员 不限 · 剩余成员名额 0');
});
