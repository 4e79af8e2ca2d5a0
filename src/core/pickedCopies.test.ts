import { expect, test } from 'vitest';

import { files } from '../platform/files';
import { addFile } from '../platform/files.node';
import { discardCopy } from './pickedCopies';

test('only a file inside the cache is discarded', async () => {
  const outside = addFile('a.pdf', 'x', 'documents').replace('content://documents', 'file://');
  const copy = addFile('a.pdf', 'x');
  const around = `${files.cacheDirectory()}../documents/${outside.split('/documents/')[1]}`;
  for (const uri of [outside, around, copy.replace('a.pdf', ''), `${copy}?x`]) await discardCopy(uri);
  expect([(await files.info(outside)).exists, (await files.info(copy)).exists]).toEqual([true, true]);
  await discardCopy(copy);
  expect((await files.info(copy)).exists).toBe(false);
});
