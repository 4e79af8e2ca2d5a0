import { test } from 'vitest';

import { type Life, surviveCrashes } from '../../../core/testing/crashes';

const sceneOf = async ({ sandbox, token }: Life) =>
  (await import('../../testing/videoScene')).videoScene(sandbox, token);

test('a registration survives a crash anywhere', () =>
  surviveCrashes({
    async write(life) {
      const { registration, prepare, signal } = await sceneOf(life);
      if (!(await registration.restore())) await prepare();
      await registration.submitOriginal(signal);
    },
    async restart(life) {
      const record = await (await sceneOf(life)).registration.restore();
      return !record ? 'nothing' : record.phase === 'registered' ? 'done' : 'pending';
    },
    effects: ({ world }) => world.videoLibrary.batches.filter(({ items }) => items.length === 2).length,
  }));

test('an item gets one upload, wherever the app crashes', () =>
  surviveCrashes({
    async write(life) {
      const { registration, prepare, pick, transferOf, signal } = await sceneOf(life);
      if (!(await registration.restore())) await prepare();
      await registration.submitOriginal(signal);
      await (await transferOf(0)).start((await pick())[0]!, signal, () => {});
    },
    async restart(life) {
      const { registration, transferOf } = await sceneOf(life);
      if ((await registration.restore())?.phase !== 'registered') return 'nothing';
      const record = await (await transferOf(0)).restore();
      return !record ? 'nothing' : record.phase === 'processing' ? 'done' : 'pending';
    },
    effects: (sandbox) => Math.max(sandbox.world.courseUploads.videos.length, sandbox.sent('PUT').length),
  }));
