/*
 * Exercises the members part of the community settings: paging and searching, editing a profile,
 * losing the right to manage, and inviting. `openMembers` renders it with a real navigation state
 * and a dialog host, and returns the sandbox's community object. Tests change that object directly
 * to make the server's state move on while the screen still shows the old one. What matters then
 * is whether the screen notices at its next request, and what it takes off the display.
 */
import { act, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { createAndroidNavigationState } from '../navigation/createAndroidNavigationState';
import { isEnabled, press, type } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import { AndroidNavigationContext } from '../../navigation/navigationContext';
import type { Navigate } from '../../navigation/routes';
import { copiedTexts } from '../../platform/clipboard.node';
import { sharedContents, willShare } from '../../platform/shareSheet.node';
import { DialogHost } from '../../ui/DialogHost';
import { CommunitySettingsScreen } from '../../management/settings/CommunitySettingsScreen';

async function openMembers(nickname = '林小满') {
  const sandbox = connectSandbox();
  const community = sandbox.world.communities.reading;
  // The 28 bring the total to the 40 in the heading, enough for two pages. It has to be set before
  // the render, as the first read already shows the count.
  community.otherMembers = 28;
  const shellAsks = vi.fn(async () => false);
  const navigation = createAndroidNavigationState(shellAsks);
  navigation.synchronize('scope', { screen: 'communityMembers', entityId: community.id });
  const navigate: Navigate = (to, entityId) => void navigation.move({ screen: to, entityId }, () => {});
  const token = await sandbox.signIn(sandbox.world.accounts.named(nickname));
  render(
    <AndroidNavigationContext value={navigation}>
      <CommunitySettingsScreen membersOnly token={token} communityId={community.id} navigate={navigate} />
      <DialogHost />
    </AndroidNavigationContext>,
  );
  await screen.findByText('共 40 位成员 · 第 1 页');
  return { ...sandbox, community, navigation, shellAsks };
}

async function openProfile(nickname: string) {
  await press(await screen.findByLabelText(`查看成员 ${nickname}`));
  await screen.findByText('角色与称谓');
}

test('pages turn with the filters of the last search, not with what was typed since', async () => {
  await openMembers();
  // Typed but not searched for, so the next page still counts 40 members. Only the query button
  // applies the text, and it starts again at page 1 with a single match.
  type('搜索昵称、编号或手机号', '周一');
  await press('下一页');
  await screen.findByText('共 40 位成员 · 第 2 页');
  expect(isEnabled('下一页')).toBe(false);
  await press('查询成员');
  await screen.findByText('共 1 位成员 · 第 1 页');
  await press('黑名单');
  await press('查询成员');
  await screen.findByText('没有符合条件的成员。');
});

test("the phone's back button asks about an edited profile, and leaving it asks only once", async () => {
  const { navigation, shellAsks } = await openMembers();
  await openProfile('周一宁');
  await press('推广员');
  // The profile's own dialog has to take this step, and the shell's question must stay silent.
  // After the later choice to discard, the route changes at once, so the shell doesn't ask the
  // same thing again.
  await act(async () =>
    navigation.back(
      { screen: 'management' },
      () => {},
      () => {},
    ),
  );
  await press('继续编辑');
  screen.getByText('选择：推广员');
  await press('查看成员操作记录');
  await press('放弃修改');
  expect(navigation.currentRoute().screen).toBe('memberEvents');
  expect(shellAsks).not.toHaveBeenCalled();
});

test("a manager can't change an admin, and sees nothing once the right is gone", async () => {
  const { community, world } = await openMembers('沈砚秋');
  await openProfile('沈砚秋');
  await screen.findByText('社群主不能在此修改；调整管理员需要社群主授权。');
  // Takes the right away in the sandbox alone. The open profile can't know of it until it checks
  // again, and then names, count and invitation must all disappear.
  community.members.find(({ accountId }) => accountId === world.accounts.named('沈砚秋').id)!.capabilities =
    [];
  await press('重新核对成员');
  await screen.findByText('成员管理');
  await screen.findAllByText('未获得授权，请联系管理员或社群主');
  expect(screen.queryByText(/沈砚秋|位成员|邀请入群/)).toBeNull();
});

test('an invitation whose terms changed is shown again before it goes anywhere', async () => {
  const { community, faults } = await openMembers();
  await press('邀请入群');
  await screen.findByText('免费直接加入，仍需本人确认');
  // The fee goes from free to 990 minor units, ¥9.90, after the terms were shown. The first
  // attempt to pass the invitation on finds the difference, shows the new terms and copies
  // nothing; the next attempt may go ahead.
  community.joinFeeMinor = 990;
  await press('复制邀请链接');
  await screen.findByText('入群条件已变化，请核对后再次操作。');
  expect(copiedTexts).toEqual([]);

  // A dismissed share sheet still received the content, so the message is recorded with the new
  // fee even though the screen reports the sharing as cancelled.
  willShare('dismissed');
  await press('分享邀请');
  await screen.findByText('已取消分享。');
  const link = `https://www.zentrova.example/communities/${community.id}`;
  expect(sharedContents).toEqual([{ message: `城南读书会\n付费加入：¥9.90；以实际入群确认页为准\n${link}` }]);

  // A refusal has to clear what was read earlier, terms and member count alike, and not merely add
  // an error to it.
  faults.once('GET /communities/{id}', { refuse: 403 });
  await press('刷新邀请信息');
  await screen.findByText('未获得授权，请联系管理员或社群主');
  expect(screen.queryByText(/位成员|付费加入/)).toBeNull();
});
