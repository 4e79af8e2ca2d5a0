import { render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import type { Community } from '../../../sandbox/world/communities';
import { apiRequest } from '../../core/api';
import { fieldsOf } from '../../core/request/apiError';
import { press } from '../../core/testing/hands';
import { androidManagementEntries } from '../../navigation/managementEntries';
import { ManagementScreen } from '../console/ManagementAndroid';
import { connectManager } from '../testing/connectManager';
import { AndroidManagementScreen } from './AndroidManagementScreen';

const READS = {
  posts: 'posts/manage/page',
  comments: 'comments/manage/page',
  reports: 'reports',
  applications: 'join-applications/page',
  events: 'member-events',
  analytics: 'analytics?days=30',
  audit: 'audit',
  export: 'members/export',
};

/** The pages that read as soon as they open, with the request that only they make. */
const PAGES = {
  content: ['posts', 'GET /communities/{id}/posts/manage/page'],
  'members|records': ['events', 'GET /communities/{id}/member-events'],
  analytics: ['analytics', 'GET /communities/{id}/analytics'],
  'settings|audit': ['audit', 'GET /communities/{id}/audit'],
} as const;

type Arrange = (community: Community, member: Community['members'][number]) => unknown;
const adminWith =
  (capability: string): Arrange =>
  (_, member) =>
    Object.assign(member, { role: 'admin', capabilities: [capability] });

const EVERY_ENTRY =
  '社群资料 社群成员 权限管理 云资源与扩容 内容管理 活动经营 课程经营 收款开通 财务与结算 发票管理 推广与激励 兑换码管理 创建码管理 退款审核 经营数据中心 经营审计';

test.each<[who: string, arrange: Arrange, entries: string, reads: string]>([
  ['the owner', () => {}, EVERY_ENTRY, Object.keys(READS).join(' ')],
  ['an admin for settings', adminWith('community.settings.manage'), '社群资料', ''],
  ['an admin for members', adminWith('members.manage'), '社群成员 权限管理', 'applications events'],
  ['an admin for content', adminWith('content.manage'), '内容管理', 'posts comments reports'],
  ['an admin for activities', adminWith('activity.manage'), '活动经营', ''],
  ['an admin for courses', adminWith('course.manage'), '课程经营', ''],
  ['an admin for the merchant', adminWith('merchant.open'), '收款开通', ''],
  [
    'an admin for money',
    adminWith('finance.manage'),
    '云资源与扩容 财务与结算 发票管理 退款审核 经营数据中心',
    'analytics',
  ],
  ['an admin for growth', adminWith('growth.manage'), '推广与激励 兑换码管理 经营数据中心', 'analytics'],
  ['an admin for exports', adminWith('data.export'), '经营数据中心', 'analytics export'],
  ['an admin who only publishes', adminWith('content.publish'), '', ''],
  ['a member', (_, member) => Object.assign(member, { role: 'member', capabilities: [] }), '', ''],
  ['a stranger', ({ members }) => members.shift(), '', ''],
  ['the owner of a suspended community', (community) => (community.status = 'suspended'), '', ''],
])(
  '%s sees their entries, and only their requests leave and are answered',
  async (_, arrange, entries, reads) => {
    const { community, owner, readAccess, sent, scope } = await connectManager();
    arrange(community, owner);
    const props = { ...scope, access: await readAccess(), navigate: vi.fn(), commerceFeaturesEnabled: true };
    const { rerender } = render(<AndroidManagementScreen {...props} target={community.id} />);
    const labels: string[] = androidManagementEntries.map(({ label }) => label);
    const shown = screen.getAllByRole('button').map((row) => row.getAttribute('aria-label') ?? '');
    expect(shown.filter((label) => labels.includes(label)).join(' ')).toBe(entries);

    for (const [place, [read, route]] of Object.entries(PAGES)) {
      rerender(<AndroidManagementScreen {...props} target={`${community.id}|${place}`} />);
      if (reads.includes(read)) await vi.waitFor(() => expect(sent(route)).not.toEqual([]));
      else expect([screen.getByText('未获得授权，请联系管理员或社群主'), ...sent(route)]).toHaveLength(1);
    }

    const answered: string[] = [];
    for (const [name, path] of Object.entries(READS)) {
      await apiRequest(`/communities/${community.id}/${path}`, {}, scope.token).then(
        () => answered.push(name),
        (failure: unknown) => expect(fieldsOf(failure).status).toBe(403),
      );
    }
    expect(answered.join(' ')).toBe(reads);
  },
);

test.each([
  ['', '返回我的', ['account']],
  ['|analytics', '返回社群管理', ['management', '']],
  ['|members|records', '返回社群管理', ['management', '|members']],
  ['|settings|audit', '返回社群管理', ['management', '|settings']],
  ['|content|reports', '返回', ['management', '|content']],
  ['|community|audit', '返回我的', ['account']],
])('back from "%s" leads one step up', async (place, label, [route, above]) => {
  const { community, readAccess, scope } = await connectManager();
  const navigate = vi.fn();
  const props = { ...scope, access: await readAccess(), navigate, commerceFeaturesEnabled: true };
  render(<AndroidManagementScreen {...props} target={community.id + place} />);
  await press(screen.getByRole('button', { name: label }));
  expect(navigate.mock.calls).toEqual([above === undefined ? [route] : [route, community.id + above]]);
});

test('the earlier console keeps the audit for the owner, and switches only to a community that became current', async () => {
  const { community, owner, readAccess, world } = await connectManager();
  const { hiking } = world.communities;
  const inHiking = hiking.members.find(({ accountId }) => accountId === owner.accountId)!;
  Object.assign(inHiking, { role: 'admin', capabilities: ['data.export', 'merchant.manage'] });
  const navigate = vi.fn();
  const onSelectCommunity = vi.fn(async () => true).mockResolvedValueOnce(false);
  const props = { access: await readAccess(), navigate, onSelectCommunity };
  const { rerender } = render(<ManagementScreen {...props} />);
  for (const name of ['经营审计', '自主收款商户', hiking.name, hiking.name]) await press(name);
  expect(navigate.mock.calls).toEqual([
    ['communityAudit', community.id],
    ['merchant', undefined],
    ['management', hiking.id],
  ]);

  rerender(<ManagementScreen {...props} communityId={hiking.id} />);
  expect(screen.getAllByRole('button').map((row) => /[\p{Script=Han}]+/u.exec(row.textContent)?.[0])).toEqual(
    ['兑换码管理', '经营数据中心'],
  );
  rerender(<ManagementScreen {...props} communityId={world.communities.garden.id} />);
  screen.getByText('当前账号没有可管理的社群。经营入口不会向普通用户展示。');
});
