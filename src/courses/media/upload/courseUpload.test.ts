import { describe, expect, test, vi } from 'vitest';

import type { Fault } from '../../../../sandbox/faults';
import { testReader } from '../../../core/testing/replies';
import { connectSandbox } from '../../../core/testing/sandbox';
import { willPickFiles } from '../../../platform/documentPicker.node';
import { files } from '../../../platform/files';
import { createMemoryStore, type StoredValues } from '../../../platform/secureStore.node';
import { FILE_NAMES, uploadScene } from '../../testing/uploadScene';
import type { CourseFileKind } from '../courseFileRules';
import { createExpoCourseUploadPorts } from '../courseUploadPorts';
import { pickCourseFile } from '../pickCourseFile';
import { readAssetGrant, readUnkeyedCompletion, readUnkeyedGrant } from './assetGrant';
import { createCourseUploadClient } from './createCourseUploadClient';
import { readLessonVodUpload } from './lessonVodUpload';
import { newUploadRecord, readUploadRecord } from './uploadRecord';
import { uploadSlot } from './uploadSlot';

const INIT = 'POST /communities/{id}/courses/assets/init';
const COMPLETE = 'POST /course-assets/{id}/complete';
const PUT = 'PUT /{...key}';
const SYNC = 'POST /course-lessons/{lessonId}/vod/uploads/{videoId}/sync';
const quiet = () => {};

async function prepare(kind: CourseFileKind, recovery = true) {
  const sandbox = connectSandbox();
  const scene = uploadScene(sandbox, await sandbox.signIn(), kind);
  const stored: StoredValues = new Map();
  const ports = { ...createExpoCourseUploadPorts(() => true), store: createMemoryStore(stored) };
  ports.assetRecovery.enabled = recovery;
  async function pick(content = '内容') {
    willPickFiles([{ name: FILE_NAMES[kind], content }]);
    return (await pickCourseFile(kind))!;
  }
  const client = createCourseUploadClient(scene.context, ports);
  return { ...sandbox, ...scene, stored, ports, pick, client, file: await pick() };
}

test.each<[CourseFileKind, boolean, RegExp]>([
  ['cover', true, /^https:/],
  ['audio', true, /^oss:\/\/communities\/.+\/lesson_media\//],
  ['file', false, /^oss:\/\/communities\/.+\/lesson_file\//],
])('a %s (recovery %s) arrives, and holds its slot until the course has it', async (kind, recovery, form) => {
  const { client, file, world, course, lesson, stored } = await prepare(kind, recovery);
  const { reference } = await client.start(file, quiet);
  expect(reference).toMatch(form);
  const [asset] = world.courseUploads.assets;
  expect(world.storage.arrived(asset!.objectKey)?.read().toString()).toBe('内容');
  expect(asset?.requestKey !== null).toBe(recovery);
  await expect(client.start(file, quiet)).rejects.toThrow('请先查询原任务，不会创建重复上传');
  await expect(client.acknowledgeAssociation()).rejects.toThrow('课程还未保存此课件，保留原上传记录');
  if (kind === 'cover') course.coverUrl = reference!;
  else lesson.contentUrl = reference;
  await client.acknowledgeAssociation();
  expect(stored.size).toBe(0);
});

test('after a lost grant, only the same file goes on, under the same grant', async () => {
  const { client, file, pick, faults, sent } = await prepare('file');
  faults.once(INIT, { lost: 'after' });
  await expect(client.start(file, quiet)).rejects.toThrow();
  expect(await client.query()).toEqual({ stage: 'pending', reference: null });
  expect(sent(COMPLETE)).toEqual([]);
  await expect(client.resume(await pick('别的'), quiet)).rejects.toThrow(
    '请选择上次上传的同一文件，文件内容不能更换',
  );
  expect((await client.resume(file, quiet)).stage).toBe('ready');
  expect(sent(INIT)).toHaveLength(1);
});

test('without recovery a lost grant is the end', async () => {
  const { client, file, faults } = await prepare('file', false);
  faults.once(INIT, { lost: 'after' });
  await expect(client.start(file, quiet)).rejects.toThrow();
  await expect(client.query()).rejects.toThrow('原上传授权结果未知，请核查原任务，不会重新创建');
  await expect(client.resume(file, quiet)).rejects.toThrow('此文件暂不能继续传输，请先查询原上传记录');
});

test('a file that has vanished before its transfer can be picked again', async () => {
  const { client, file, pick } = await prepare('audio');
  await files.remove(file.uri);
  await expect(client.start(file, quiet)).rejects.toThrow('本地文件已变化，请重新选择原文件');
  expect(await client.restore()).toMatchObject({ transferState: 'stopped' });
  expect((await client.resume(await pick(), quiet)).stage).toBe('ready');
});

test('a transfer that nobody saw stop is never doubled', async () => {
  const { client, file, faults, ports, sent } = await prepare('file');
  ports.transferStopped = () => false;
  faults.once(PUT, { refuse: 503 });
  await expect(client.start(file, quiet)).rejects.toThrow('文件传输尚未确认');
  await expect(client.resume(file, quiet)).rejects.toThrow('原传输是否停止尚未确认');
  await expect(client.query()).rejects.toThrow('原传输是否停止尚未确认');
  expect(sent(PUT)).toHaveLength(1);
});

test('a video is registered once, sent again after a break, and ready when it has been processed', async () => {
  const { client, file, faults, world } = await prepare('video');
  faults.once('POST /course-lessons/{lessonId}/vod/uploads', { lost: 'after' });
  faults.once(PUT, { lost: 'before' });
  await expect(client.start(file, quiet)).rejects.toThrow();
  await expect(client.resume(file, quiet)).rejects.toThrow();
  // A server may refuse to look for a file that has never arrived, or fail at it.
  faults.once(SYNC, { refuse: 404 });
  expect((await client.query()).stage).toBe('uploading');
  faults.once(SYNC, { refuse: 502 });
  expect((await client.resume(file, quiet)).stage).toBe('processing');
  world.later.decide('video processing');
  const [video, second] = world.courseUploads.videos;
  expect(await client.query()).toEqual({ stage: 'ready', reference: `vod://${video?.videoId}` });
  expect(second).toBeUndefined();
});

test('a video that has arrived goes only once, though its author left before the service noticed it', async () => {
  const { client, file, faults, sent } = await prepare('video');
  const answer = faults.hold(SYNC);
  const sending = client.start(file, quiet);
  await vi.waitFor(() => expect(sent(SYNC)).toHaveLength(1));
  client.cancel();
  answer();
  await expect(sending).rejects.toThrow();
  faults.once(SYNC, { lost: 'before' });
  await expect(client.resume(file, quiet)).rejects.toThrow();
  expect((await client.resume(file, quiet)).stage).toBe('processing');
  expect(sent(PUT)).toHaveLength(1);
});

test.each<[string, Fault, string]>([
  [
    'GET /account/access-context',
    { change: 'currentCommunity.capabilities', to: [] },
    '未获得课程管理授权，已停止上传',
  ],
  [
    INIT,
    { change: 'upload.objectKey', to: 'communities/other/courses/lesson_file/a' },
    '原课件身份或所属社群不匹配',
  ],
  [INIT, { change: 'upload.headers', to: { Authorization: 'bearer x' } }, '上传地址包含账号信息，已停止传输'],
  [INIT, { change: 'upload.headers', to: [] }, '课件上传凭据格式不可验证'],
  [INIT, { change: 'upload.expiresAt', to: '2020-01-01T00:00:00Z' }, '原课件上传授权不可用或已过期'],
  [INIT, { change: 'asset.status', to: 'ready' }, '课件终态不应包含上传凭据，已停止传输'],
  [INIT, { change: 'assetUrl', to: 'https://cdn.example/a' }, '未就绪课件不能提供可关联地址'],
  [COMPLETE, { change: 'assetUrl', to: 'https://cdn.example/a' }, '课件就绪引用不匹配'],
])('%s with %j gives no reference', async (route, fault, sentence) => {
  const { client, file, faults, sent } = await prepare('file');
  faults.once(route, fault);
  await expect(client.start(file, quiet)).rejects.toThrow(sentence);
  expect((await client.restore())?.reference).toBeUndefined();
  expect(sent(PUT)).toHaveLength(route === COMPLETE ? 1 : 0);
});

test.each<[object, string]>([
  [{ extra: 1 }, '原上传记录不可验证，已停止新建任务'],
  [{ apiOrigin: 'https://other.example' }, '原上传记录的账号、服务或恢复能力无法确认，记录已保留'],
  [{ transferState: 'idle' }, '原上传文件身份或传输阶段不可验证，记录已保留'],
  [{ objectKey: '../a' }, '原课件路径不可验证'],
  [{ byteSize: '6' }, '文件格式、大小或本地校验不符合课程上传要求'],
])('a record with %j blocks its slot and stays', async (change, sentence) => {
  const { client, file, stored, context } = await prepare('cover');
  await client.start(file, quiet);
  const key = `android_course_upload_${context.accountId}_${context.courseId}_cover_cover`;
  const damaged = JSON.stringify({ ...JSON.parse(stored.get(key)!), ...change });
  stored.set(key, damaged);
  await expect(client.start(file, quiet)).rejects.toThrow(sentence);
  expect(stored.get(key)).toBe(damaged);
});

test('a slot runs one operation at a time, whichever client asks', async () => {
  const { client, file, context, ports } = await prepare('cover');
  const first = client.start(file, quiet);
  await expect(createCourseUploadClient(context, ports).restore()).rejects.toThrow('原上传任务仍在处理中');
  expect((await first).stage).toBe('ready');
});

describe('readers', () => {
  const id = '0b8f2c1e-7a53-4d0e-9c65-2f1d3a4b5c6d';
  const ids = { accountId: id, communityId: id, courseId: id, lessonId: id };
  const slot = uploadSlot(
    { ...ids, token: 't', kind: 'file' },
    { enabled: true, apiUrl: 'https://api.example' },
  );
  const file = { fileName: 'a.pdf', mimeType: 'application/pdf', byteSize: 1 };
  const objectKey = `communities/${id}/courses/lesson_file/a.pdf`;
  const fresh = newUploadRecord(slot, id, { ...file, fingerprint: 'a'.repeat(32) });
  const record = { ...fresh, assetId: id, objectKey };
  const grant = (status: string, assetUrl: string | null, target: object) => ({
    asset: { id, status, ...file, publicUrl: assetUrl },
    purpose: 'lesson_file',
    upload: { method: 'PUT', objectKey, headers: {}, uploadUrl: null, expiresAt: null, ...target },
    assetUrl,
  });
  const pending = grant('pending', null, {
    uploadUrl: 'https://a.example',
    expiresAt: '2999-01-01T00:00:00Z',
  });
  const ready = grant('ready', `oss://${objectKey}`, {});
  const upload = {
    ...ids,
    provider: 'aliyun',
    videoId: 'v',
    status: 'uploading',
    providerStatus: 'Uploading',
  };

  testReader('a grant', (reply) => readAssetGrant(reply, slot, record), pending, ready);
  testReader('a grant without a key', (reply) => readUnkeyedGrant(reply, slot, fresh), pending);
  testReader('a completion', (reply) => readUnkeyedCompletion(reply, slot, record), ready);
  testReader('a record', (stored) => readUploadRecord(stored, slot), record, fresh);
  const credentials = { uploadAddress: 'a', uploadAuth: 'b' };
  testReader(
    'a video upload',
    (reply) => readLessonVodUpload(reply, ids),
    { upload, credentials },
    { upload },
  );

  test('a lesson’s file under a public address is refused', () => {
    const leaked = grant('ready', 'https://cdn.example/a.pdf', {});
    expect(() => readAssetGrant(leaked, slot, record)).toThrow('私有课件引用不匹配，已拒绝公开地址');
  });
});
