import { expect, test, vi } from 'vitest';

import type { World } from '../../../sandbox/world';
import type { Post } from '../../../sandbox/world/posts';
import { securePostDraftStorage } from '../../core/session/sessionStorage';
import { type Life, surviveCrashes } from '../../core/testing/crashes';
import { testReader } from '../../core/testing/replies';
import { connectSandbox } from '../../core/testing/sandbox';
import { watchSessionExpiry } from '../../core/testing/watchSessionExpiry';
import { createMemoryStore, setSecureStore } from '../../platform/secureStore.node';
import { readExistingPost } from './existingPost';
import type { ExistingPostDraft } from './existingPostDraft';
import { openExistingPostEditor } from './openExistingPostEditor';

const PATCH = 'PATCH /posts/{id}';
const id = '11111111-1111-4111-8111-111111111111';

const paidDraft = (world: World): Post => world.unpublishedPosts.find(({ paid }) => paid)!;
const paidPost = (world: World) => world.posts.titled('整理了读书会两年来读过的二十三本书');
const freePost = (world: World) => world.posts.titled('雨天适合读的五本薄书');

const scopeOf = ({ id: postId, communityId, authorId: accountId }: Post, token: string) => ({
  accountId,
  communityId,
  postId,
  token,
  isCurrent: () => true,
});

async function edit(choose: (world: World) => Post, before: (post: Post) => void = () => {}) {
  setSecureStore(createMemoryStore());
  const sandbox = connectSandbox();
  const held = choose(sandbox.world);
  before(held);
  const editor = openExistingPostEditor(scopeOf(held, await sandbox.signIn()));
  const { post, draft } = await editor.load();
  const save = (change: Partial<ExistingPostDraft>, added?: string[]) =>
    editor.save(post, { ...draft, ...change }, added);
  return { ...sandbox, held, editor, post, save, key: `post-edit.v1.${held.authorId}.${held.id}` };
}

test('a paid draft is saved trimmed, stays a draft, and is published on its own', async () => {
  const { editor, save, sent, key } = await edit(paidDraft);
  const saved = await save({
    title: ' ',
    body: ' 开头 ',
    paidBody: ' 全文\n',
    price: '8',
    attachmentIds: [],
  });
  expect(sent(PATCH)[0]?.body).toEqual({
    title: '',
    body: '开头',
    attachmentIds: [],
    paidContent: { body: '全文', priceMinor: 800 },
  });
  expect(saved).toMatchObject({ stage: 'recovered', action: 'save', post: { status: 'draft' } });
  expect(await editor.publish(saved.post)).toMatchObject({
    stage: 'recovered',
    action: 'publish',
    canEditPaid: false,
  });
  expect(await securePostDraftStorage.read(key)).toBeNull();
});

test('of a published paid post only the title is sent', async () => {
  const { save, sent } = await edit(paidPost);
  expect((await save({ title: '新标题' })).stage).toBe('recovered');
  expect(sent(PATCH)[0]?.body).toEqual({ title: '新标题' });
});

test.each([
  ['内容资料暂时不完整', freePost, { body: ' ' }, []],
  ['已发布内容的附件不可在此替换或移除', freePost, { attachmentIds: [] }, []],
  ['附件来源或编辑资格已变化', freePost, { attachmentIds: [id] }, [id]],
  ['附件来源或编辑资格已变化', paidDraft, { attachmentIds: [id] }, []],
  ['附件来源或编辑资格已变化', paidDraft, {}, [id]],
  ['价格须为0.01至1000元', paidDraft, { price: '0' }, []],
  ['当前仅可修改标题', paidPost, { price: '1000' }, []],
])('a save is refused unsent: %s', async (sentence, choose, change, added) => {
  const { save, sent, key } = await edit(choose);
  await expect(save(change, added)).rejects.toThrow(sentence);
  expect([sent(PATCH), await securePostDraftStorage.read(key)]).toEqual([[], null]);
});

test('a post that changed since it was shown is neither saved nor published', async () => {
  const { editor, held, post, save } = await edit(paidDraft);
  held.body = '别处改过';
  await expect(save({ title: '新' })).rejects.toThrow('内容已被更新，请重新加载后再保存');
  await expect(editor.publish(post)).rejects.toThrow('内容已被更新，请先重新加载再发布');
});

test('a draft that is too dear, or has a rejected file, is not published and leaves no record', async () => {
  const { editor, held, world, post, sent } = await edit(
    paidDraft,
    ({ paid }) => (paid!.priceMinor = 100_001),
  );
  await expect(editor.publish(post)).rejects.toThrow('价格须为0.01至1000元');
  world.paidFiles.find(({ status }) => status === 'rejected')!.postId = held.id;
  const reread = await editor.load();
  await expect(editor.publish(reread.post)).rejects.toThrow('当前内容或附件尚未满足发布条件');
  expect([reread.stage, sent('POST')]).toEqual(['ready', []]);
});

test.each(['record', 'files'])(
  'a save whose author goes while its %s are noted is not pending',
  async (what) => {
    const { editor, held, sent, signIn } = await edit(freePost);
    let isHere = true;
    const leaving = openExistingPostEditor({
      ...scopeOf(held, await signIn()),
      isCurrent: () => isHere,
      onSending: async () => {
        if (what === 'files') isHere = false;
      },
    });
    const { post, draft } = await leaving.load();
    const { write } = securePostDraftStorage;
    if (what === 'record')
      vi.spyOn(securePostDraftStorage, 'write').mockImplementationOnce(async (key, text) => {
        await write(key, text);
        isHere = false;
      });
    await expect(leaving.save(post, { ...draft, title: '新' })).rejects.toThrow('账号或页面已变化');
    expect([(await editor.load()).stage, sent(PATCH)]).toEqual(['ready', []]);
  },
);

test('a refused save stays pending with its input, and nothing more is sent until the post matches', async () => {
  const { editor, held, post, save, sent, faults } = await edit(freePost);
  faults.once(PATCH, { refuse: 409 });
  const pending = { stage: 'pending', action: 'save', draft: { title: '新' } };
  expect(await save({ title: '新' })).toMatchObject(pending);
  expect(await save({ title: '更新' })).toMatchObject(pending);
  expect(await editor.publish(post)).toMatchObject(pending);
  expect([sent(PATCH).length, sent('POST').length]).toEqual([1, 0]);
  held.title = '新';
  expect((await editor.load()).stage).toBe('recovered');
});

test('a reply with another status is no receipt, and an expired session leads to sign-in', async () => {
  const { editor, save, faults } = await edit(freePost);
  faults.once(PATCH, { change: 'status', to: 'hidden' });
  expect((await save({ title: '新' })).stage).toBe('pending');
  const expired = watchSessionExpiry();
  faults.once('GET /posts/{id}', { refuse: 401 });
  await expect(editor.load()).rejects.toThrow();
  expect(expired).toHaveBeenCalledOnce();
});

test.each([
  ['"version":1', '"version":1,"more":1'],
  ['"save"', '"publish"'],
  ['"6.00"', '"0"'],
  ['"addedIds":[]', `"addedIds":["${id}"]`],
])('a record with %s changed to %s blocks and stays', async (from, to) => {
  const { editor, save, faults, key } = await edit(paidDraft);
  faults.once(PATCH, { lost: 'before' });
  await save({ title: '新' });
  const damaged = (await securePostDraftStorage.read(key))!.replace(from, to);
  await securePostDraftStorage.write(key, damaged);
  await expect(editor.load()).rejects.toThrow('本机保存记录暂时无法确认');
  expect(await securePostDraftStorage.read(key)).toBe(damaged);
});

test.each([
  ['GET /posts/{id}', 'id', id, '内容编号不一致'],
  ['GET /posts/{id}', 'paidContent.unlocked', false, '当前无法读取付费正文'],
  ['GET /account/access-context', 'currentCommunity.status', 'suspended', '未获得编辑授权'],
  ['GET /account/access-context', 'userId', id, '账号或社群已变化'],
])('%s with %s = %j is not edited', async (route, change, to, sentence) => {
  const { editor, faults } = await edit(paidDraft);
  faults.once(route, { change, to });
  await expect(editor.load()).rejects.toThrow(sentence);
});

const reopen = async ({ sandbox, token }: Life) =>
  (await import('./openExistingPostEditor')).openExistingPostEditor(scopeOf(freePost(sandbox.world), token));

test('a save survives a crash anywhere', () =>
  surviveCrashes({
    async write(life) {
      const editor = await reopen(life);
      const { post, draft } = await editor.load();
      // A member who finds the text saved has nothing to save.
      if (post.body !== '新') await editor.save(post, { ...draft, body: '新' });
    },
    async restart(life) {
      const { stage, post } = await (await reopen(life)).load();
      if (stage === 'pending') return 'pending';
      return post.body === '新' ? 'done' : 'nothing';
    },
    effects: ({ world, sent }) => (freePost(world).body === '新' ? Math.max(1, sent(PATCH).length) : 0),
  }));

const time = '2026-01-01T00:00:00Z';
const free = {
  id,
  communityId: id,
  author: { id },
  title: '',
  body: '正文',
  status: 'draft',
  updatedAt: time,
  publishedAt: null,
  attachments: [{ id, fileName: 'a.png', status: 'ready' }],
};
const offer = { offerId: id, priceMinor: 1, diamondAmount: 1, unlocked: true, protectedBody: '全文' };
testReader(
  'a post to edit',
  (reply) => ({ ...readExistingPost(reply), raw: null }),
  { ...free, publishedAt: time, paidContent: offer },
  { ...free, paidContent: { ...offer, unlocked: false } },
  free,
);
