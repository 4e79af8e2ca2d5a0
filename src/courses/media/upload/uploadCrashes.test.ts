import { test } from 'vitest';

import { type Life, surviveCrashes } from '../../../core/testing/crashes';
import { FILE_NAMES, uploadScene } from '../../testing/uploadScene';

test.each(['cover', 'video'] as const)('the upload of a %s survives a crash anywhere', (kind) => {
  async function open({ sandbox, token }: Life) {
    const { openCourseUploadClient } = await import('./openCourseUploadClient');
    return openCourseUploadClient(uploadScene(sandbox, token, kind).context, () => true);
  }

  return surviveCrashes({
    async write(life) {
      const { willPickFiles } = await import('../../../platform/documentPicker.node');
      const { pickCourseFile } = await import('../pickCourseFile');
      willPickFiles([{ name: FILE_NAMES[kind], content: '内容' }]);
      const client = await open(life);
      const file = (await pickCourseFile(kind))!;
      await client[(await client.restore()) ? 'resume' : 'start'](file, () => {});
    },
    async restart(life) {
      const record = await (await open(life)).restore();
      return !record ? 'nothing' : record.reference ? 'done' : 'pending';
    },
    effects: ({ world }) => world.courseUploads.assets.length + world.courseUploads.videos.length,
  });
});
