/*
 * Feeds the reply readers with replies built from the sandbox's own views, so that both sides are
 * held to the same shapes. Good samples, including those with null or absent fields, go through
 * testReader. The table at the end then changes good replies so that they no longer fit the
 * request, and expects the matching sentence.
 */
import { expect, test } from 'vitest';

import { createSandbox } from '../../../../sandbox/sandbox';
import { managedCourseView } from '../../../../sandbox/world/courses';
import { batchView, bindingView } from '../../../../sandbox/world/videoLibrary';
import { testReader } from '../../../core/testing/replies';
import { readVideoBatch } from './batch/readVideoBatch';
import { readVideoBinding } from './binding/readVideoBinding';
import { readItemGrant } from './transfer/readItemGrant';
import { readCourseOutline } from './videoRequests';

const { world } = createSandbox();
const course = world.courses.titled('自己动手修旧书');
const lesson = course.chapters[0]!.lessons[0]!;
const context = { token: '', accountId: '', communityId: course.communityId, courseId: course.id };

const binding = bindingView(world, course, lesson);
/**
 * The state and the two asset fields change together. Changing the state alone gives the
 * contradictory reply that the table below expects to be refused.
 */
const unbound = { ...binding, state: 'unbound', assetId: null, assetRevision: null };
const readBinding = (reply: unknown) => readVideoBinding(reply, context, lesson.id);

const whole = batchView(world.videoLibrary.batches.find(({ items }) => items[0]?.lessonId === lesson.id)!);
/**
 * The first item belongs to the lesson under test. The second only lends its ids for replies that
 * speak of another lesson, item or asset.
 */
const [item, other] = [whole.items[0]!, whole.items[1]!];
/**
 * Cut down to one item to match the plan's single file, which makes the whole batch the case with
 * "an item more".
 */
const batch = { ...whole, items: [item] };
const { fileName, fileSize } = item.asset;
/**
 * The file name starts with a space that the asset's name lacks, and the batch must still be
 * accepted, so that difference doesn't count as another file.
 */
const file = {
  uri: '',
  fingerprint: '',
  title: '',
  fileName: ` ${fileName}`,
  mimeType: 'video/mp4',
  byteSize: fileSize,
  lessonId: lesson.id,
};
const plan = { courseVersion: '1', files: [file] };
const readBatch = (reply: unknown) => readVideoBatch(reply, course.id, { plan, receipt: null });
/**
 * Reads a changed item against the receipt of an earlier reading. Without that receipt there would
 * be no former item or asset id to compare with.
 */
const reread = (change: object) =>
  readVideoBatch({ ...batch, items: [{ ...item, ...change }] }, course.id, {
    plan,
    receipt: readBatch(batch),
  });
/**
 * Sets both optional times at once, so three samples cover a date, null and an absent field.
 */
const withTimes = (time: unknown) => ({
  ...batch,
  cancelledAt: time,
  items: [{ ...item, asset: { ...item.asset, uploadedAt: time } }],
});

const upload = {
  ...binding,
  provider: 'aliyun',
  videoId: 'v1',
  status: 'uploading',
  fileName,
  fileSize,
  mimeType: 'video/mp4',
};
const grant = {
  libraryAssetId: item.asset.id,
  upload,
  credentials: { uploadAddress: 'a', uploadAuth: 'b', expiresAt: 'c' },
};
/**
 * Expects video v1, the id in the sample grant. A grant that names v2 is therefore refused, though
 * its shape is fine.
 */
const readGrant = (reply: unknown) =>
  readItemGrant(reply, context, { file, assetId: item.asset.id, videoId: 'v1' });
const grantExpiring = (expiresAt: unknown) => ({
  ...grant,
  credentials: { ...grant.credentials, expiresAt },
});

const outline = (contentUrl: unknown) => ({
  ...managedCourseView(course),
  chapters: [{ id: '1', title: '小伤', lessons: [{ ...lesson, contentUrl }] }],
});

testReader('a binding', readBinding, binding, unbound);
testReader('a batch', readBatch, withTimes(batch.createdAt), withTimes(null), withTimes(undefined));
testReader("an item's grant", readGrant, grant, grantExpiring(null), grantExpiring(undefined), {
  ...grant,
  credentials: null,
});
// The samples cover a lesson with a video, with null and without the field. The last also lacks
// editVersion, which an outline may do.
testReader(
  "a course's outline",
  (reply) => readCourseOutline(reply, context, '原课程归属已变化'),
  outline('vod://1'),
  outline(null),
  { ...outline(undefined), editVersion: undefined },
);

// Each row calls its reader lazily, so the error is thrown inside expect and not while the table
// is being built.
test.each([
  ['unbound with a video', () => readBinding({ ...binding, state: 'unbound' }), '课时关联信息无法核对'],
  [
    'pending without a revision',
    () => readBinding({ ...binding, state: 'pending', assetRevision: null }),
    '课时关联信息无法核对',
  ],
  [
    "another lesson's binding",
    () => readBinding({ ...binding, lessonId: other.lessonId }),
    '课时关联信息无法核对',
  ],
  ['an item more', () => readBatch(whole), '批次回执与原请求不一致'],
  ['an item out of its place', () => reread({ sortOrder: 1 }), '批次课时顺序与原请求不一致'],
  ['another item than before', () => reread({ id: other.id }), '批次课时顺序与原请求不一致'],
  [
    'another asset than before',
    () => reread({ asset: { ...item.asset, id: other.asset.id } }),
    '批次课时顺序与原请求不一致',
  ],
  ['another file', () => reread({ asset: { ...item.asset, fileSize: 1 } }), '批次文件与原请求不一致'],
  [
    'a grant for another video',
    () => readGrant({ ...grant, upload: { ...upload, videoId: 'v2' } }),
    '视频任务与当前课程不匹配',
  ],
  [
    'a grant for another asset',
    () => readGrant({ ...grant, libraryAssetId: other.asset.id }),
    '上传授权与原素材不一致',
  ],
])('%s is refused', (_, read, sentence) => expect(read).toThrow(sentence));
