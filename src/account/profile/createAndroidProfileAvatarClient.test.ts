import { expect, test } from 'vitest';

import { apiRequest } from '../../core/api';
import { connectSandbox } from '../../core/testing/sandbox';
import { addFile } from '../../platform/files.node';
import { http } from '../../platform/http';
import { createAndroidProfileAvatarClient } from './createAndroidProfileAvatarClient';

const [GRANT, PUT, COMPLETE] = [
  'POST /me/avatar/uploads',
  'PUT /{...key}',
  'POST /me/avatar/uploads/complete',
];
const MISMATCH = '头像上传授权不匹配，请重新选择图片';
const LEAK = '拒绝将账号令牌传给文件存储';
const UNVERIFIED = '头像核验未完成，预览已保留，请重新选择图片。';
const LIMIT = 5 * 1024 * 1024;

async function open() {
  const sandbox = connectSandbox();
  const token = await sandbox.signIn();
  const statuses: string[] = [];
  const screen = { isThere: true };
  const client = createAndroidProfileAvatarClient({
    accountId: sandbox.world.accounts.lin.id,
    token,
    request: apiRequest,
    fetch: (url, init) => http.fetch(url, init),
    isCurrent: () => screen.isThere,
    onDraft: ({ status }) => statuses.push(status),
  });
  const select = () => client.select({ uri: addFile('我的照片.png', 'picture') });
  return { ...sandbox, token, statuses, screen, client, select };
}

test("the largest picture goes up under a neutral name, with the picker's type when the file has none", async () => {
  const { client, select, sent, statuses } = await open();
  const first = client.select({ uri: addFile('我的照片', new Uint8Array(LIMIT)), mimeType: 'image/webp' });
  await expect(select()).rejects.toThrow('正在处理头像，请勿重复操作');
  await first;
  expect(sent(GRANT).map(({ body }) => body)).toEqual([
    { fileName: 'avatar.webp', mimeType: 'image/webp', byteSize: LIMIT },
  ]);
  expect(statuses).toEqual(['uploading', 'scanning', 'ready']);
});

test.each([
  [() => ({ uri: 'https://a.example/b.png' }), '请选择本机相册中的图片'],
  [() => ({ uri: 'file:///gone.heic', mimeType: 'image/heic' }), '头像仅支持 JPG、PNG 或 WebP'],
  [() => ({ uri: addFile('a.pdf', 'x'), mimeType: 'image/png' }), '头像仅支持 JPG、PNG 或 WebP'],
  [() => ({ uri: addFile('a.png', '') }), '无法读取图片大小，或头像超过 5MB'],
  [() => ({ uri: addFile('a.png', new Uint8Array(LIMIT + 1)) }), '无法读取图片大小，或头像超过 5MB'],
])('a wrong file is refused before any request (%#)', async (picture, sentence) => {
  const { client, log, statuses } = await open();
  await expect(client.select(picture())).rejects.toThrow(sentence);
  expect([log, statuses]).toEqual([[], []]);
});

test.each<[string, (token: string) => unknown, string]>([
  ['upload.objectKey', () => 'avatars/someone/0123456789abcdef.png', MISMATCH],
  ['upload.method', () => 'POST', MISMATCH],
  ['upload.headers', () => undefined, MISMATCH],
  ['upload.uploadUrl', () => 'https://192.168.0.2/a', '上传授权地址不安全'],
  ['upload.uploadUrl', (token) => `https://a.example/?t=${token}`, LEAK],
  ['upload.headers', () => ({ Cookie: 'a' }), LEAK],
  ['upload.headers', (token) => ({ 'x-note': `for ${token}` }), LEAK],
])('no byte leaves under a grant with a wrong %s (%#)', async (change, to, sentence) => {
  const { select, faults, token, sent, statuses } = await open();
  faults.once(GRANT, { change, to: to(token) });
  await expect(select()).rejects.toThrow(sentence);
  expect([sent(PUT), statuses]).toEqual([[], ['uploading', 'failed']]);
});

test.each([
  [PUT, { refuse: 403 }, '头像直传失败，预览已保留，请重新选择图片'],
  [COMPLETE, { refuse: 422 }, '头像未通过安全检测，请重新选择图片。'],
  [COMPLETE, { refuse: 425, code: 'OTHER' }, UNVERIFIED],
  [COMPLETE, { change: 'objectKey', to: 'other' }, UNVERIFIED],
  [COMPLETE, { change: 'avatarUrl', to: 'http://a.example/b' }, UNVERIFIED],
])('%s with %j ends the attempt', async (route, fault, sentence) => {
  const { client, select, faults, statuses } = await open();
  faults.once(route, fault);
  await expect(select()).rejects.toThrow(sentence);
  expect(statuses.at(-1)).toBe('failed');
  await expect(client.recheck()).rejects.toThrow('请重新选择头像');
});

test('a screen that has gone hears nothing more', async () => {
  const { select, faults, screen, statuses, sent } = await open();
  const answer = faults.hold(PUT);
  const selecting = select();
  await expect.poll(() => sent(PUT)).toHaveLength(1);
  screen.isThere = false;
  answer();
  await expect(selecting).rejects.toThrow('账号或页面已变化，请重新进入');
  expect([statuses, sent(COMPLETE)]).toEqual([['uploading'], []]);
});
