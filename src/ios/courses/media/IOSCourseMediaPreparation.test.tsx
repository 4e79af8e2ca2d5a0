/*
 * Drives the preparation panel through its visible texts against a sandbox server. The tests cover
 * saving and restoring a batch, selecting a library video, and binding one to a lesson. They share
 * openPanel, whose panel function lets a test render the same course again under another version
 * or locked.
 */
import { render, screen, within } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { apiRequest } from '../../../core/api';
import { fill, isEnabled, press } from '../../../core/testing/hands';
import { connectSandbox } from '../../../core/testing/sandbox';
import { willPickFiles } from '../../../platform/documentPicker.node';
import { files } from '../../../platform/files';
import { addFile } from '../../../platform/files.node';
import { setOpenPaths } from '../../../platform/shutPaths';
import type { EditedCourse } from '../editor/model/courseDraft';
import { IOSCourseMediaPreparation } from './IOSCourseMediaPreparation';

const BIND = 'POST /communities/{id}/video-assets/{assetId}/bind';

/**
 * Reads the course through the API, so its chapters and version are those of the sandbox, then
 * opens the panel, which starts closed.
 */
async function openPanel() {
  const sandbox = connectSandbox();
  const { id: courseId, communityId } = sandbox.world.courses.titled('自己动手修旧书');
  const context = {
    token: await sandbox.signIn(),
    accountId: sandbox.world.accounts.lin.id,
    communityId,
    courseId,
  };
  // Stands for the editor's release function, so its calls count the operations that have ended.
  const endGrant = vi.fn();
  const course = (await apiRequest(`/courses/${context.courseId}/manage`, {}, context.token)) as EditedCourse;
  // Only the version differs from the course that was read. Passing undefined for it falls back to
  // the real version.
  const panel = (editVersion = course.editVersion, disabled = false) => (
    <IOSCourseMediaPreparation
      context={context}
      course={{ ...course, editVersion }}
      disabled={disabled}
      onBindingBegin={() => endGrant}
    />
  );
  const shown = render(panel());
  await press('素材库与批量视频准备');
  return { ...sandbox, ...shown, panel, endGrant };
}

/**
 * Looks the button up from the line's parent, because its title is the same for other unselected
 * videos.
 */
async function selectVideo() {
  const line = await screen.findByText(/^熬一碗浆糊 · /);
  await press(line.parentElement!.querySelector('button')!);
}

test('titles and order come back from a saved preparation, unless a file or the course has changed', async () => {
  const { rerender, panel } = await openPanel();
  const uri = addFile('2.mp4', '二');
  willPickFiles([
    { name: '第2课.mp4', content: '二', reported: { uri } },
    { name: '第1课.mp4', content: '一' },
  ]);
  // Lesson 2 is picked first yet listed second, so the wait below also checks the initial order.
  // Moving it up makes the saved order differ from that one.
  await press('选择多个本机视频');
  await screen.findByText('2. 第2课.mp4');
  fill('批量课时标题 2', '开场');
  await press('上移视频 2');
  await press('保存本机准备记录');
  await screen.findByText(/^选择和顺序已保存到本机/);

  // Removing an item changes the panel but not the stored record, so restoring brings both the
  // item and its title back.
  await press('移除准备项 1');
  await press('恢复本机准备记录');
  await screen.findByText('1. 第2课.mp4');
  expect(screen.getByLabelText('批量课时标题 1')).toHaveProperty('value', '开场');

  // The file behind the first item now has other content, so restoring must fail and leave the
  // list as it was after the removal.
  await press('移除准备项 1');
  await files.writeText(uri, '三');
  await press('恢复本机准备记录');
  await screen.findByText('操作未完成，原选择和草稿仍保留');
  screen.getByText('1. 第1课.mp4');

  // Another version mounts a new, closed panel, and the stored record no longer matches the
  // course.
  rerender(panel('f'.repeat(64)));
  await press('素材库与批量视频准备');
  await screen.findByText('本机准备记录无法读取，原记录仍保留，未覆盖。');
  expect(isEnabled('恢复本机准备记录')).toBe(false);
});

test('a ready video of the library can be selected, and stays so in the other mode', async () => {
  await openPanel();
  // There is neither a file nor a selected video yet, so nothing could be saved.
  expect(isEnabled('保存本机准备记录')).toBe(false);
  await press('查看社群素材库');
  await selectVideo();
  await press('本机批量准备');
  screen.getByText(/^已选素材：/);
  await press('保存本机准备记录');
  await screen.findByText(/^选择和顺序已保存到本机/);
});

test('a binding locks the panel, and its outcome outlasts the new version of the course', async () => {
  setOpenPaths(['courseVideoBindingEnabled']);
  const { rerender, panel, faults, sent, endGrant } = await openPanel();
  await press('查看社群素材库');
  await selectVideo();
  await press('选择目标视频课时');
  await press(within(screen.getByLabelText('关联目标')).getAllByText(/ · /).at(-1)!);
  await press('核对目标与素材');
  // Holding the reply keeps the operation running long enough to look at the locked buttons.
  const answer = faults.hold(BIND);
  await press(await screen.findByText('确认关联素材'));
  await vi.waitFor(() => expect(sent(BIND)).toHaveLength(1));
  // The filter collects the titles still enabled, so an empty list means that the three are
  // locked.
  expect(['收起素材准备', '本机批量准备', '保存本机准备记录'].filter(isEnabled)).toEqual([]);
  answer();
  // An operation passes its end on to the editor at most once, so two calls mean that two
  // operations have ended.
  await vi.waitFor(() => expect(endGrant).toHaveBeenCalledTimes(2));

  const outcome = '已核对：原目标课时当前关联所选素材，且素材已就绪。';
  // The order matters: the outcome survives the lock, the next version's panel takes it over and
  // clears the handover as it's unlocked, and the version after that finds nothing.
  rerender(panel(undefined, true));
  rerender(panel('e'.repeat(64)));
  screen.getByText(outcome);
  rerender(panel('f'.repeat(64)));
  expect(screen.queryByText(outcome)).toBeNull();
});
