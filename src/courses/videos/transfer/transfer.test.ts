import { expect, test, vi } from 'vitest';

import { sunrise } from '../../../../sandbox/video/sunrise';
import { bindVideo } from '../../../../sandbox/world/videoLibrary';
import { connectSandbox } from '../../../core/testing/sandbox';
import { videoSeconds } from '../../../../sandbox/video/videoSeconds';
import { createMemoryStore, setSecureStore } from '../../../platform/secureStore.node';
import { TAKES, videoScene } from '../../testing/videoScene';

const OPEN = 'POST /communities/{id}/video-batches/{batchId}/items/{itemId}/upload';
const REFRESH = 'POST /course-lessons/{lessonId}/vod/uploads/{videoId}/refresh';
const TRANSFERRED = 'POST /communities/{id}/video-assets/{assetId}/transferred';
const PUT = 'PUT /{...key}';

async function registered() {
  setSecureStore(createMemoryStore());
  const sandbox = connectSandbox();
  const scene = videoScene(sandbox, await sandbox.signIn());
  await scene.prepare();
  await scene.registration.submitOriginal(scene.signal);
  const item = await scene.transferOf(0);
  const progress = vi.fn();
  const send = async (take = TAKES[0]!) => item.start((await scene.pick([take]))[0]!, scene.signal, progress);
  return { ...sandbox, ...scene, item, send, progress };
}

test.each([
  ['approved', 'ready'],
  ['rejected', 'failed'],
] as const)('a video is sent once; processing that is %s leaves it %s', async (verdict, phase) => {
  const { world, lessons, item, send, sent, progress, signal } = await registered();
  expect(await send()).toEqual({ phase: 'processing', needsFile: false });
  expect(progress).toHaveBeenLastCalledWith(100);
  world.later.decide('video processing', verdict);
  expect(await send()).toEqual({ phase, needsFile: false });
  expect(await item.synchronize(signal)).toMatchObject({ phase });
  expect([sent(PUT).length, sent(TRANSFERRED).length]).toEqual([1, 1]);
  expect(lessons[0]!.contentUrl === `vod://${(await item.restore())!.videoId}`).toBe(phase === 'ready');
});

test.each([
  [{ ...TAKES[0]!, content: '另一段' }, '所选文件与登记时的原始指纹不匹配，不能开始上传'],
  [TAKES[1]!, '请选择与原任务名称、类型、大小一致的视频'],
])('another file leaves no record: %j', async (take, sentence) => {
  const { item, send, signal } = await registered();
  await expect(send(take)).rejects.toThrow(sentence);
  expect(await item.query(signal)).toEqual({ phase: 'unknown', needsFile: true });
  expect(await item.restore()).toBeNull();
});

test('an upload that was opened and not used goes on with new credentials, also after a sync', async () => {
  const { faults, sent, item, send, signal } = await registered();
  faults.once(OPEN, { change: 'credentials', to: null });
  expect(await send()).toEqual({ phase: 'authorized', needsFile: true });
  expect(await item.synchronize(signal)).toEqual({ phase: 'authorized', needsFile: true });
  expect(await send()).toMatchObject({ phase: 'processing' });
  expect([OPEN, REFRESH, PUT].map((route) => sent(route).length)).toEqual([1, 1, 1]);
});

test.each([
  [OPEN, 'after', 'unknown', 0],
  [PUT, 'before', 'unknown', 1],
  [PUT, 'after', 'processing', 1],
] as const)('%s lost %s it took effect is never repeated, and ends %s', async (route, lost, phase, puts) => {
  const { faults, sent, item, send, signal } = await registered();
  faults.once(route, { lost });
  await expect(send()).rejects.toThrow(/./);
  expect(await send()).toEqual({ phase: 'unknown', needsFile: false });
  // The video service hasn't noticed the file when it's asked for the first time.
  expect(await item.synchronize(signal)).toEqual({ phase: 'unknown', needsFile: false });
  expect(await item.synchronize(signal)).toMatchObject({ phase });
  expect([OPEN, PUT, TRANSFERRED].map((one) => sent(one).length)).toEqual([1, puts, 0]);
});

test('a lesson with another video and a cancelled batch stop the item before anything is sent', async () => {
  const { world, course, lessons, send, sent } = await registered();
  bindVideo(world, course, lessons[0]!, world.videoLibrary.videos.at(-1)!);
  await expect(send()).rejects.toThrow('课时已改用其他视频，原任务不会覆盖新关联');
  world.videoLibrary.batches[0]!.publishState = 'cancelled';
  await expect(send()).rejects.toThrow('批次或目标课时已变化，不能传输原视频');
  expect(sent(OPEN)).toEqual([]);
});

test("a batch does one thing at a time, and a later batch's fingerprints don't count for it", async () => {
  const { item, transferOf, prepare, send, signal } = await registered();
  const other = await transferOf(1);
  const first = item.query(signal);
  await expect(other.query(signal)).rejects.toThrow('此批次已有操作进行中，请勿重复提交');
  await first;
  await prepare(true);
  await expect(send()).rejects.toThrow('所选文件与登记时的原始指纹不匹配');
});

test("the sandbox's video service finds the duration of a real video", () => {
  expect(videoSeconds(sunrise())).toBeCloseTo(6, 0);
});
