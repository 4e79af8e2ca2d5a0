import { beforeEach, expect, test } from 'vitest';

import { securePostDraftStorage } from '../../core/session/sessionStorage';
import { type Life, surviveCrashes } from '../../core/testing/crashes';
import { connectSandbox } from '../../core/testing/sandbox';
import { watchSessionExpiry } from '../../core/testing/watchSessionExpiry';
import { createMemoryStore, setSecureStore } from '../../platform/secureStore.node';
import { openPaidAttachmentUploads } from './openPaidAttachmentUploads';

const INIT = 'POST /communities/{id}/attachments/init';
const COMPLETE = 'POST /attachments/{id}/complete';
const ignore = () => {};

beforeEach(() => setSecureStore(createMemoryStore()));

async function textFile(text = 'one', fileName = 'a.txt') {
  const { addFile } = await import('../../platform/files.node');
  const { inspectFile } = await import('../../core/inspectFile');
  const uri = addFile(fileName, text);
  return { uri, fileName, mimeType: 'text/plain', ...(await inspectFile(uri))! };
}

const ownerIn = ({ world }: Life['sandbox'], token: string) => ({
  accountId: world.accounts.lin.id,
  communityId: world.communities.reading.id,
  token,
  isCurrent: () => true,
});

async function setUp() {
  const sandbox = connectSandbox();
  const owner = ownerIn(sandbox, await sandbox.signIn());
  const uploads = openPaidAttachmentUploads(owner);
  const phases = async () => (await uploads.restore()).map(({ phase }) => phase);
  const upload = async (...file: [text?: string, fileName?: string]) =>
    uploads.start(await textFile(...file), ignore);
  return { ...sandbox, ...owner, uploads, upload, phases };
}

test('nine different files are uploaded, and their ids keep their order', async () => {
  const { uploads, upload, world, log } = await setUp();
  expect(await uploads.prepareIds()).toEqual([]);
  expect(log).toEqual([]);
  await upload('0');
  await expect(upload('0')).rejects.toThrow('这个文件已在附件列表中');
  for (const text of '12345678') await upload(text);
  await expect(upload('9')).rejects.toThrow('每篇图文最多9个附件');
  expect(await uploads.prepareIds()).toEqual(world.postUploads.map(({ id }) => id));
});

test.each([
  [INIT, 'attachment.visibility', 'preview', '附件资料暂时无法确认', 'init_unknown'],
  [INIT, 'attachment.fileName', 'b.txt', '附件准备结果不一致', 'init_unknown'],
  [INIT, 'upload.objectKey', 'communities/a.txt', '附件上传信息不一致', 'upload_pending'],
  [INIT, 'upload.headers', { cookie: 'a' }, '附件上传信息不一致', 'upload_pending'],
  [INIT, 'upload.uploadUrl', 'http://a.example.com/', '附件上传地址暂不可用', 'upload_pending'],
  [INIT, 'upload.expiresAt', '2020-01-01T00:00:00Z', '本次上传已过期', 'upload_pending'],
  [COMPLETE, 'status', 'pending', '附件尚未确认', 'upload_pending'],
])('%s with %s = %j leaves an entry that blocks', async (route, change, to, sentence, phase) => {
  const { uploads, upload, phases, faults } = await setUp();
  faults.once(route, { change, to });
  await expect(upload()).rejects.toThrow(sentence);
  const [entry] = await uploads.restore();
  await expect(upload('two')).rejects.toThrow('请先确认原附件，不要重复选择或上传');
  await expect(uploads.prepareIds()).rejects.toThrow('请先确认全部原附件');
  await expect(uploads.discardReady(entry!.localId)).rejects.toThrow('不能移除未知上传记录');
  expect(await phases()).toEqual([phase]);
});

test('a file that fails the safety check makes room for others, also once its verdict is asked for again', async () => {
  const { uploads, upload, phases, faults } = await setUp();
  await upload('zero');
  await expect(upload('one', '违规.txt')).rejects.toThrow('附件未通过安全检测');
  expect(await phases()).toEqual(['ready']);

  faults.once(COMPLETE, { lost: 'after' });
  await expect(upload('two', '违规.txt')).rejects.toThrow();
  const [, entry] = await uploads.restore();
  faults.once(COMPLETE, { refuse: 425, code: 'OBJECT_SCAN_PENDING' });
  await expect(uploads.confirm(entry!.localId)).rejects.toThrow('附件尚未确认，请稍后确认原附件');
  faults.once(COMPLETE, { refuse: 422, code: 'OBJECT_SCAN_REJECTED' });
  await expect(uploads.confirm(entry!.localId)).rejects.toThrow('附件未通过安全检测');
  expect(await uploads.prepareIds()).toHaveLength(1);
});

test.each([
  ['GET /account/access-context', 'currentCommunity.capabilities', [], '未获得授权'],
  ['GET /posts/paid-capabilities', 'privateAttachmentsEnabled', 'true', '暂未开放私有附件上传'],
])('without the leave of %s nothing is recorded', async (route, change, to, sentence) => {
  const { upload, phases, faults } = await setUp();
  faults.once(route, { change, to });
  await expect(upload()).rejects.toThrow(sentence);
  expect(await phases()).toEqual([]);
});

test('an expired session leads to sign-in', async () => {
  const { upload, faults } = await setUp();
  const expired = watchSessionExpiry();
  faults.once(INIT, { refuse: 401 });
  await expect(upload()).rejects.toThrow();
  expect(expired).toHaveBeenCalledOnce();
});

test.each([
  ['"version":1', '"version":1,"more":1'],
  ['"phase"', '"uri":"file:///a","phase"'],
  ['"ready"', '"init_unknown"'],
  ['a.txt', 'a.exe'],
])('a journal with %s changed to %s blocks and stays', async (from, to) => {
  const { upload, accountId, communityId } = await setUp();
  await upload();
  const key = `paid-attachments.v1.${accountId}.${communityId}`;
  const damaged = (await securePostDraftStorage.read(key))!.replace(from, to);
  await securePostDraftStorage.write(key, damaged);
  await expect(upload('two')).rejects.toThrow('本机附件记录暂时无法确认');
  expect(await securePostDraftStorage.read(key)).toBe(damaged);
});

test('an entry goes only for a post of its author that carries it', async () => {
  const { uploads, upload, accountId, communityId } = await setUp();
  const [carried, other] = [await upload(), await upload('two')];
  const id = carried.attachmentId!;
  const file = { ...carried, id, kind: 'file', status: 'ready', publicUrl: null, visibility: 'paid' };
  const offer = { offerId: id, priceMinor: 1, diamondAmount: 1, unlocked: true, attachments: [file] };
  const post = { id, communityId, author: { id: accountId }, paidContent: offer };
  for (const change of [
    { author: { id } },
    { communityId: id },
    { paidContent: { ...offer, unlocked: false } },
    { paidContent: { ...offer, attachments: [{ ...file, status: 'pending' }] } },
    { paidContent: { ...offer, attachments: [{ ...file, byteSize: 9 }] } },
  ]) {
    await expect(uploads.acknowledge({ ...post, ...change }, [id])).rejects.toThrow('尚未核对一致');
  }
  await uploads.acknowledge(post, [id]);
  expect(await uploads.restore()).toEqual([other]);
});

test('a file that has left with a post stays, but keeps no other post from its own files', async () => {
  const { uploads, upload, phases, ...owner } = await setUp();
  const [first] = [await upload(), await upload('two')];
  await uploads.markSent([first.attachmentId!]);
  expect(await uploads.prepareIds()).toEqual([(await uploads.restore())[1]!.attachmentId]);
  await upload('one', 'b.txt');
  expect(await phases()).toEqual(['sent', 'ready', 'ready']);
  expect(await openPaidAttachmentUploads(owner).restore()).toEqual(await uploads.restore());

  await uploads.discardReady(first.localId);
  expect(await phases()).toEqual(['ready', 'ready']);
});

const reopen = async ({ sandbox, token }: Life) =>
  (await import('./openPaidAttachmentUploads')).openPaidAttachmentUploads(ownerIn(sandbox, token));

test('an upload survives a crash anywhere', () =>
  surviveCrashes({
    write: async (life) => (await reopen(life)).start(await textFile(), ignore),
    async restart(life) {
      const [entry] = await (await reopen(life)).restore();
      if (!entry) return 'nothing';
      return entry.phase === 'ready' ? 'done' : 'pending';
    },
    effects: ({ world }) => world.postUploads.length,
  }));
