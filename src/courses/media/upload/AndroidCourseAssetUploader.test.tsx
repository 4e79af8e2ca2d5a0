import { act, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';

import { isEnabled, press } from '../../../core/testing/hands';
import { connectSandbox } from '../../../core/testing/sandbox';
import { watchSessionExpiry } from '../../../core/testing/watchSessionExpiry';
import { setAppState } from '../../../platform/appLifecycle.node';
import { copiesLeft } from '../../../platform/files.node';
import { willPickFiles } from '../../../platform/documentPicker.node';
import { createMemoryStore, setSecureStore } from '../../../platform/secureStore.node';
import { FILE_NAMES, uploadScene } from '../../testing/uploadScene';
import type { CourseFileKind } from '../courseFileRules';
import { AndroidCourseAssetUploader } from './AndroidCourseAssetUploader';
import type { CourseUploadContext } from './uploadSlot';

afterEach(() => act(() => setAppState('active')));

async function show(kind: CourseFileKind, change: Partial<CourseUploadContext> = {}) {
  setSecureStore(createMemoryStore());
  const sandbox = connectSandbox();
  const scene = uploadScene(sandbox, await sandbox.signIn(), kind);
  const host = {
    onReferenceReady: vi.fn<(reference: string) => void>(),
    onBusy: vi.fn(),
    onStateChange: vi.fn(),
  };
  const panel = (associationCourseId?: string) => (
    <AndroidCourseAssetUploader
      {...host}
      context={{ ...scene.context, ...change }}
      associationCourseId={associationCourseId}
    />
  );
  const { rerender } = render(panel());
  const willPick = (name = FILE_NAMES[kind]) =>
    willPickFiles([{ name, content: '内容' }], { leavesApp: true });
  return { ...sandbox, ...scene, ...host, willPick, createCourse: () => rerender(panel(scene.course.id)) };
}

test('the cover of a new course is uploaded first, and confirmed once the course has it', async () => {
  const { willPick, course, createCourse, onReferenceReady, onBusy, onStateChange } = await show('cover', {
    courseId: '',
    initialCover: true,
  });
  willPick();
  await press('选择封面并上传');
  await screen.findByText('原任务：封面.png');
  screen.getByText('封面已通过安全检查，可保存课程；不会自动发布');
  await expect.poll(copiesLeft).toEqual([]);
  const reference = onReferenceReady.mock.calls[0]![0];
  expect(onBusy.mock.calls).toEqual([[true], [false]]);
  const uploaded = { loaded: true, busy: false, hasPending: true, isRejected: false, reference };
  expect(onStateChange).toHaveBeenLastCalledWith(uploaded);
  expect(screen.queryByText('核对封面已保存到课程')).toBeNull();

  course.coverUrl = reference;
  createCourse();
  await press('核对封面已保存到课程');
  await screen.findByText('选择封面并上传');
  expect(isEnabled('选择封面并上传')).toBe(false);
});

test('leaving the app cancels the transfer, which goes on with the same file', async () => {
  const { willPick, faults, sent, onReferenceReady } = await show('file');
  faults.hold('PUT /{...key}');
  willPick();
  await press('选择文件并上传');
  await vi.waitFor(() => expect(sent('PUT')).toHaveLength(1));
  act(() => setAppState('background'));
  await screen.findByText('上传已取消，请保留并查询原任务');
  expect(onReferenceReady).not.toHaveBeenCalled();
  act(() => setAppState('active'));
  willPick();
  await screen.findByText('原任务：讲义.pdf');
  await press('重新选择原文件继续上传');
  await screen.findByText('课件已就绪，请保存课程后再核对关联；不会自动发布');
});

test('a cover that fails the safety check can only be asked about', async () => {
  const { willPick } = await show('cover');
  willPick('违规.png');
  await press('选择封面并上传');
  await screen.findByText('查询原上传任务');
  screen.getByText('封面未通过安全检查，原任务和草稿已保留。');
  expect(screen.getAllByRole('button')).toHaveLength(1);
});

test('an expired session leads to sign-in', async () => {
  const { willPick, faults } = await show('audio');
  const expired = watchSessionExpiry();
  faults.once('GET /account/access-context', { refuse: 401 });
  willPick();
  await press('选择音频并上传');
  await screen.findByText('登录已失效，请重新登录');
  expect(expired).toHaveBeenCalled();
});

test('a slot that is no slot says so and takes no file', async () => {
  await show('video', { lessonId: '' });
  await screen.findByText('暂时无法打开这项内容，请返回后重试');
  expect(isEnabled('选择视频并上传')).toBe(false);
});
