import { expect, test } from 'vitest';

import { bindVideo, boundVideo } from '../../../../sandbox/world/videoLibrary';
import { connectSandbox } from '../../../core/testing/sandbox';
import { videoScene } from '../../testing/videoScene';
import { createCourseVideoLibraryClient } from '../library/createCourseVideoLibraryClient';
import { phoneRequests } from '../videoRequests';
import { createAndroidVideoBindingClient } from './createAndroidVideoBindingClient';

const BIND = 'POST /communities/{id}/video-assets/{assetId}/bind';

async function inspected() {
  const sandbox = connectSandbox();
  const scene = videoScene(sandbox, await sandbox.signIn());
  const lesson = scene.lessons[0]!;
  const context = { ...scene.context, lessonId: lesson.id, kind: 'video' } as const;
  const requests = phoneRequests(() => true);
  const client = createAndroidVideoBindingClient({ context, enabled: true, ...requests });
  const library = createCourseVideoLibraryClient({ ...context, ...requests });
  const video = sandbox.world.videoLibrary.videos[0]!;
  await client.inspect(video, scene.signal);
  return { ...sandbox, ...scene, lesson, client, library, video };
}

test('one inspection allows one bind, and a lesson that has the video needs none', async () => {
  const { world, lesson, client, video, sent, signal } = await inspected();
  expect(await client.confirm(signal)).toMatchObject({ status: 'ready' });
  expect(boundVideo(world, lesson)).toBe(video);
  await expect(client.confirm(signal)).rejects.toThrow('请先重新核对课时和素材');
  await client.inspect(video, signal);
  expect(await client.confirm(signal)).toMatchObject({ status: 'ready' });
  expect(sent(BIND)).toHaveLength(1);
});

test.each([
  [{ lost: 'after' }, 'ready'],
  [{ change: 'binding.lessonId', to: 'other' }, 'ready'],
  [{ lost: 'before' }, 'changed'],
  [{ refuse: 410 }, 'changed'],
] as const)('after %j the outcome is read back as %s', async (fault, status) => {
  const { faults, client, sent, signal } = await inspected();
  faults.once(BIND, fault);
  expect(await client.confirm(signal)).toEqual({ status: 'unknown' });
  expect(await client.recover(signal)).toMatchObject({ status });
  expect(sent(BIND)).toHaveLength(1);
});

test('a refused bind leaves nothing to read back', async () => {
  const { faults, client, signal } = await inspected();
  faults.once(BIND, { refuse: 404 });
  await expect(client.confirm(signal)).rejects.toMatchObject({ status: 404 });
  await expect(client.recover(signal)).rejects.toThrow('没有待核对的绑定，请重新核对当前课时');
});

test("somebody else's binding isn't overwritten", async () => {
  const { world, course, lesson, client, signal } = await inspected();
  const theirs = world.videoLibrary.videos.at(-1)!;
  bindVideo(world, course, lesson, theirs);
  expect(await client.confirm(signal)).toMatchObject({ status: 'conflict', target: { assetId: theirs.id } });
});

test.each([
  [{ revision: 2 }, '素材信息已更新，请刷新列表后重新选择', '素材版本已变化，请刷新素材库后重新选择'],
  [{ durationSeconds: 0 }, '素材尚未就绪，不能选择；请稍后刷新', '素材尚未就绪，不能绑定'],
])('a video that now has %j is neither chosen nor bound', async (change, unchosen, unbound) => {
  const { client, library, video, signal } = await inspected();
  const listed = { ...video };
  Object.assign(video, change);
  await expect(library.verify(listed, signal)).rejects.toThrow(unchosen);
  await expect(client.inspect(listed, signal)).rejects.toThrow(unbound);
  await expect(client.confirm(signal)).rejects.toThrow('请先重新核对课时和素材');
});
