/*
 * Exercises the CSV writer, the log and analytics text, the reply checks and the access check
 * directly, without rendering a screen. The tests share small sample replies and vary them a
 * little to hit one rule at a time. The CSV is parsed back by a separate library, so the
 * assertions concern cells and not raw text.
 */
import { parse } from 'csv-parse/sync';
import { expect, test } from 'vitest';

import { testReader } from '../../core/testing/replies';
import { auditRiskLabel } from './auditLabels';
import { memberExportCsv } from './memberExportCsv';
import { analyticsLines, readLogPage } from './recordLines';
import { assertCommunityReportAccess, CommunityReportAccessError } from './recordRights';
import {
  MemberEventScopeError,
  verifyCommunityAnalytics,
  verifyCommunityAuditPage,
  verifyIOSMemberEventPage,
} from './recordVerifiers';

const createdAt = '2026-03-01T08:00:00Z';
const row = {
  userId: 'a',
  nickname: '甲',
  phoneCountryCode: '+86',
  phone: '138',
  role: 'creator',
  status: 'left',
  joinedAt: createdAt,
  expiresAt: null,
};

// The second case starts with a full-width space, which doesn't shield the plus sign from being
// escaped. The last has quotes and a line break that must survive unchanged.
test.each([
  ['=1+1', "'=1+1"],
  ['　 +1', "'　 +1"],
  ['\t甲', "'\t甲"],
  ['\t=甲', "'\t=甲"],
  ['说"好",\r\n再见', '说"好",\r\n再见'],
])('a spreadsheet reads the nickname %j as text', (nickname, cell) => {
  // The first parsed row is the header, hence the skipped element. The dialling code gains an
  // apostrophe as well, because `+86` starts like a formula.
  const [, cells] = parse(memberExportCsv([{ ...row, nickname }]), { bom: true });
  expect(cells).toEqual(['a', cell, "'+86", '138', '讲师', createdAt, '', '已退出']);
});

// The last case has 2600 nicknames of 4096 characters, 10,649,600 in all. That is just over the
// limit of 10,485,760, while each nickname is still at its allowed maximum.
test.each<[string, unknown, string]>([
  ['a page', { items: [] }, '导出记录过多或格式不正确'],
  ['too many rows', Array(50_001).fill(row), '导出记录过多或格式不正确'],
  ['one member twice', [row, { ...row, userId: 'A' }], '成员导出数据格式不正确'],
  ['a zero character', [{ ...row, phone: '1\0' }], '成员导出数据格式不正确'],
  [
    'too much text',
    Array.from({ length: 2600 }, (_, i) => ({ ...row, userId: `${i}`, nickname: '字'.repeat(4096) })),
    '导出文件过大，请联系管理员缩小范围',
  ],
])('%s makes no file', (_, rows, sentence) => expect(() => memberExportCsv(rows)).toThrow(sentence));

const deed = {
  id: '1',
  communityId: 'c',
  actorNickname: '甲',
  createdAt,
  action: 'community.member.updated',
};

// The phone number and the status `guest` must not appear in the details, though both are in the
// snapshots.
test('a log shows only the fields that may be shown', () => {
  const items = [
    {
      ...deed,
      action: 'community.members.exported',
      reason: null,
      before: { phone: '138' },
      after: { rowCount: 120 },
    },
    { ...deed, reason: '帮忙', before: { role: 'admin', status: 'guest' } },
  ];
  expect(readLogPage({ items }, 'audit').items).toMatchObject([
    { action: '导出成员敏感资料', risk: '高风险', target: '相关内容', details: '修改后：\n导出记录数：120' },
    { risk: '需关注', details: '帮忙\n修改前：\n身份角色：管理员' },
  ]);
  expect(['community.membership.joined', ' '].map(auditRiskLabel)).toEqual(['普通', '暂未分类']);
});

const figures = {
  communityId: 'c',
  periodDays: 30,
  generatedAt: createdAt,
  overview: { activeMembers: 12_345 },
  rmb: { netMinor: -5 },
  diamonds: {},
  resources: { storageQuotaBytes: 2 ** 30 },
};
const linesOf = (reply: unknown) => analyticsLines(verifyCommunityAnalytics(reply, 'c', 30));

test('figures that are missing say so, and those of another period are refused', () => {
  expect(linesOf(figures)).toEqual(
    expect.arrayContaining(['有效成员：12,345', '净额：-¥0.05', '推广佣金：暂不可用', '存储额度：1.0 GiB']),
  );
  expect(() => linesOf({ ...figures, periodDays: 90 })).toThrow('统计时段尚未确认，请重新读取');
});

test('the verifiers refuse pages that are short or about somebody else', async () => {
  // `C` here and `M` below differ in case from the IDs asked for, so the first check also shows
  // that case is ignored.
  const scope = { version: 1, communityId: 'C', memberUserId: 'm' };
  const page = {
    page: 2,
    pageSize: 10,
    total: 11,
    scope,
    items: [{ ...deed, memberUserId: 'M', memberNickname: '' }],
  };
  const verify = (change: object, member: string | null = 'm') =>
    verifyIOSMemberEventPage({ ...page, ...change }, 'c', member, 2, 10);
  expect(verify({})).toEqual(page);
  // Page 2 may be empty with a total of 10, since page 1 holds all ten. The unchanged total of 11
  // makes the same empty page fail on the next line.
  expect(verify({ items: [], total: 10 }).items).toEqual([]);
  expect(() => verify({ items: [] })).toThrow(MemberEventScopeError);
  expect(() => verify({}, null)).toThrow(MemberEventScopeError);
  verifyCommunityAuditPage(page, 'c', 2, 10, 'COMMUNITY.member');
  expect(() => verifyCommunityAuditPage(page, 'c', 2, 10, 'community.plan')).toThrow(
    '审计记录不属于当前社群或筛选条件',
  );
  expect(() => verifyCommunityAuditPage(page, 'c', 1, 10, '')).toThrow('审计页码或记录数量尚未确认');
  const context = { accountId: 'a', communityId: 'c', onRefreshAccess: async () => null };
  await expect(
    assertCommunityReportAccess(context, 'audit', new AbortController().signal, () => true),
  ).rejects.toThrow(CommunityReportAccessError);
});

testReader('the exported members', memberExportCsv, [row]);
testReader('the figures of the records screen', linesOf, {
  ...figures,
  courses: [{ title: '课', learnerCount: 1 }],
  trend: [{ date: '2026-03-01' }],
});
testReader('a log', (reply) => readLogPage(reply, 'audit').items, {
  items: [{ ...deed, reason: '帮忙', after: { role: 'admin' } }],
});
