/*
 * Tests the uploads in two ways. The readers get handmade replies that either fit or differ in one
 * detail, and the functions that send requests run against a connected sandbox, whose list of sent
 * requests shows what left and what didn't. The constants at the top all describe one audio file,
 * asset a of community c, so a change to one of them usually has to be made in the others too.
 */
import { expect, test, vi } from 'vitest';

import { testReader } from '../../core/testing/replies';
import { connectSandbox } from '../../core/testing/sandbox';
import { addFile } from '../../platform/files.node';
import { checkedAssetRecovery, readCompletedAsset, readUploadGrant } from './assetGrant';
import { parseCourseAssetIdentity, readCourseAssetIdentity } from './courseAssetIdentity';
import { completeCourseAsset, initCourseAsset, recoverCourseAsset } from './courseAssets';
import { inspectCourseFile } from './inspectCourseFile';
import { putCourseFile } from './putCourseFile';
import { verifyVodResponse } from './verifyVodResponse';

/**
 * Stays unaborted throughout; the test that stops a transfer makes its own controller.
 */
const { signal } = new AbortController();
const context = { token: 't', accountId: 'u', communityId: 'c', courseId: 'x' };
/**
 * Three bytes, like the 'abc' that granted() sends, because the size is announced before the
 * transfer.
 */
const file = { fileName: '朗读.mp3', mimeType: 'audio/mpeg', byteSize: 3 };
const objectKey = 'communities/c/courses/lesson_media/a.mp3';
const upload = { method: 'PUT', uploadUrl: 'https://files.example/a', objectKey, headers: {} };
const asset = { id: 'a', status: 'ready', ...file };
/**
 * Fits three readers at once: as a grant, as a recovered asset and as a completed one. Because its
 * status is ready, the last two also check `assetUrl`.
 */
const grant = { purpose: 'lesson_media', asset, upload, assetUrl: `oss://${objectKey}` };
/**
 * The times are exactly one hour apart, and neither `upload` nor `assetUrl` is present; the parser
 * insists on both.
 */
const identity = {
  contract: 'course-asset-upload-identity-v1',
  requestKey: 'k',
  communityId: 'c',
  uploaderUserId: 'u',
  purpose: 'lesson_media',
  canAuthorizeUpload: false,
  canCreateNewRequest: false,
  objectKey,
  expired: false,
  createdAt: '2026-01-01T00:00:00Z',
  requestExpiresAt: '2026-01-01T01:00:00Z',
  asset: { ...asset, kind: 'file' },
};
/**
 * The course is that of `context`, and the lesson and video are the ones that readTask expects.
 */
const task = {
  courseId: 'x',
  lessonId: 'l',
  provider: 'aliyun',
  videoId: 'v',
  status: 'ready',
  providerStatus: '',
};

/**
 * These readers fix every argument but the reply, so that the table below can call them all alike.
 */
const readGrant = (reply: unknown) => readUploadGrant(reply, 'lesson_media', context);
const readRecovered = (reply: unknown) => checkedAssetRecovery(reply, 'lesson_media', context, file);
const readCompleted = (reply: unknown) => readCompletedAsset(reply, 'a', 'lesson_media', context);
const readIdentity = (reply: unknown) => parseCourseAssetIdentity(reply, 'k', 'lesson_media', context, file);
const readTask = (reply: unknown) => verifyVodResponse(reply, context, 'l', 'v');

testReader('a grant', readGrant, grant);
testReader('a recovered asset', readRecovered, grant);
testReader('a completed asset', readCompleted, grant);
testReader('an identity', readIdentity, identity);
testReader('a video task', readTask, { upload: task });

// Each row spoils one detail of a fitting reply and names part of the sentence that must refuse
// it. The key that ends in /../b still begins with the right stem, but what follows the dot,
// mp3/../b, isn't a plain extension. The expired identity fails because its asset is ready instead
// of pending.
test.each([
  [
    readGrant,
    { ...grant, upload: { ...upload, objectKey: objectKey.replace('/c/', '/d/') } },
    '与当前课程不匹配',
  ],
  [readGrant, { ...grant, upload: { ...upload, expiresAt: '2020-01-01T00:00:00Z' } }, '上传授权已过期'],
  [readRecovered, { ...grant, assetUrl: 'https://files.example/a' }, '原素材私有地址不匹配'],
  [readRecovered, { ...grant, upload: { ...upload, objectKey: `${objectKey}/../b` } }, '与上传记录不匹配'],
  [readRecovered, { ...grant, asset: { ...asset, byteSize: 4 } }, '与上传记录不匹配'],
  [readCompleted, { ...grant, assetUrl: 'https://files.example/a' }, '已拒绝公开地址'],
  [readCompleted, { ...grant, asset: { ...asset, status: 'pending' } }, '文件仍在扫描或处理中'],
  [readCompleted, { ...grant, asset: { ...asset, id: 'b' } }, '课件校验响应不匹配'],
  [readIdentity, { ...identity, requestExpiresAt: '2026-01-01T00:59:59Z' }, '原素材身份与上传记录不一致'],
  [readIdentity, { ...identity, expired: true }, '原素材身份与上传记录不一致'],
  [readIdentity, { ...identity, upload }, '原素材身份与上传记录不一致'],
  [readTask, { upload: { ...task, providerStatus: 'DevelopmentMockUpload' } }, '不是实际 VOD 任务'],
  [readTask, { upload: { ...task, videoId: 'w' } }, '不是实际 VOD 任务'],
])('a reply about something else is refused, case %#', (read, reply, sentence) => {
  expect(() => read(reply)).toThrow(sentence);
});

// The third column is the real size of the file, while a `size` in the second is what the picker
// claims. The last is the type found or part of the refusal. The long name has 181 characters, 177
// letters and .pdf.
test.each([
  ['audio', { name: 'lesson.MP3', mimeType: 'application/octet-stream' }, 3, 'audio/mpeg'],
  ['file', { name: 'a.zip', mimeType: 'application/x-zip-compressed' }, 3, 'application/zip'],
  ['file', { name: 'a.pdf', mimeType: 'application/x-zip-compressed' }, 3, '文件类型与扩展名不一致'],
  ['file', { name: `${'a'.repeat(177)}.pdf` }, 3, '文件格式或文件名不支持'],
  ['file', { name: 'a/b.pdf' }, 3, '文件格式或文件名不支持'],
  ['file', { name: 'a.pdf', uri: 'content://a' }, 3, '文件格式或文件名不支持'],
  ['file', { name: 'a.pdf', size: 4 }, 3, '已变化或超过本端上限（200 MiB）'],
  ['cover', { name: 'a.png' }, 10_485_760, 'image/png'],
  ['cover', { name: 'a.png' }, 10_485_761, '（10 MiB）'],
  ['cover', { name: 'a.png' }, 0, '（10 MiB）'],
] as const)('a picked %s, case %#', async (kind, picked, size, outcome) => {
  // The row is spread last, so that a `uri` of its own replaces the address of the added file.
  const inspected = inspectCourseFile({ uri: addFile('picked', new Uint8Array(size)), ...picked }, kind);
  // String turns a refusal into text, so both kinds of outcome are compared in the same way.
  expect(await inspected.then(({ mimeType }) => mimeType, String)).toContain(outcome);
});

/**
 * Signs in to a new sandbox and obtains one real grant. That request is already among the sent
 * ones, which matters to tests that count them.
 */
async function granted() {
  const sandbox = connectSandbox();
  const { accounts, communities } = sandbox.world;
  const own = {
    token: await sandbox.signIn(),
    accountId: accounts.lin.id,
    communityId: communities.reading.id,
  };
  const { asset: made, upload: target } = await initCourseAsset(file, 'lesson_media', own, signal);
  // Uses the granted address and the lasting signal unless a test passes its own.
  const put = (url = target!.uploadUrl, stop = signal) =>
    putCourseFile({ uri: addFile('a.mp3', 'abc') }, url, target!.headers, stop, () => {});
  return { ...sandbox, own, put, assetId: made.id, url: target!.uploadUrl };
}

test('an asset is ready only once the storage has confirmed its bytes', async () => {
  const { own, put, assetId, url, sent } = await granted();
  const complete = () => completeCourseAsset(assetId, 'lesson_media', own, signal, file);
  // Plain http, a user name before the host and a fragment are each refused before a PUT leaves,
  // as the count of 0 shows.
  for (const unsafe of [url.replace('https', 'http'), url.replace('//', '//me@'), `${url}#part`]) {
    await expect(put(unsafe)).rejects.toThrow('上传地址不安全，已停止传输');
  }
  expect(sent('PUT')).toHaveLength(0);
  // The extra character makes it an address that wasn't granted. That PUT isn't confirmed, so
  // completing finds the asset not ready, but not rejected either.
  await expect(put(`${url}0`)).rejects.toThrow('文件传输未确认，请查询原任务状态');
  await expect(complete()).rejects.toMatchObject({ failed: false });
  await put();
  expect(await complete()).toBe(`oss://communities/${own.communityId}/courses/lesson_media/${assetId}.mp3`);
});

test('a transfer that is stopped on its way says so', async () => {
  const { put, url, faults, sent } = await granted();
  // The held PUT keeps the transfer open, so that the abort comes while it's under way.
  faults.hold('PUT /{...key}');
  const stop = new AbortController();
  // The rejection is caught right here, or it could count as unhandled while the test waits for
  // something else.
  const outcome = put(url, stop.signal).catch(String);
  await vi.waitFor(() => expect(sent('PUT')).toHaveLength(1));
  stop.abort();
  expect(await outcome).toContain('传输已中止，原任务可继续查询');
});

test("nothing is asked for on a shut path, or with another account's right", async () => {
  const { own, sent } = await granted();
  // granted() has already read the access context, so the test compares counts instead of
  // expecting none.
  const before = sent('GET /account/access-context').length;
  await expect(initCourseAsset(file, 'cover', own, signal, 'key')).rejects.toThrow('原素材查询暂未开放');
  await expect(recoverCourseAsset('key', 'cover', own, file, signal)).rejects.toThrow('原素材查询暂未开放');
  await expect(readCourseAssetIdentity('key', 'cover', own, file, signal)).rejects.toThrow(
    '只读核对暂未开放',
  );
  // The shut flag stops all three calls before the right is proved, so not even the access context
  // is asked for.
  expect(sent('GET /account/access-context')).toHaveLength(before);
  await expect(initCourseAsset(file, 'cover', { ...own, accountId: 'other' }, signal)).rejects.toThrow(
    '权限已变化',
  );
  // The one request is that of granted(); the proof for the other account failed before a second
  // could leave.
  expect(sent('POST /communities/{id}/courses/assets/init')).toHaveLength(1);
});
