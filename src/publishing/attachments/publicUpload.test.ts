import { expect, test, vi } from 'vitest';

import { apiRequest } from '../../core/api';
import { testReader } from '../../core/testing/replies';
import { connectSandbox } from '../../core/testing/sandbox';
import { inspectFile } from '../../core/inspectFile';
import { transferCourseFile } from '../../courses/media/transferCourseFile';
import { willPickFiles } from '../../platform/documentPicker.node';
import { addFile } from '../../platform/files.node';
import { createAndroidPublicPostUpload, type PublicPostUploadPorts } from './createAndroidPublicPostUpload';
import { pickPrivatePostFile } from './pickPrivatePostFile';
import { readPendingAttachment, readPublicGrant, readReadyAttachment } from './publicAttachmentReplies';
import { readPrivateGrant } from './readPrivateGrant';

const INIT = 'POST /communities/{id}/attachments/init';
const PUT = 'PUT /{...key}';
const COMPLETE = 'POST /attachments/{id}/complete';

const localFile = (fileName = 'photo.jpeg', mimeType = 'image/jpeg') => ({
  uri: addFile(fileName, 'bytes'),
  fileName,
  mimeType,
  byteSize: 5,
});

async function setUp(ports: Partial<PublicPostUploadPorts> = {}) {
  const sandbox = connectSandbox();
  const token = await sandbox.signIn();
  const uploader = createAndroidPublicPostUpload({
    communityId: sandbox.world.communities.reading.id,
    token,
    isCurrent: () => true,
    authorize: async () => {},
    inspect: async (file) => ({ ...file, fingerprint: (await inspectFile(file.uri))!.fingerprint }),
    request: apiRequest,
    transfer: transferCourseFile,
    ...ports,
  });
  const counts = () => [INIT, PUT, COMPLETE].map((route) => sandbox.sent(route).length);
  return { ...sandbox, token, uploader, counts };
}

test('a file is uploaded once, and the same bytes are served at its address', async () => {
  const { uploader, counts, handle } = await setUp();
  const file = localFile();
  const first = uploader.upload(file);
  await expect(uploader.upload(file)).rejects.toThrow('正在处理附件，请勿重复发布');
  const id = await first;
  expect(await uploader.upload(file)).toBe(id);
  expect(counts()).toEqual([1, 1, 1]);
  expect(await (await handle(new Request(uploader.publicReference(id)))).text()).toBe('bytes');
  uploader.reset();
  expect(() => uploader.publicReference(id)).toThrow('图片尚未完成安全检查');
});

test.each([
  [PUT, [1, 2, 1]],
  [COMPLETE, [1, 1, 2]],
])('after a lost %s the next upload goes on from there', async (route, expected) => {
  const { uploader, faults, counts } = await setUp();
  const file = localFile();
  faults.once(route, { lost: 'before' });
  await expect(uploader.upload(file)).rejects.toThrow();
  await uploader.upload(file);
  expect(counts()).toEqual(expected);
});

const NEVER_AGAIN = '不会重复创建附件';
const NO_GRANT = '原附件上传授权不可用或已过期';

test.each([
  ['attachment.publicUrl', '', '附件尚未准备好', NEVER_AGAIN],
  ['attachment.visibility', 'paid', '附件尚未确认', NEVER_AGAIN],
  ['upload.objectKey', 'another.jpg', '附件上传授权不一致', NO_GRANT],
  ['upload.headers', [], '附件上传授权不一致', NO_GRANT],
  ['upload.headers', { HOST: 'a' }, '附件上传授权不安全', NO_GRANT],
  ['upload.headers', { a_b: 'a' }, '附件上传授权不安全', NO_GRANT],
  ['upload.headers', { a: 'a\nb' }, '附件上传授权不安全', NO_GRANT],
  ['upload.headers', { Authorization: 'bearer a' }, '附件上传授权不安全', NO_GRANT],
  ['upload.expiresAt', 'soon', '附件上传授权时间无法确认', NO_GRANT],
  ['upload.expiresAt', '2020-01-01T00:00:00Z', NO_GRANT, NO_GRANT],
  ['upload.uploadUrl', 'https://10.0.0.1/a', '下载地址暂时不可用', NO_GRANT],
])('with %s = %j no byte leaves and no second attachment is made', async (change, to, first, second) => {
  const { uploader, faults, counts } = await setUp();
  const file = localFile();
  faults.once(INIT, { change, to });
  await expect(uploader.upload(file)).rejects.toThrow(first);
  await expect(uploader.upload(file)).rejects.toThrow(second);
  expect(counts()).toEqual([1, 0, 0]);
});

test.each([
  { mimeType: 'image/png' },
  { fileName: 'notes' },
  { fileName: 'a/b.jpg' },
  { fileName: `${'a'.repeat(177)}.jpg` },
  { byteSize: 0 },
  { byteSize: 52_428_801 },
])('a file with %j is refused unsent', async (change) => {
  const { uploader, counts } = await setUp();
  await expect(uploader.upload({ ...localFile(), ...change })).rejects.toThrow('请选择50MB以内');
  expect(counts()).toEqual([0, 0, 0]);
});

test('an upload that is cancelled after its transfer is not completed', async () => {
  const transfer = vi.fn(async () => uploader.cancel());
  const { uploader, counts }: Awaited<ReturnType<typeof setUp>> = await setUp({ transfer });
  await expect(uploader.upload(localFile())).rejects.toThrow('账号、社群或页面已变化');
  expect(counts()).toEqual([1, 0, 0]);
});

test('an upload that is cancelled during the safety check keeps no other waiting', async () => {
  const { uploader, faults, counts } = await setUp();
  const file = localFile();
  faults.once(COMPLETE, { refuse: 425, code: 'OBJECT_SCAN_PENDING' });
  const cancelled = uploader.upload(file).catch(({ message }: Error) => message);
  await vi.waitFor(() => expect(counts()).toEqual([1, 1, 1]));
  await new Promise((resolve) => setTimeout(resolve, 50));
  uploader.cancel();
  await vi.waitFor(() => uploader.upload(file), { timeout: 1000 });
  expect([await cancelled, counts()]).toEqual([
    '账号、社群或页面已变化，请回到当前页面重新核对附件',
    [1, 1, 2],
  ]);
});

test('the 28th file is refused', async () => {
  const { uploader } = await setUp();
  for (let i = 0; i < 27; i++) await uploader.upload(localFile(`${i}.PDF`, 'application/pdf'));
  await expect(uploader.upload(localFile())).rejects.toThrow('当前附件尝试较多');
});

test.each([
  ['a.zip', { mimeType: 'application/x-zip-compressed' }, 'application/zip'],
  ['a.txt', { mimeType: 'application/octet-stream', size: undefined }, 'text/plain'],
  ['a.pdf', { mimeType: 'application/x-zip-compressed' }, '文件类型不匹配，请重新选择原文件'],
  ['a.pdf', { size: 7 }, '文件不可读取或已变化，请重新选择'],
  [' a.pdf', {}, '请选择50MB以内的图片、PDF、Office、ZIP或TXT文件'],
])('picking %j, reported as %j, gives %s', async (name, reported, outcome) => {
  willPickFiles([{ name, content: 'x', reported }]);
  expect(
    await pickPrivatePostFile().then(
      (file) => file?.mimeType,
      (error: Error) => error.message,
    ),
  ).toBe(outcome);
});

const id = '11111111-1111-4111-8111-111111111111';
const facts = { fileName: 'a.txt', mimeType: 'text/plain', byteSize: 1 };
const pending = { id, ...facts, kind: 'file', visibility: 'preview', status: 'pending', publicUrl: null };
const ready = { ...pending, status: 'ready', publicUrl: 'https://files.example.com/a' };
const grant = {
  method: 'PUT',
  objectKey: 'a',
  uploadUrl: ready.publicUrl,
  headers: {},
  expiresAt: '2030-01-01T00:00:00Z',
};

test('headers may carry a signature, but never the session', () => {
  const read = (authorization: string) =>
    readPublicGrant({ ...grant, headers: { authorization } }, 'a', 'secret');
  expect(read('OSS key:signature').headers).toEqual({ authorization: 'OSS key:signature' });
  expect(() => read('OSS secret')).toThrow('附件上传授权不安全');
});

const withoutHeaders = ({ headers: _headers, ...rest }: { headers: unknown }) => rest;
testReader('a new attachment', (reply) => readPendingAttachment(reply, facts), pending);
testReader('a completed attachment', (reply) => readReadyAttachment(reply, facts, id, 'secret'), ready);
testReader('a public grant', (reply) => withoutHeaders(readPublicGrant(reply, 'a', 'secret')), grant, {
  ...grant,
  expiresAt: null,
});
testReader('a private grant', (reply) => withoutHeaders(readPrivateGrant(reply, 'a', 'secret', 0)), grant);
