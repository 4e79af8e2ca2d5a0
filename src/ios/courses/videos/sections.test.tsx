/*
 * Renders the batch and binding sections and works them through their buttons, as a member would.
 * A small host plays the editor: when a section finishes an action that needs it, the host locks
 * the section, reads the course again and passes the new one down. The tests check the notices,
 * the buttons that are offered and the requests that were sent. Because a notice could vanish with
 * the reload, outcomes are looked for both before and after it.
 */
import { act, render, screen, waitFor } from '@testing-library/react';
import { type ReactNode, useState } from 'react';
import { expect, test } from 'vitest';

import { isEnabled, leaveAndReturn, press } from '../../../core/testing/hands';
import { connectSandbox } from '../../../core/testing/sandbox';
import { willPickFiles } from '../../../platform/documentPicker.node';
import { files } from '../../../platform/files.node';
import { setOpenPaths } from '../../../platform/shutPaths';
import { IOSCourseVideoBatch } from './IOSCourseVideoBatch';
import { IOSCourseVideoBinding } from './IOSCourseVideoBinding';
import type { CourseOutline } from './targetLessons';
import { batchScene, BIND, filmed, PUT, REGISTER } from '../../../courses/testing/iosBatchScene';
import type { VideoSectionProps } from './useVideoSection';

type Given = VideoSectionProps & { course: CourseOutline };

async function open() {
  setOpenPaths(['courseVideoBatchCasEnabled', 'courseVideoBindingEnabled']);
  const sandbox = connectSandbox();
  const scene = batchScene(sandbox, await sandbox.signIn());
  // Shared by show and sees: the host stores its latest reload here, and sees waits for it. It
  // starts out resolved, so an action without a reload doesn't hold up the check.
  let reloading = Promise.resolve();

  /** Shows a section as the editor does: locked while it reads the course again. */
  async function show(section: (given: Given) => ReactNode) {
    const first = await scene.readCourse();
    function Host() {
      const [state, setState] = useState({ course: first, disabled: false });
      async function reload() {
        setState({ ...state, disabled: true });
        const course = await scene.readCourse();
        // Lets a timer turn pass while the section is still locked, so the locked state really
        // gets rendered before the new course arrives.
        await new Promise((resolve) => setTimeout(resolve));
        setState({ course, disabled: false });
      }
      // The section calls onBegin at the start and the returned function later. Only that second
      // call starts the reload, and only if it was asked for.
      const onBegin = (reloadAfter: boolean) => () => {
        if (reloadAfter) reloading = reload();
      };
      return section({ context: scene.context, onBegin, ...state });
    }
    render(<Host />);
  }

  /** Waits for an outcome, which must still show when the reload is over. */
  async function sees(outcome: RegExp) {
    await screen.findByText(outcome);
    // The reload sets state in the host, so it is awaited inside act. The lookup after it throws
    // if the notice has gone.
    await act(() => reloading);
    screen.getByText(outcome);
  }

  async function showBatch(...names: string[]) {
    const files = await filmed(...names);
    await show((given) => <IOSCourseVideoBatch {...given} files={files} />);
  }
  return { ...sandbox, ...scene, show, showBatch, sees };
}

async function assign(label: string): Promise<void> {
  await press('选择目标课时 1');
  await press(label);
  await press('检查视频与课时');
}

test('as shipped, a stored batch can be refreshed but not sent, and binding is only a notice', async () => {
  const { register, show, readyVideo, sees } = await open();
  // Registers while the paths are still open, because registration is refused once they are shut.
  // What remains is a stored batch in an app with both features closed.
  await register('一.mp4');
  setOpenPaths([]);
  const files = await filmed('二.mp4');
  await show((given) => (
    <>
      <IOSCourseVideoBatch {...given} files={files} />
      <IOSCourseVideoBinding {...given} asset={readyVideo} />
    </>
  ));
  await press('刷新这批视频状态');
  await sees(/^上传任务状态已更新/);
  screen.getByText('1. 一.mp4 · 等待上传');
  screen.getByText('批量视频上传暂未开放，已选择的视频和保存的记录会保留。');
  screen.getByText('素材关联暂未开放，已选素材和本机原记录保持不变。');
  expect(['开始或继续上传', '刷新视频处理状态', '取消本批上传'].filter(isEnabled)).toEqual([]);
});

test('a batch whose target has changed is checked again, and registered under a new key', async () => {
  const { faults, sent, showBatch, sees } = await open();
  await showBatch('一.mp4');
  // Alters one binding reply, so the confirmation rests on a revision that the target doesn't
  // have. Registration then finds the lesson changed.
  faults.once('GET /communities/{id}/video-assets/bindings/{lessonId}', {
    change: 'bindingRevision',
    to: 'a'.repeat(64),
  });
  await assign('收尾 · 1. 压平晾干');
  await screen.findByText('1. 一.mp4 → 压平晾干');
  await press('确认创建上传任务（暂不上传）');
  await sees(/^所选课时已有变化/);
  await press('重新检查视频与课时');
  await press('确认重新创建并保留记录');
  await sees(/^上传任务状态已更新/);
  screen.getByText(/^这批历史视频还没有确认创建上传任务/);
  expect(isEnabled('查看历史上传 1')).toBe(false);
  // Two different keys show that the second attempt is a new request and not a repeat of the
  // refused one, which moves to the history.
  expect(new Set(sent(REGISTER).map(({ key }) => key)).size).toBe(2);
});

test('a paused file takes two presses to go again, and a completed batch makes way for the next', async () => {
  const { world, faults, sent, register, showBatch, sees, storage } = await open();
  await register('一.mp4');
  await showBatch('二.mp4');
  // Keeps the file request hanging, so there is a transfer to pause. The wait below makes sure it
  // has started before the pause is pressed.
  faults.hold(PUT);
  await press('开始或继续上传');
  await waitFor(() => expect(sent(PUT)).toHaveLength(1));
  screen.getByText(/^文件 1\/1 · \d+%$/);
  await press('暂停上传');
  await sees(/^上传已暂停/);

  // The same name with other content is refused; the second pick, with the original content, is
  // accepted. The name alone proves nothing.
  willPickFiles([{ name: '一.mp4', content: '三.mp4' }]);
  await press('重新选择视频 1');
  await sees(/^暂时无法完成，请先刷新视频状态/);
  willPickFiles([{ name: '一.mp4', content: '一.mp4' }]);
  await press('重新选择视频 1');
  await sees(/^已确认是同一个视频文件/);
  // Removes the file that the stored plan points to, so sending again has to work from the copy
  // just picked.
  await files.remove((await storage.read())!.value.plan.files[0]!.uri);
  await press('准备重新上传视频 1');
  await press('确认从头上传视频 1');
  await sees(/^本次重新上传操作已结束/);
  await press('刷新视频处理状态');
  await sees(/^视频处理状态已更新/);
  // The video service hadn't noticed the file when it was asked for the first time.
  await press('刷新视频处理状态');
  // Repeats the call until it no longer throws, as there is nothing to decide before the service
  // has noticed the file.
  await waitFor(() => world.later.decide('video processing'));

  await press('刷新这批视频状态');
  await press('准备下一批视频');
  await screen.findByText('取消下一批准备');
  // Leaving the app drops the preparation of the next batch, so it has to be started again before
  // a target can be chosen.
  await leaveAndReturn();
  await press('准备下一批视频');
  // The first lesson got its video from the completed batch, so the next batch needs another empty
  // one.
  await assign('收尾 · 2. 做一个函套');
  await press('确认创建下一批并保留记录');
  await sees(/^上传任务状态已更新/);
  await press('查看历史上传 1');
  await screen.findByText('一.mp4 · 已就绪');
  screen.getByText('1. 二.mp4 · 等待上传');

  await press('取消本批上传');
  await press('确认取消这批上传');
  await sees(/^已确认取消这批上传/);
  expect(isEnabled('开始或继续上传')).toBe(false);
});

test('a binding whose reply is lost can only be looked up', async () => {
  const { faults, sent, show, readyVideo, sees } = await open();
  await show((given) => <IOSCourseVideoBinding {...given} asset={readyVideo} />);
  async function preview(notice: string) {
    await press('选择目标视频课时');
    await press('小伤 · 认一认工具');
    await press('核对目标与素材');
    await screen.findByText(notice);
  }
  await preview('确认后将替换目标当前的素材关联；状态变化时会停止并要求重新核对。');
  // The reply is lost after the server has done the binding. The app can't know this, so it offers
  // a lookup and no new check.
  faults.once(BIND, { lost: 'after' });
  await press('确认关联素材');
  await sees(/^本机有待确认的原关联请求/);
  expect(screen.queryByText('核对目标与素材')).toBeNull();
  await press('查询原关联结果');
  await sees(/^已核对：原请求的目标课时当前关联原素材/);
  await preview('当前已关联此素材，无需重复提交。');
  // The lookup and the second preview send no further bind request, and a target that already has
  // this asset offers no confirmation.
  expect([screen.queryByText('确认关联素材'), sent(BIND).length]).toEqual([null, 1]);
});
