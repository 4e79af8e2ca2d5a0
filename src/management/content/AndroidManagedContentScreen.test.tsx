/*
 * Exercises the content editor and the report review as a manager meets them, against a simulated
 * community. Most of the work is shared by `editDraft`, which opens a draft and leaves a
 * half-finished title in it. The editor tests then change something on the server and use
 * `leaveAndReturn` to make the screen load again. The last test covers the moderation screen on
 * its own.
 */
import { act, fireEvent, render, screen, within } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { answer, press } from '../../core/testing/hands';
import { drawLowRows } from '../../core/testing/lowRows';
import { setAppState } from '../../platform/appLifecycle.node';
import { ModerationScreen } from '../moderation/ModerationScreen';
import { connectManager } from '../testing/connectManager';
import { AndroidManagedContentScreen } from './AndroidManagedContentScreen';

drawLowRows();

/**
 * Matches the title before and after the edit, so the same lookup serves the setup and the checks.
 */
const titleField = () => screen.findByDisplayValue<HTMLInputElement>(/冬天的共读书单|改了一半/);

/**
 * Each state change has its own `act`, so React handles the background state before the return.
 */
function leaveAndReturn() {
  act(() => setAppState('background'));
  act(() => setAppState('active'));
}

/**
 * The title field is read-only at first, so the change waits until it accepts input. The manager
 * is returned to let a test alter the server behind the open editor.
 */
async function editDraft() {
  const manager = await connectManager();
  render(
    <AndroidManagedContentScreen
      {...manager.scope}
      contextVersion="1"
      navigate={vi.fn()}
      onBack={vi.fn()}
      onReports={vi.fn()}
    />,
  );
  await press('冬天的共读书单（还在挑）');
  await press('编辑与发布草稿');
  await vi.waitFor(async () => expect((await titleField()).readOnly).toBe(false));
  fireEvent.change(await titleField(), { target: { value: '改了一半' } });
  return manager;
}

test('the editor keeps its input through a failed reload, and can still be left', async () => {
  const { faults } = await editDraft();
  // The fault applies once: the reload on return fails, while the later press on 重新加载 succeeds.
  faults.once('GET /communities/{id}/posts/manage/page', { refuse: 500 });
  leaveAndReturn();
  await screen.findByRole('button', { name: '重新加载' });
  expect(screen.queryByRole('button', { name: '保存修改' })).toBeNull();
  expect((await titleField()).value).toBe('改了一半');

  // The phone's back button calls the same step as this hidden one.
  await press(screen.getByLabelText('返回内容记录'));
  await answer('继续编辑');
  await press('重新加载');
  await screen.findByRole('button', { name: '保存修改' });
  expect((await titleField()).value).toBe('改了一半');
});

test('the editor stays open on a post that newer ones push off the list', async () => {
  const { world } = await editDraft();
  // The early date makes this draft older than the other posts, which moves it off the page the
  // editor reloads.
  world.unpublishedPosts.find(({ title }) => title.startsWith('冬天'))!.createdAt = '2020-01-01T00:00:00Z';
  leaveAndReturn();
  await screen.findByRole('button', { name: '保存修改' });
  expect((await titleField()).value).toBe('改了一半');

  await press(screen.getByLabelText('返回内容记录'));
  await answer('放弃并离开');
  await screen.findByText('当前 · 全部帖子');
});

test('a lost right closes the editor and the record', async () => {
  const { owner } = await editDraft();
  // The right is withdrawn on the server alone, so the screen learns of it when it loads again.
  owner.capabilities = [];
  leaveAndReturn();
  await screen.findByText('内容管理权限已变化，请重新进入当前社群');
  await vi.waitFor(() => expect(screen.queryByDisplayValue('改了一半')).toBeNull());
  expect(screen.queryByText(/冬天的共读书单/)).toBeNull();
});

test('a report of a later page is reviewed once, after a yes, and its comment is hidden', async () => {
  const { scope, sent, world } = await connectManager();
  const oldest = world.reports[0]!;
  const hiddenBefore = world.hiddenComments.length;
  render(<ModerationScreen {...scope} navigate={vi.fn()} />);
  const target = new RegExp(`目标 ${oldest.targetId.slice(0, 8)}`);
  // The card is looked up anew each time, because a render may have replaced the elements found
  // before.
  const card = async () => within((await screen.findByText(target)).parentElement!);
  // A cancelled question must send nothing. The second press is confirmed, and the later check
  // expects exactly one POST.
  await press((await card()).getByText('成立并隐藏'));
  await answer('取消');
  expect(sent('POST')).toEqual([]);
  await press((await card()).getByText('成立并隐藏'));
  await answer('确认');
  await screen.findByText('举报成立，违规内容已隐藏并写入审计');
  expect((await card()).queryAllByRole('button')).toEqual([]);
  expect(sent('POST')).toMatchObject([{ body: { decision: 'resolved', action: 'hide_target' } }]);
  // Comments hidden before the test are skipped, leaving the one this decision has hidden.
  expect(world.hiddenComments.slice(hiddenBefore).map(({ id }) => id)).toEqual([oldest.targetId]);
});
