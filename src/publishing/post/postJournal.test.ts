import { beforeEach, expect, test } from 'vitest';

import { API_URL, apiRequest } from '../../core/api';
import { securePostDraftStorage } from '../../core/session/sessionStorage';
import { type Life, surviveCrashes } from '../../core/testing/crashes';
import { testReader } from '../../core/testing/replies';
import { connectSandbox } from '../../core/testing/sandbox';
import { createPostCreateGuard, type PostCreateGuardOptions } from './createPostCreateGuard';
import { pendingPostStorageKey, type PostCreateDraft, readPostCreateDraft } from './postCreateRecord';
import { createMemoryStore, setSecureStore } from '../../platform/secureStore.node';

beforeEach(() => setSecureStore(createMemoryStore()));

const CREATE = 'POST /communities/{id}/posts';
const PENDING = '发布结果尚未确认，草稿已保留。请先查看我的内容，暂不要再次发布。';
const id = crypto.randomUUID();
const draft: PostCreateDraft = {
  title: ' 小结 ',
  body: '正文\n',
  attachmentIds: [],
  status: 'published',
  submitToPlaza: true,
};
const paidContent = { body: '付费正文', priceMinor: 990 };

async function start() {
  const sandbox = connectSandbox();
  const { accounts, communities } = sandbox.world;
  const owner = {
    accountId: accounts.lin.id,
    communityId: communities.reading.id,
    token: await sandbox.signIn(),
  };
  const phone = {
    apiUrl: API_URL,
    storage: securePostDraftStorage,
    request: apiRequest,
    isCurrent: () => true,
  };
  const open = (own?: Partial<PostCreateGuardOptions>) =>
    createPostCreateGuard({ ...owner, ...phone, ...own });
  return {
    ...sandbox,
    open,
    guard: open(),
    key: pendingPostStorageKey(owner.accountId, owner.communityId, API_URL),
  };
}

testReader(
  'a post to be created',
  readPostCreateDraft,
  { ...draft, attachmentIds: [id], paidContent, paidAttachmentIds: [id] },
  draft,
);

test('there are never two posts, wherever the app is killed', async () => {
  const posts = ({ world }: Life['sandbox']) =>
    world.posts.all.filter(({ title }) => title === '小结').length;
  const finished = new WeakSet<object>();
  async function open({ sandbox, account, token }: Life) {
    const owner = { accountId: account.id, communityId: sandbox.world.communities.reading.id, token };
    const record = (await import('./openPostCreateGuard')).openPostCreateGuard(true, {
      ...owner,
      isCurrent: () => true,
    });
    await record.reload();
    // The record goes only after this, so from here on the member knows of the post.
    return { ...record, finish: () => record.finish(async () => void finished.add(sandbox.world)) };
  }
  await surviveCrashes({
    async write(life) {
      const record = await open(life);
      await record.begin(draft);
      await record.finish();
    },
    async restart(life) {
      const record = await open(life);
      await record.finish().catch(() => {});
      const { ready, pending } = record.getSnapshot();
      if (!ready || pending) return 'pending';
      return finished.has(life.sandbox.world) ? 'done' : 'nothing';
    },
    effects: posts,
  });
});

test.each([
  [{ title: '长'.repeat(201) }, '草稿信息暂不完整'],
  [{ body: `${'长'.repeat(50_000)} ` }, '草稿信息暂不完整'],
  [{ body: '  ' }, '草稿信息暂不完整'],
  [{ attachmentIds: [id, id] }, '草稿信息暂不完整'],
  [{ attachmentIds: [id], paidAttachmentIds: [id] }, '私有附件记录不完整'],
  [{ paidContent, paidAttachmentIds: [id] }, '私有附件记录不完整'],
  [{ paidContent: { ...paidContent, priceMinor: 0 } }, '请填写付费正文'],
])('bad input is refused before anything is written: case %#', async (odd, sentence) => {
  const { guard, sent } = await start();
  await expect(guard.begin({ ...draft, ...odd })).rejects.toThrow(sentence);
  expect(await guard.restore()).toBeNull();
  expect(sent('POST')).toEqual([]);
});

test('the longest texts go out trimmed, once, without a key, and come back the same', async () => {
  const { guard, open, sent } = await start();
  const [title, body] = ['题'.repeat(199), `😀\r\n  ${'文'.repeat(49_993)}`];
  const first = guard.begin({ ...draft, title: ` ${title}`, body: `${body}\n`, paidContent });
  await expect(open().begin(draft)).rejects.toThrow('正在处理发布记录，请勿重复操作');
  await first;
  await expect(guard.begin(draft)).rejects.toThrow(PENDING);
  await guard.finish();
  expect(sent(CREATE).map((one) => [one.key ?? null, one.body])).toEqual([
    [null, { title, body, attachmentIds: [], status: 'published', paidContent }],
  ]);
  expect(await guard.restore()).toBeNull();
});

test('a reply about another community gives the record no id', async () => {
  const { guard, faults } = await start();
  faults.once(CREATE, { change: 'communityId', to: id });
  await expect(guard.begin(draft)).rejects.toThrow(PENDING);
  expect(await guard.restore()).toMatchObject({ postId: null });
});

test.each([
  ['id', id],
  ['communityId', id],
  ['author.id', id],
  ['title', ' 小结 '],
  ['body', '别的'],
  ['status', 'draft'],
  ['attachments', [{ id }]],
  ['paidContent', null],
  ['paidContent.priceMinor', 991],
])('a post read back with another %s keeps its record', async (change, to) => {
  const { guard, faults } = await start();
  const { postId } = await guard.begin({ ...draft, paidContent });
  faults.once('GET /posts/{id}', { change, to });
  await expect(guard.finish()).rejects.toThrow('原内容尚未核对一致，请先查看我的内容，不要重复发布');
  expect(await guard.restore()).toMatchObject({ postId });
});

test('someone who is gone before the request leaves no record; after it, one with the id', async () => {
  const { guard, open, sent } = await start();
  let isHere = true;
  const write = (key: string, text: string) =>
    securePostDraftStorage.write(key, text).then(() => void (isHere = false));
  const early = open({ storage: { ...securePostDraftStorage, write }, isCurrent: () => isHere });
  await expect(early.begin(draft)).rejects.toThrow('已变化');
  expect([await guard.restore(), sent(CREATE)]).toEqual([null, []]);

  await expect(open({ isCurrent: () => sent(CREATE).length === 0 }).begin(draft)).rejects.toThrow(PENDING);
  expect(await guard.finish()).toMatchObject({ title: '小结' });
});

test('a post whose private files can’t be noted stays, and leaves no record', async () => {
  const { guard, sent } = await start();
  await expect(guard.begin(draft, () => Promise.reject(new Error('full')))).rejects.toThrow('full');
  expect([await guard.restore(), sent(CREATE)]).toEqual([null, []]);
});

test('a damaged record blocks and stays', async () => {
  const { guard, key, sent } = await start();
  await securePostDraftStorage.write(key, '{"version":2');
  await expect(guard.begin(draft)).rejects.toThrow(
    '本机发布记录暂时无法读取，请先查看我的内容，不要重复发布',
  );
  expect([await securePostDraftStorage.read(key), sent('POST')]).toEqual(['{"version":2', []]);
});
