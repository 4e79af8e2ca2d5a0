/*
 * Checks that the management screen offers what the sandbox lets the same account do. The large
 * table rearranges the community, reads the access context, compares the menu, opens the pages one
 * by one and then sends the requests directly, past the screens. The other tests follow the back
 * buttons one step up and try the console in `ManagementScreen`, including its switch between
 * communities.
 */
import { cleanup, render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import type { Community } from '../../../sandbox/world/communities';
import { apiRequest } from '../../core/api';
import { fieldsOf } from '../../core/request/apiError';
import { press } from '../../core/testing/hands';
import { androidManagementEntries } from '../../navigation/managementEntries';
import { ManagementScreen } from '../console/ManagementAndroid';
import { connectManager } from '../testing/connectManager';
import { AndroidManagementScreen } from './AndroidManagementScreen';

/** Under the community's path. A write has no body, so one that is let in is refused only for that. */
const REQUESTS = {
  posts: 'GET posts/manage/page',
  comments: 'GET comments/manage/page',
  reports: 'GET reports',
  applications: 'GET join-applications/page',
  events: 'GET member-events',
  roster: 'GET members/query',
  memberState: 'GET members/{member}/change-state',
  memberChange: 'POST members/{member}/changes',
  plan: 'GET plan',
  quota: 'GET resources',
  addOns: 'GET resources/entitlements/page',
  batches: 'GET redemption-codes/batches/page',
  newBatch: 'POST redemption-codes/batch-operations',
  disableCode: 'POST redemption-codes/codes/any/disable-operations',
  analytics: 'GET analytics?days=30',
  export: 'GET members/export',
  redeemed: 'GET redemption-codes/records/page',
  settings: 'PATCH settings',
  audit: 'GET audit',
  promoters: 'GET growth/promoters/page',
  rules: 'GET growth/config',
  periods: 'GET growth/contribution/periods/page',
};

/** The pages that read as soon as they open, with the entry that they lie behind and their request. */
const PAGES = {
  community: ['社群资料', 'GET /communities/{id}'],
  members: ['社群成员', 'GET /communities/{id}/members/query'],
  'members|applications': ['社群成员', 'GET /communities/{id}/join-applications/page'],
  'members|records': ['社群成员', 'GET /communities/{id}/member-events'],
  resources: ['云资源与扩容', 'GET /communities/{id}/plan'],
  content: ['内容管理', 'GET /communities/{id}/posts/manage/page'],
  growth: ['推广与激励', 'GET /communities/{id}/growth/config'],
  'growth|contributions': ['推广与激励', 'GET /communities/{id}/growth/contribution/periods/page'],
  redemptions: ['兑换码管理', 'GET /communities/{id}/redemption-codes/batches/page'],
  'creation-codes': ['创建码管理', 'GET /creation-codes/mine/page'],
  analytics: ['经营数据中心', 'GET /communities/{id}/analytics'],
  'settings|audit': ['经营审计', 'GET /communities/{id}/audit'],
} as const;

/**
 * Changes the world before the access context is read. `member` is the membership of the signed-in
 * account. The result is ignored, so an arrow function may simply return an assignment.
 */
type Arrange = (community: Community, member: Community['members'][number]) => unknown;
const adminWith =
  (capability: string): Arrange =>
  ({ members }, member) => {
    // Ownership passes to another member first, so that the community still has an owner once the
    // signed-in member is only an admin.
    members[1]!.role = 'owner';
    Object.assign(member, { role: 'admin', capabilities: [capability] });
  };

/**
 * The order matters as well: the labels found on the screen are joined in their order there and
 * compared as one string.
 */
const EVERY_ENTRY =
  '社群资料 社群成员 权限管理 云资源与扩容 内容管理 活动经营 课程经营 收款开通 财务与结算 发票管理 推广与激励 兑换码管理 创建码管理 退款审核 经营数据中心 经营审计';

/** What every member of an active community may read. */
const OPEN = 'rules periods';

// `admitted` follows the order of `REQUESTS`, in which the names are collected. With
// `content.manage` these are `posts`, `comments` and `reports`, and then the two of `OPEN`.
test.each<[who: string, arrange: Arrange, entries: string, admitted: string]>([
  ['the owner', () => {}, EVERY_ENTRY, Object.keys(REQUESTS).join(' ')],
  ['an admin for settings', adminWith('community.settings.manage'), '社群资料', OPEN],
  [
    'an admin for members',
    adminWith('members.manage'),
    '社群成员 权限管理',
    `applications events roster memberState memberChange ${OPEN}`,
  ],
  ['an admin for content', adminWith('content.manage'), '内容管理', `posts comments reports ${OPEN}`],
  ['an admin for activities', adminWith('activity.manage'), '活动经营', OPEN],
  ['an admin for courses', adminWith('course.manage'), '课程经营', OPEN],
  ['an admin for the merchant', adminWith('merchant.open'), '收款开通', OPEN],
  [
    'an admin for money',
    adminWith('finance.manage'),
    '云资源与扩容 财务与结算 发票管理 退款审核 经营数据中心',
    `plan quota addOns analytics ${OPEN}`,
  ],
  [
    'an admin for growth',
    adminWith('growth.manage'),
    '推广与激励 兑换码管理 经营数据中心',
    `batches newBatch disableCode analytics ${OPEN}`,
  ],
  ['an admin for exports', adminWith('data.export'), '经营数据中心', `analytics export redeemed ${OPEN}`],
  ['an admin who only publishes', adminWith('content.publish'), '', OPEN],
  ['a member', (_, member) => Object.assign(member, { role: 'member', capabilities: [] }), '', OPEN],
  ['a stranger', ({ members }) => members.shift(), '', ''],
  ['the owner of a suspended community', (community) => (community.status = 'suspended'), '', ''],
])(
  '%s sees their entries, and only their requests leave and are answered',
  async (_, arrange, entries, admitted) => {
    const { community, owner, readAccess, sent, scope, world } = await connectManager();
    // This must come before `readAccess`, or the screen would judge by the owner's rights. The
    // account ID and token in `scope` are already taken, so a stranger is still signed in after
    // their membership has been removed.
    arrange(community, owner);
    const props = { ...scope, access: await readAccess(), navigate: vi.fn(), commerceFeaturesEnabled: true };
    const { rerender } = render(<AndroidManagementScreen {...props} target={community.id} />);
    const labels: string[] = androidManagementEntries.map(({ label }) => label);
    // The back button is among these too, which is why only the labels of entries are compared.
    const shown = screen.getAllByRole('button').map((row) => row.getAttribute('aria-label') ?? '');
    expect(shown.filter((label) => labels.includes(label)).join(' ')).toBe(entries);

    for (const [place, [entry, route]] of Object.entries(PAGES)) {
      // The place follows the community ID, so `members|records` becomes `{id}|members|records`,
      // with the real ID in front.
      rerender(<AndroidManagementScreen {...props} target={`${community.id}|${place}`} />);
      // This looks for the label within the joined string, which works as long as no label is part
      // of another. The request may leave only after the render, hence the wait.
      if (entries.includes(entry)) await waitFor(() => expect(sent(route)).not.toEqual([]));
      else expect([screen.getByText('未获得授权，请联系管理员或社群主'), ...sent(route)]).toHaveLength(1);
    }
    // With the screens unmounted, the direct requests below run without any page beside them.
    cleanup();

    const letIn: string[] = [];
    for (const [name, request] of Object.entries(REQUESTS)) {
      // `GET members/{member}/change-state` yields the method `GET` and a path with the ID of
      // `zhou` in it. Requests without the placeholder pass through the replacement unchanged.
      const [method, path] = request.replace('{member}', world.accounts.zhou.id).split(' ');
      // Every success is noted as 200, since only being let in or refused matters here.
      const status = await apiRequest(`/communities/${community.id}/${path}`, { method }, scope.token).then(
        () => 200,
        (failure: unknown) => fieldsOf(failure).status,
      );
      // This guards the line below, which takes anything but 403 as let in. A 404 from a mistyped
      // path fails here instead of counting as a right.
      expect(method === 'GET' ? [200, 403] : [400, 428, 403], name).toContain(status);
      if (status !== 403) letIn.push(name);
    }
    expect(letIn.join(' ')).toBe(admitted);
  },
);

// `above` is what follows the community ID in the expected target; without it, `navigate` must
// receive the route alone. From `|content|reports` the way leads to `{id}|content`. The audit
// leads to `|settings` here, as no earlier route names the menu. `|community|audit` joins an entry
// to the view of another one and is expected to end at the account.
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
  // The whole list of calls is compared, so a second navigation from one press would fail too.
  expect(navigate.mock.calls).toEqual([above === undefined ? [route] : [route, community.id + above]]);
});

test('the earlier console keeps the audit for the owner, and switches only to a community that became current', async () => {
  const { community, owner, readAccess, world } = await connectManager();
  const { hiking } = world.communities;
  const inHiking = hiking.members.find(({ accountId }) => accountId === owner.accountId)!;
  // The account that owns the first community has just two capabilities in this one, so the
  // console has to judge by the community it shows.
  Object.assign(inHiking, { role: 'admin', capabilities: ['data.export', 'merchant.manage'] });
  const navigate = vi.fn();
  // The first selection is answered with `false`, later ones with `true`. `hiking` is pressed
  // twice below, yet only the second press may navigate, which makes three calls out of four
  // presses.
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
  // The first run of Han characters is taken from each button, so other characters around a label
  // do not count. The list is complete: 经营审计 and 自主收款商户, both pressed in the first community, must
  // be absent here.
  expect(screen.getAllByRole('button').map((row) => /[\p{Script=Han}]+/u.exec(row.textContent)?.[0])).toEqual(
    ['兑换码管理', '经营数据中心'],
  );
  rerender(<ManagementScreen {...props} communityId={world.communities.garden.id} />);
  // `getByText` throws when nothing matches, so the call is itself the assertion.
  screen.getByText('当前账号没有可管理的社群。经营入口不会向普通用户展示。');
});
