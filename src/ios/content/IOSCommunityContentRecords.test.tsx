import { render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { answer, fill, leaveAndReturn, press } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import { openDialog } from '../../platform/dialogs';
import { setOpenPaths } from '../../platform/shutPaths';
import { unsavedReports } from '../testing/unsavedReports';
import { IOSCommunityContentRecords } from './IOSCommunityContentRecords';

const POSTS = 'GET /communities/{id}/posts/manage/page';
const DENIED = '内容管理权限尚未确认，已隐藏之前读取的内容；请重新核对权限。';

/** A community with two posts, narrowed by a search to the newest. */
async function showNewest() {
  const sandbox = connectSandbox();
  const { posts, communities, unpublishedPosts, deletedContent } = sandbox.world;
  const kept = posts.newestOf(communities.reading.id).slice(0, 2);
  posts.all.splice(0, Infinity, ...kept);
  unpublishedPosts.length = 0;
  deletedContent.posts.length = 0;
  const post = Object.assign(kept[0]!, { title: 'Walden 共读' });
  const onExit = vi.fn();
  const { wrapper, isUnsaved } = unsavedReports();
  render(
    <IOSCommunityContentRecords
      token={await sandbox.signIn()}
      communityId={post.communityId}
      onExit={onExit}
    />,
    { wrapper },
  );
  fill('检索已加载内容', ' wALDEN ');
  await screen.findByText('当前显示 1 / 已加载 2 / 共 2 条');
  return { ...sandbox, onExit, isUnsaved };
}

test('as shipped a post can only be reviewed, and leaving the app closes it', async () => {
  const { sent, onExit } = await showNewest();
  await press('审阅图文');
  await screen.findByText('内容修改尚未开放，可继续审阅与查询原操作。');
  expect(screen.queryByText('更多管理操作')).toBeNull();
  await leaveAndReturn();
  expect(screen.queryByText('内容审阅')).toBeNull();
  await waitFor(() => expect(sent(POSTS)).toHaveLength(2));
  await press('草稿');
  await screen.findByText('已加载内容中没有符合条件的记录');
  await press('返回举报队列');
  expect(onExit).toHaveBeenCalledOnce();
});

test('a deletion asks first, and its result stands in the list', async () => {
  setOpenPaths('all');
  const { sent } = await showNewest();
  await press('审阅图文');
  await press('更多管理操作');
  await press('删除');
  expect(openDialog()).toMatchObject({ title: '确认删除？', message: 'Walden 共读\n删除后不能在此页恢复。' });
  await answer('取消');
  await press('删除');
  await answer('确认');
  await screen.findByText('删除已确认，列表已更新');
  screen.getByText(/ · 已删除$/);
  expect(sent('POST')).toHaveLength(1);
});

test('a reason outlasts leaving the app for its own comment and action, and goes once that is done', async () => {
  setOpenPaths('all');
  const { isUnsaved } = await showNewest();
  await press('社群评论');
  async function openMenu(place = 0): Promise<void> {
    await press((await screen.findAllByText('审阅评论'))[place]!);
    await press('更多管理操作');
  }
  await openMenu();
  await press('隐藏评论');
  fill('内容管理操作原因', '与主题无关');
  await leaveAndReturn();
  expect(isUnsaved()).toBe(true);
  // The next comment that can still be hidden.
  await openMenu(3);
  await press('隐藏评论');
  expect(screen.queryByDisplayValue('与主题无关')).toBeNull();
  await leaveAndReturn();
  await openMenu();
  await press('删除');
  expect(screen.queryByDisplayValue('与主题无关')).toBeNull();
  await press('隐藏评论');
  screen.getByDisplayValue('与主题无关');
  await press('确认隐藏评论');
  await answer('确认');
  await screen.findByText('隐藏评论已确认，列表已更新');
  expect(isUnsaved()).toBe(false);
});

test('a refused action hides all that was read, and can still be looked up with the switch off', async () => {
  setOpenPaths('all');
  const { faults } = await showNewest();
  faults.once('POST /posts/{id}/pin', { refuse: 403 });
  await press('审阅图文');
  await press('更多管理操作');
  await press('置顶');
  await answer('确认');
  await screen.findByText(DENIED);
  expect(screen.queryByText('Walden 共读')).toBeNull();
  setOpenPaths([]);
  await press('重试读取内容');
  await press('审阅图文');
  await press('查询原内容操作');
  await screen.findByText('已读取当前状态；原操作结果仍未知，不会重复提交');
});
