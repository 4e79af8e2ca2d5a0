/*
 * Tests the report client through a test connection whose replies can be altered, and the page
 * readers, change texts and time format directly. `connect` supplies a client with ready-made
 * reads, `faults` changes a reply and `sent` tells which requests went out. The replies written by
 * hand near the end are the input for `testReader`.
 */
import { expect, test, vi } from 'vitest';

import { apiRequest } from '../../core/api';
import { testReader } from '../../core/testing/replies';
import { connectManager } from '../testing/connectManager';
import { auditChanges } from './auditChanges';
import { readCommunityAnalytics } from './communityAnalytics';
import { type CommunityReportsClient, createCommunityReportsClient } from './createCommunityReportsClient';
import { readAuditPage, readMemberEventPage } from './historyPage';
import { communityReportDate } from './reportFormats';

const ID = '11111111-1111-4111-8111-111111111111';
const INCOMPLETE = '经营记录暂不完整，请重新加载';
const DOUBTFUL = '暂时无法确认这些记录，请稍后再试';

/**
 * The keys are also the last part of each endpoint's path, so one name both starts a read and
 * addresses the fault set for it.
 */
const READS = {
  // The 90 days asked for here are why a reply with a `periodDays` of 30 is refused below.
  analytics: (client: CommunityReportsClient) => client.analytics(90),
  'member-events': (client: CommunityReportsClient, member: string) =>
    client.history('members', member, 1, 10),
  audit: (client: CommunityReportsClient) => client.history('audit', 'community.member', 1, 10),
};

/**
 * `isCurrent` stays true, so no read fails because the account has changed. Passing
 * `onSessionExpired` also makes the client use its wrapped sender, which is the one that reports a
 * 401.
 */
async function connect() {
  const manager = await connectManager();
  const onSessionExpired = vi.fn();
  const config = { ...manager.scope, request: apiRequest, isCurrent: () => true, onSessionExpired };
  const client = createCommunityReportsClient(config, manager.community.id);
  const read = (report: keyof typeof READS) => READS[report](client, manager.world.accounts.zhou.id);
  return { ...manager, read, onSessionExpired };
}

// Each row gives the report, the field to alter, its new value and the message expected. Faults in
// member events share one message, because the page reader turns its failures into the scope
// error. The messages that differ come from checks with wording of their own: the id check for
// `x`, and the list check that runs before the audit's shape is read.
test.each<[keyof typeof READS, string, unknown, string]>([
  ['analytics', 'periodDays', 30, INCOMPLETE],
  ['analytics', 'trend', [], INCOMPLETE],
  ['analytics', 'trend.0.date', '2026-02-30', INCOMPLETE],
  ['analytics', 'rmb.grossMinor', -1, INCOMPLETE],
  ['analytics', 'courses.0.courseId', 'x', '内容标识无效，请重新进入'],
  ['member-events', 'scope.memberUserId', null, DOUBTFUL],
  ['member-events', 'items.0.memberUserId', ID, DOUBTFUL],
  ['member-events', 'items.0.action', 'community.plan.activated', DOUBTFUL],
  ['member-events', 'items.0.id', 'x', DOUBTFUL],
  ['audit', 'items.0.communityId', ID, INCOMPLETE],
  ['audit', 'page', 2, INCOMPLETE],
  ['audit', 'items', [], '内容信息暂不完整，请重新加载'],
])('%s with %s = %j is refused', async (report, change, to, sentence) => {
  const { read, faults } = await connect();
  // The unaltered reply has to pass first. Otherwise the refusal below might come from something
  // other than the one change.
  await read(report);
  faults.once(`GET /communities/{id}/${report}`, { change, to });
  await expect(read(report)).rejects.toThrow(sentence);
});

// The owner's rights change between reads on the same client, so an answer kept from an earlier
// read would show up here.
test('the right is proved before each read, and an expired session is reported', async () => {
  const { read, owner, sent, faults, onSessionExpired } = await connect();
  // The audit goes by role and still opens without capabilities, while the figures need at least
  // one of three.
  owner.capabilities = [];
  await read('audit');
  await expect(read('analytics')).rejects.toThrow('未获得查看权限，请联系管理员或社群主');
  owner.role = 'admin';
  await expect(read('audit')).rejects.toThrow('经营审计仅向当前社群主开放');
  // The single audit request belongs to the first read. The refused reads stop at the access check
  // and never ask for the report.
  expect(sent('GET /communities/{id}/audit')).toHaveLength(1);
  expect(sent('GET /communities/{id}/analytics')).toEqual([]);
  // The 401 is set on the access request, which precedes the report, and must still reach the
  // callback exactly once.
  faults.once('GET /account/access-context', { refuse: 401 });
  await expect(read('audit')).rejects.toMatchObject({ status: 401 });
  expect(onSessionExpired).toHaveBeenCalledOnce();
});

// The expected lines follow the field table, so `name` comes before `joinFeeMinor` although the
// snapshot has them the other way round. `secret` isn't in the table and leaves no line. The role
// `constructor` checks that a name inherited by plain objects isn't taken for a label.
test.each([
  [{ joinFeeMinor: -1, secret: 'x', name: '新名' }, ['社群名称：新名', '加入费用（分）：数值待确认']],
  [
    { contentColumns: ['共读', 1], role: 'constructor' },
    ['内容栏目：栏目详情待确认', '身份角色：状态待确认'],
  ],
  [
    { permissions: ['data.export', 'x'], includesPhone: false },
    ['包含手机号：否', '个人权限：导出资料、权限待确认'],
  ],
  [
    { permissions: { dataExport: false, memberManage: true, contentManage: 'x' } },
    ['个人权限：成员管理：开启；导出资料：关闭'],
  ],
])('the changes of %j', (snapshot, lines) => {
  const changes = auditChanges({}, snapshot);
  expect(changes.map(({ label, after }) => `${label}：${after}`)).toEqual(lines);
  // The earlier snapshot is empty, so the rows share one text for it and the set shrinks to a
  // single member.
  expect(new Set(changes.map(({ before }) => before))).toEqual(new Set(['未设置']));
});

// 08:05:09 at +08:00 is 00:05 in UTC, with the seconds cut off. A bare date has no time and gets
// the placeholder.
test('times show in UTC', () => {
  expect(['2026-03-01T08:05:09+08:00', '2026-03-01'].map(communityReportDate)).toEqual([
    '2026-03-01 00:05 UTC',
    '时间待确认',
  ]);
});

/**
 * The empty filter asks about no particular member, so the scope in `pageWith` has to carry a null
 * member id.
 */
const query = { communityId: ID, filter: '', page: 1, pageSize: 10 };
const createdAt = '2026-03-01T08:00:00Z';
const deed = { id: ID, communityId: ID, action: 'community.member.updated', actorNickname: '甲', createdAt };
const pageWith = (item: object) => ({
  ...query,
  total: 1,
  items: [{ ...deed, ...item }],
  scope: { version: 1, communityId: ID, memberUserId: null },
});
// With no member asked for, an event's `memberUserId` may be an id or null.
testReader(
  'member events',
  (reply) => readMemberEventPage(reply, query),
  pageWith({ memberNickname: '乙', memberUserId: ID }),
  pageWith({ memberNickname: '乙', memberUserId: null }),
);
/**
 * `before` is null here, which the audit reader treats as an empty snapshot.
 */
const entry = { targetType: 'member', before: null, after: { role: 'admin' } };
testReader(
  'the audit',
  (reply) => readAuditPage(reply, query),
  pageWith({ ...entry, reason: '帮忙' }),
  pageWith({ ...entry, reason: null }),
);
// One day is asked for, so one `trend` row is enough. The reader takes this length although the
// client wouldn't, since only the client keeps to the offered periods. Takings of 0 less refunds
// of 1234 give the net of -1234.
testReader('the figures', (reply) => readCommunityAnalytics(reply, ID, 1), {
  communityId: ID,
  periodDays: 1,
  generatedAt: createdAt,
  overview: {
    activeMembers: 1,
    newMembers: 1,
    exitedMembers: 0,
    publishedPosts: 1,
    courses: 1,
    activities: 1,
  },
  rmb: { paidOrderCount: 0, grossMinor: 0, refundedMinor: 1234, netMinor: -1234 },
  diamonds: { tipCount: 0, diamondAmount: 0, rmbGrossMinor: 0 },
  promotion: { activePromoters: 0, attributedOrderCount: 0, commissionMinor: 0 },
  resources: {
    storageQuotaBytes: 1,
    cdnTrafficQuotaBytes: 1,
    activeEntitlementCount: 0,
    accelerationTier: 'standard',
  },
  courses: [{ courseId: ID, title: '课', learnerCount: 1 }],
  activities: [{ activityId: ID, title: '会', registrationCount: 1, attendedCount: 0 }],
  trend: [{ date: '2026-03-01', joinedMembers: 1, exitedMembers: 0, rmbGrossMinor: 0, diamondAmount: 0 }],
});
