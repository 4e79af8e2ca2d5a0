import { render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { isEnabled, leaveAndReturn, press } from '../../../core/testing/hands';
import { connectSandbox } from '../../../core/testing/sandbox';
import type { CourseFileKind } from '../../../courses/media/courseFileRules';
import { FILE_NAMES, uploadScene } from '../../../courses/testing/uploadScene';
import { willPickFiles } from '../../../platform/documentPicker.node';
import { addFile } from '../../../platform/files.node';
import { secureStore } from '../../../platform/secureStore';
import { setOpenPaths } from '../../../platform/shutPaths';
import { courseAuthorDraftStorage } from '../editor/drafts/courseAuthorDraftStorage';
import { IOSCourseAssetUploader } from './IOSCourseAssetUploader';
import { fingerprintOf } from './preparedVideoFiles';

const ACCESS = 'GET /account/access-context';
const INIT = 'POST /communities/{id}/courses/assets/init';
const VIDEO_INIT = 'POST /course-lessons/{lessonId}/vod/uploads';
const SYNC = 'POST /course-lessons/{lessonId}/vod/uploads/{videoId}/sync';
const QUERY = '查询原课件上传任务';
const DONE = '处理已完成，请保存课程以确认课件关联；不会自动发布或收款';
const UNSURE = '上传或处理尚未确认，请保留原任务后查询；没有自动重传或改用公开媒体地址';
const EXISTING = '存在原上传任务，请先查询；不会重复创建或自动重传文件';

async function slotOf(kind: CourseFileKind) {
  const sandbox = connectSandbox();
  const { context } = uploadScene(sandbox, await sandbox.signIn(), kind);
  const { courseId, lessonId, accountId } = context;
  const key = `ios_course_upload_${courseId}_${lessonId || 'cover'}_${kind}_${accountId}`;
  const host = { onReady: vi.fn(async (_url: string) => {}), onBusy: vi.fn(), disabled: false };
  const uploader = (contentUrl: string | null = null, savedUrl: string | null = null) => (
    <IOSCourseAssetUploader {...host} {...{ context, lessonId, kind, contentUrl, savedUrl }} />
  );
  async function upload(title: string | RegExp = /^选择/, content = '内容', name = FILE_NAMES[kind]) {
    willPickFiles([{ name, content }]);
    await press(screen.getByRole('button', { name: title }));
  }
  return { ...sandbox, ...host, context, key, uploader, upload };
}

test('the record of a cover stays until the saved course has it, not just the form', async () => {
  const { uploader, upload, onReady, onBusy, key } = await slotOf('cover');
  const { rerender } = render(uploader());
  await upload();
  await screen.findByText(DONE);
  const url = onReady.mock.calls[0]![0];
  expect(onBusy.mock.calls).toEqual([[true], [false]]);

  rerender(uploader(url));
  await leaveAndReturn();
  await screen.findByText(EXISTING);
  rerender(uploader(url, url));
  await screen.findByText('课件关联已保存');
  expect(await secureStore.read(key)).toBeNull();
});

test('the cover chosen at creation is offered, and leaves the draft once it is uploaded', async () => {
  const { uploader, context } = await slotOf('cover');
  const { accountId, communityId, courseId } = context;
  const uri = addFile('cover.png', 'png');
  const draft = courseAuthorDraftStorage(accountId, communityId);
  const blank = { title: '', description: '', category: '', price: '', validityDays: '', deliveryDueAt: '' };
  await draft.write({
    version: 1,
    accountId,
    communityId,
    metadata: { ...blank, plannedLessonCount: '', coverUrl: '' },
    chapters: [],
    pending: false,
    receiptId: courseId,
    confirmedStatus: 'draft',
    coverFile: {
      uri,
      fileName: '秋.png',
      mimeType: 'image/png',
      byteSize: 3,
      fingerprint: (await fingerprintOf(uri))!,
    },
  });
  render(uploader());
  await screen.findByText('秋.png · 来自本次课程创建的预选封面，尚未上传');
  await press('上传预选封面');
  await screen.findByText(DONE);
  expect((await draft.read())?.coverFile).toBeNull();
});

test('a video that was cut off is sent again under its task, and only from the same file', async () => {
  const { uploader, upload, faults, sent, world, onReady } = await slotOf('video');
  render(uploader());
  faults.hold('PUT /{...key}');
  await upload();
  await vi.waitFor(() => expect(sent('PUT')).toHaveLength(1));
  await leaveAndReturn();
  await screen.findByText(EXISTING);

  await upload('重选原视频继续传输', '别的');
  await screen.findByText('请重新选择未改动的原视频文件');
  expect(sent(VIDEO_INIT)).toHaveLength(1);
  faults.once(SYNC, { refuse: 409 });
  await upload('重选原视频继续传输');
  await screen.findByText('视频已上传，仍在审核或处理中；请稍后查询原任务');

  const [video, another] = world.courseUploads.videos;
  expect(another).toBeUndefined();
  video!.status = 'ready';
  await press(QUERY);
  await screen.findByText(DONE);
  expect(onReady.mock.calls).toEqual([[`vod://${video!.videoId}`]]);
});

test('a video that has arrived goes only once, though its author left before the service noticed it', async () => {
  const { uploader, upload, faults, sent } = await slotOf('video');
  render(uploader());
  faults.hold(SYNC);
  await upload();
  await vi.waitFor(() => expect(sent(SYNC)).toHaveLength(1));
  await leaveAndReturn();
  await screen.findByText(EXISTING);
  faults.once(SYNC, { lost: 'before' });
  await upload('重选原视频继续传输');
  await screen.findByText(UNSURE);
  await upload('重选原视频继续传输');
  await screen.findByText('原视频任务处理中，请稍后查询');
  expect(sent('PUT')).toHaveLength(1);
});

test('a grant whose reply was lost is never asked for again', async () => {
  const { uploader, upload, faults, sent } = await slotOf('audio');
  render(uploader());
  faults.once(INIT, { lost: 'after' });
  await upload();
  await screen.findByText(UNSURE);
  await press(QUERY);
  await screen.findByText('原上传授权结果未知，请先核查媒体记录，不要重复创建');
  expect(sent(INIT)).toHaveLength(1);
});

test.each(['audio', 'video'] as const)(
  'an upload of %s that never began leaves its slot open',
  async (kind) => {
    const { uploader, upload, faults, key, sent } = await slotOf(kind);
    render(uploader());
    faults.once(ACCESS, { lost: 'before' });
    await upload();
    await screen.findByText('网络连接不稳定，请检查网络后重试');
    const answerNow = faults.hold(ACCESS);
    await upload();
    await vi.waitFor(() => expect(sent(ACCESS)).toHaveLength(2));
    await leaveAndReturn();
    answerNow();
    expect(await secureStore.read(key)).toBeNull();
    await upload();
    await vi.waitFor(() => expect(sent('PUT')).toHaveLength(1));
  },
);

test('with recovery on, that grant is found by its key and can be identified', async () => {
  setOpenPaths(['courseAssetRecoveryEnabled', 'courseAssetIdentityEnabled']);
  const { uploader, upload, faults, sent, key, world } = await slotOf('audio');
  render(uploader());
  faults.once(INIT, { lost: 'after' });
  await upload();
  await screen.findByText(UNSURE);
  await press(QUERY);
  await screen.findByText('已找回原素材任务，仍待上传或处理；不会自动重新传输文件');
  await press('只读核对原素材身份');
  await screen.findByText(/^已核对原素材身份/);
  const assetId = world.courseUploads.assets.at(-1)!.id;
  expect(JSON.parse((await secureStore.read(key))!)).toMatchObject({ assetId, identityOnly: true });
  expect(sent('PUT')).toHaveLength(0);
});

test('a rejected file never reaches the editor', async () => {
  const { uploader, upload, onReady } = await slotOf('file');
  render(uploader());
  await upload(/^选择/, '内容', '违规.pdf');
  await screen.findByText('原文件处理未通过，尚未关联课件');
  expect(onReady).not.toHaveBeenCalled();
});

test('a task that appeared meanwhile is shown and not replaced, and a foreign one blocks the slot', async () => {
  const { uploader, upload, context, key, sent } = await slotOf('file');
  const { courseId, communityId, lessonId, accountId } = context;
  const other = { version: 1, key: 'other-key', courseId, communityId, lessonId, kind: 'file' };
  const stored = { ...other, fileName: '旧.pdf', mimeType: 'application/pdf', byteSize: 1025 };
  render(uploader());
  await vi.waitFor(() => expect(isEnabled('选择文件并上传')).toBe(true));
  await secureStore.write(key, JSON.stringify(stored));
  await upload();
  await screen.findByText('旧.pdf · 2 KiB');
  await press(QUERY);
  await screen.findByText(/^原上传记录缺少可核对的账号或服务来源/);

  const owner = {
    accountId,
    api: 'https://other.example',
    origin: 'https://other.example',
    purpose: 'lesson_file',
  };
  await secureStore.write(key, JSON.stringify({ ...stored, owner }));
  await leaveAndReturn();
  await screen.findByText('无法读取上传记录，已停止创建新任务，请稍后重试');
  expect(isEnabled('选择文件并上传')).toBe(false);
  expect(sent(INIT)).toHaveLength(0);
});
