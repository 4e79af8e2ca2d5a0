/*
 * Puts a complete upload, once for audio and once for video, through `surviveCrashes`. Its `write`
 * goes on with a stored task or picks a file for a new one, `restart` reads the outcome from the
 * stored record, and `effects` counts what the test server holds.
 */
import { test, vi } from 'vitest';

import { type Life, surviveCrashes } from '../../../../core/testing/crashes';
import { FILE_NAMES, uploadScene } from '../../../../courses/testing/uploadScene';

test.each(['audio', 'video'] as const)('the iOS upload of %s survives a crash anywhere', (kind) => {
  async function open({ sandbox, token }: Life) {
    const { createUploader } = await import('./createUploader');
    const { context } = uploadScene(sandbox, token, kind);
    const host = { disabled: false, contentUrl: null, onReady: vi.fn(), onBusy: vi.fn() };
    const uploader = createUploader({ context, lessonId: context.lessonId, kind }, () => host);
    // `open` doesn't wait for its load. Without the awaited `reload`, `choose` could find the slot
    // unloaded and do nothing.
    uploader.open(() => true);
    await uploader.reload();
    return uploader;
  }

  return surviveCrashes({
    async write(life) {
      const { willPickFiles } = await import('../../../../platform/documentPicker.node');
      const uploader = await open(life);
      if (uploader.getSnapshot().record) return uploader.query();
      willPickFiles([{ name: FILE_NAMES[kind], content: '内容' }]);
      return uploader.choose();
    },
    async restart(life) {
      const { record } = (await open(life)).getSnapshot();
      // A record counts as done once it holds the ready URL, before any course is saved.
      return !record ? 'nothing' : record.readyUrl ? 'done' : 'pending';
    },
    // Counting both lists makes a second asset or video created after a crash show up as 2.
    effects: ({ world }) => world.courseUploads.assets.length + world.courseUploads.videos.length,
  });
});
