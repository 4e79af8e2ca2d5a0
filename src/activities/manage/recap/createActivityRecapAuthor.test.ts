import { expect, test } from 'vitest';

import { apiRequest } from '../../../core/api';
import { uuid } from '../../../core/ids';
import { testReader } from '../../../core/testing/replies';
import { connectSandbox } from '../../../core/testing/sandbox';
import { addFile } from '../../../platform/files.node';
import { http } from '../../../platform/http';
import { createActivityRecapAuthor } from './createActivityRecapAuthor';
import { EMPTY_MEDIA, readManagedRecap, type RecapForm, recapPayload } from './recapPayload';
import { readImageGrant } from './uploadRecapImage';

const PUT = 'PUT /activities/{id}/recap';
const INIT = 'POST /communities/{id}/attachments/init';
const url = 'https://cdn.example.com/a.jpg';
const form: RecapForm = {
  title: ' 回顾 ',
  body: '正文\n',
  status: 'draft',
  media: [{ ...EMPTY_MEDIA, url }],
};
const withMedia = (change: object) => ({ media: [{ ...EMPTY_MEDIA, url, ...change }] });

async function open(title = '冬日旧书市集') {
  const sandbox = connectSandbox();
  const { id, communityId } = sandbox.world.activities.titled(title);
  const author = createActivityRecapAuthor({
    accountId: sandbox.world.accounts.lin.id,
    token: await sandbox.signIn(),
    communityId,
    activityId: id,
    request: apiRequest,
    fetchFile: (address, init) => http.fetch(address, init),
    isCurrent: () => true,
  });
  return { ...sandbox, author, id };
}

test.each([
  [{ title: ' 回 ' }, '请填写2至160字标题'],
  [{ body: ' ' }, '请填写2至160字标题'],
  [{ media: Array(31).fill(form.media[0]) }, '请填写2至160字标题'],
  [withMedia({ caption: '图'.repeat(241) }), '媒体类型或说明不符合要求'],
  [withMedia({ url: '' }), '下载地址暂时不可用'],
  [withMedia({ url: 'https://cdn.example.com/secret.jpg' }), '下载地址暂时不可用'],
  [withMedia({ posterUrl: `${url}?sign=1` }), '回顾仅使用公开媒体地址'],
])('recap %# is refused', (change, sentence) => {
  expect(() => recapPayload({ ...form, ...change }, 'secret')).toThrow(sentence);
});

test('before its end an activity can have a draft, and no more', async () => {
  const { author, sent } = await open('旧书交换日');
  const { baseline, recap } = await author.save((await author.load()).baseline, form);
  expect(recap).toEqual({ ...form, title: '回顾', body: '正文' });
  await expect(author.save(baseline, { ...form, status: 'published' })).rejects.toThrow('不允许发布回顾');
  expect(sent(PUT)).toHaveLength(1);
});

test('what another phone has written is not overwritten', async () => {
  const { author, world, id, sent } = await open('读书会两周年');
  const { baseline } = await author.load();
  world.recaps.of(id)!.body = '别人改过了';
  await expect(author.save(baseline, form)).rejects.toThrow('回顾已发生变化，输入已保留，请重新核对后保存');
  expect(sent(PUT)).toEqual([]);
});

test('a save counts only when the reply and a new read both show it', async () => {
  const { author, faults, world, id } = await open();
  faults.once(PUT, { change: 'body', to: '别的' });
  await expect(author.save('null', form)).rejects.toThrow('回顾保存结果尚未确认');

  const { baseline } = await author.load();
  const answer = faults.hold(PUT);
  const saving = author.save(baseline, { ...form, body: '第二稿' });
  await expect.poll(() => world.recaps.of(id)?.body).toBe('第二稿');
  world.recaps.of(id)!.body = '别的';
  answer();
  await expect(saving).rejects.toThrow('回顾保存结果尚未确认');
});

test.each([
  ['a.heic', 'image/heic', 1],
  ['a.png', 'image/png', 10 * 2 ** 20 + 1],
])('%s of type %s and %d bytes is not uploaded', async (name, mimeType, size) => {
  const { author, sent } = await open();
  const uri = addFile(name, 'x'.repeat(size));
  await expect(author.uploadImage({ uri, mimeType })).rejects.toThrow('单张不超过10MB');
  expect(sent('POST')).toEqual([]);
});

test.each([
  [INIT, { change: 'upload.headers.Authorization', to: 'OSS x' }, '图片上传授权包含账号凭据', 0],
  [INIT, { change: 'upload.uploadUrl', to: 'https://10.0.0.1/a' }, '上传授权地址不安全', 0],
  ['PUT /{...key}', { refuse: 403 }, '图片上传未完成，请稍后重试', 1],
  ['POST /attachments/{id}/complete', { change: 'status', to: 'pending' }, '图片安全检测未完成', 1],
])('an upload fails when %s meets %o', async (route, fault, sentence, transfers) => {
  const { author, faults, sent } = await open();
  faults.once(route, fault);
  const asset = { uri: addFile('a.png', 'picture'), mimeType: 'image/png' };
  await expect(author.uploadImage(asset)).rejects.toThrow(sentence);
  expect(sent('PUT /{...key}')).toHaveLength(transfers);
});

test('a picture is added though its safety check goes on for a while', async () => {
  const { author } = await open();
  const asset = { uri: addFile('a.png', 'picture'), mimeType: 'image/png', fileName: '慢.png' };
  expect((await author.uploadImage(asset)).url).toMatch(/^https:/);
});

const id = uuid();
testReader(
  'managed recap',
  (reply) => readManagedRecap(reply, id, 'secret'),
  { ...form, activityId: id },
  null,
);
const grant = (uploadUrl: string | null) => ({
  attachment: { id, kind: 'image' },
  upload: { method: 'PUT', uploadUrl, headers: {} },
});
testReader('grant of a picture', (reply) => readImageGrant(reply, 'secret'), grant(url), grant(null));
