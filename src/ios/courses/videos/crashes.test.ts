/*
 * Checks that registering, sending and binding each take effect once, even if the app stops on the
 * way. Each test gives surviveCrashes the operation, a way to tell from storage alone how far it
 * got, and a count of its effects in the sandbox. The three answers are "nothing", "pending" and
 * "done".
 */
import { beforeEach, test } from 'vitest';

import { type Life, surviveCrashes } from '../../../core/testing/crashes';
import { setOpenPaths } from '../../../platform/shutPaths';

beforeEach(() => setOpenPaths(['courseVideoBatchCasEnabled', 'courseVideoBindingEnabled']));

/**
 * Loads the scene module when a life asks for it, not together with this test file, and builds the
 * scene on that life's sandbox and token.
 */
const sceneOf = async ({ sandbox, token }: Life) =>
  (await import('../../../courses/testing/iosBatchScene')).batchScene(sandbox, token);
const NAME = '压书.mp4';

test('a batch is registered once, wherever the app crashes', { timeout: 120_000 }, () =>
  surviveCrashes({
    write: async (life) => (await sceneOf(life)).register(NAME),
    async restart(life) {
      const stored = await (await sceneOf(life)).storage.read();
      return !stored ? 'nothing' : stored.value.confirmed ? 'done' : 'pending';
    },
    effects: ({ world }) => world.videoLibrary.videos.filter(({ fileName }) => fileName === NAME).length,
  }),
);

test("an item's file is sent once, wherever the app crashes", { timeout: 120_000 }, () =>
  surviveCrashes({
    async write(life) {
      const { register, transfer, signal } = await sceneOf(life);
      await register(NAME);
      await (await transfer()).upload(signal);
    },
    async restart(life) {
      const stored = await (await sceneOf(life)).storage.read();
      // One file was registered, so there is at most one transfer. A stored batch without a
      // transfer still counts as "nothing", because this test is about sending, not registering.
      const [transfer] = Object.values(stored?.value.transfers ?? {});
      return !transfer ? 'nothing' : transfer.phase === 'notified' ? 'done' : 'pending';
    },
    effects: (sandbox) => sandbox.sent('PUT').length,
  }),
);

test('a lesson is bound once, wherever the app crashes', { timeout: 120_000 }, () =>
  surviveCrashes({
    async write(life) {
      const { binding, lessons, readyVideo, signal } = await sceneOf(life);
      await binding.bind(await binding.prepare(lessons[0]!.id, readyVideo.id, signal), signal);
    },
    async restart(life) {
      const { context } = await sceneOf(life);
      const stored = await (
        await import('./binding/videoBindingStorage')
      )
        .videoBindingStorage(context)
        .read();
      // A stored command that isn't confirmed is "pending": the request may or may not have
      // reached the server.
      return !stored ? 'nothing' : stored.commands[0]!.status === 'confirmed' ? 'done' : 'pending';
    },
    effects: (sandbox) => sandbox.sent('POST /communities/{id}/video-assets/{assetId}/bind').length,
  }),
);
