/*
 * Tests the parts of a video batch: library pages, files prepared from a pick, and the stored
 * draft that holds both. The prepared files of one call are the input of the next, so the later
 * expectations rest on the fingerprints taken from the files' contents. `yes` stands for an
 * operation that stays current throughout.
 */
import { expect, test } from 'vitest';

import { testReader } from '../../../core/testing/replies';
import { addFile } from '../../../platform/files.node';
import { readLibraryAsset, readLibraryPage } from './libraryAsset';
import { mediaPreparationStorage } from './mediaPreparationStorage';
import { prepareVideoFiles } from './preparedVideoFiles';

const yes = () => true;
/**
 * The content defaults to the name, so differently named picks differ in MD5. A duplicate has to
 * be asked for by passing another file's content.
 */
const picked = (name: string, content = name) => ({ uri: addFile('video.mp4', content), name });
const asset = {
  id: '11111111-1111-4111-8111-111111111111',
  title: '题',
  fileName: 'a.mp4',
  fileSize: 1,
  durationSeconds: 1,
  revision: 0,
  status: 'ready',
};
const page = { page: 1, pageSize: 20, hasMore: false, items: [asset] };

testReader('a library page', (reply) => readLibraryPage(reply, 1), page);

test.each([
  [{ page: 2 }, '素材分页结果不完整'],
  [{ pageSize: 10 }, '素材分页结果不完整'],
  [{ items: [asset, asset] }, '素材分页含重复记录'],
])('a library page with %j is refused', (change, sentence) => {
  expect(() => readLibraryPage({ ...page, ...change }, 1)).toThrow(sentence);
});

test('picked videos follow the prepared ones in natural order, and a repeat refuses the whole pick', async () => {
  const first = await prepareVideoFiles([picked('第9课.mp4')], [], yes);
  const all = await prepareVideoFiles(
    ['第10课.mp4', '第３课.mp4', '第02课.MOV', '第1课.mp4'].map((name) => picked(name)),
    first,
    yes,
  );
  // 第9课 stays in front because existing entries aren't sorted again. Among the picked ones, the
  // full-width ３ is compared as 3 and the digits are padded, so 1, 02 and 3 come before 10. The
  // titles keep their original spelling.
  expect(all.map(({ title }) => title)).toEqual(['第9课', '第1课', '第02课', '第３课', '第10课']);

  // The second pick has a new name but the content of 第9课.mp4, so it is the fingerprint that gives
  // it away.
  const repeat = [picked('a.mp4'), picked('b.mp4', '第9课.mp4')];
  await expect(prepareVideoFiles(repeat, first, yes)).rejects.toThrow('选择中包含重复视频');
  // 200 picked and 1 existing make 201, which is refused before a file is inspected.
  await expect(prepareVideoFiles(Array(200).fill(repeat[0]), first, yes)).rejects.toThrow(
    '每批最多选择200个',
  );
  // A refusal leaves the caller's list as it was, because new entries are pushed to a copy.
  expect(first).toHaveLength(1);
});

test('a preparation is saved once for each revision, and belongs to its version of the course', async () => {
  const context = { accountId: 'u', communityId: 'c', courseId: 'x' };
  const storageAt = (editVersion: string) =>
    mediaPreparationStorage(context, { editVersion, chapters: [{ id: 'k' }] });
  const { save, read } = storageAt('A');
  const files = await prepareVideoFiles([picked('一.mp4')], [], yes);
  const value = { courseVersion: 'A', chapterId: 'k', files, selectedAsset: null };

  // Both saves name null as the revision they replace. The first makes revision 1, which leaves
  // the second out of date.
  const [one, two] = await Promise.allSettled([save(value, null, yes), save(value, null, yes)]);
  expect(one).toMatchObject({ value: { revision: 1 } });
  expect(two).toMatchObject({ reason: { message: '本机批量草稿已变化，请重新读取后确认' } });

  const selectedAsset = readLibraryAsset({ ...asset, status: 'processing' });
  await expect(save({ ...value, selectedAsset }, 1, yes)).rejects.toThrow('所选素材尚未就绪');
  await expect(save({ ...value, files: [{ ...files[0]!, title: ' ' }] }, 1, yes)).rejects.toThrow(
    '草稿无法确认',
  );
  await expect(storageAt('B').save({ ...value, courseVersion: 'B' }, 1, yes)).rejects.toThrow(
    '课程目录已变化',
  );
  expect(await read()).toMatchObject({ revision: 1, value });
});
