import { expect, test } from 'vitest';

import { createSandbox } from '../../../sandbox/sandbox';
import { batchView, bindingView } from '../../../sandbox/world/videoLibrary';
import { testReader } from '../../core/testing/replies';
import { readAndroidVideoBinding } from './binding/lessonVideoBinding';
import { readVideoAssetPage } from './library/videoAsset';
import { readCourseVideoTasks, videoBatchPublicationLabel } from './tasks/videoBatch';
import { readOpenedUpload, readQueriedUpload } from './transfer/uploadAnswer';

const { world } = createSandbox();
const course = world.courses.titled('自己动手修旧书');
const binding = bindingView(world, course, course.chapters[0]!.lessons[0]!);
const [blocked, ready, cancelled] = world.videoLibrary.batches.map(batchView);
const [first, second] = ready!.items;
const batch = { ...ready!, items: [first!] };
const page = { page: 1, pageSize: 20, hasMore: false, items: [first!.asset] };
const unbound = { ...binding, state: 'unbound', assetId: null, assetRevision: null };

const readPage = (reply: unknown) => readVideoAssetPage(reply, 1, 20);
const readBinding = (reply: unknown) => readAndroidVideoBinding(reply, binding);
const readTasks = (reply: unknown) => readCourseVideoTasks(reply, course.id);

const file = { fileName: '工具.mp4', mimeType: 'video/mp4' };
const item = {
  ...binding,
  ...file,
  byteSize: 9,
  accountId: '',
  batchId: '',
  itemId: '',
  assetId: first!.asset.id,
};
const { courseId, lessonId } = binding;
const atProvider = { provider: 'aliyun', videoId: 'v1', status: 'uploading', providerStatus: 'Uploading' };
const upload = { id: first!.id, courseId, lessonId, ...file, fileSize: 9, ...atProvider };
const queried = { libraryAssetId: item.assetId, upload, credentials: null };
const opened = { ...queried, credentials: { uploadAddress: 'a', uploadAuth: 'b' } };

const failed = { ...blocked!.items[2]!, asset: { ...blocked!.items[2]!.asset, errorCode: 'X' } };
testReader('a page of the library', readPage, page, { ...page, items: [failed.asset] });
testReader('a binding', readBinding, binding, unbound);
testReader(
  'the batches',
  readTasks,
  { items: [batch] },
  { items: [{ ...blocked, items: [failed] }, cancelled] },
);
testReader('an opened upload', (reply) => readOpenedUpload(reply, item, {}), opened, queried);

test.each([
  ['a video twice', () => readPage({ ...page, items: [first!.asset, first!.asset] }), '素材信息未能正确读取'],
  ['another page', () => readPage({ ...page, page: 2 }), '素材信息未能正确读取'],
  [
    'an id that is none',
    () => readPage({ ...page, items: [{ ...first!.asset, id: '../1' }] }),
    '内容标识无效',
  ],
  ['unbound with a video', () => readBinding({ ...binding, state: 'unbound' }), '课时绑定信息无效'],
  ['ready without a revision', () => readBinding({ ...binding, assetRevision: null }), '课时绑定信息无效'],
  ['a batch twice', () => readTasks({ items: [batch, batch] }), '视频任务数据未能正确读取'],
  [
    "another course's batch",
    () => readTasks({ items: [{ ...batch, courseId: batch.id }] }),
    '视频任务数据未能',
  ],
  ['another upload', () => readQueriedUpload(queried, item, { videoId: 'v2' }), '视频上传回执与原批次不匹配'],
  ['credentials for a query', () => readQueriedUpload(opened, item, {}), '查询结果不应包含上传凭据'],
])('%s is refused', (_, read, sentence) => expect(read).toThrow(sentence));

test('items come in their order, and a cancellation outweighs the state of the publication', () => {
  const sent = { ...batch, items: [second, first], publishState: 'completed', cancelledAt: batch.createdAt };
  const [read] = readTasks({ items: [sent] }).items;
  expect(read!.items.map(({ id }) => id)).toEqual([first!.id, second!.id]);
  expect(videoBatchPublicationLabel(read!)).toBe('批次已取消');
});
