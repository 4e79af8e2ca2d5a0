import { beforeEach, expect, test } from 'vitest';

import type { Fault } from '../../../sandbox/faults';
import type { Sandbox } from '../../../sandbox/sandbox';
import { API_URL } from '../../core/api';
import { dottedCodePoints } from '../../core/journal/keySpellings';
import { securePostDraftStorage } from '../../core/session/sessionStorage';
import { type Life, surviveCrashes } from '../../core/testing/crashes';
import { testReader } from '../../core/testing/replies';
import { connectSandbox } from '../../core/testing/sandbox';
import { watchSessionExpiry } from '../../core/testing/watchSessionExpiry';
import type { ManagedContentKind } from '../../management/content/managedContentPage';
import { setOpenPaths } from '../../platform/shutPaths';
import type { ContentAction } from './contentActionRules';
import { executeContentAction, queryContentAction } from './contentActions';
import { contentManagementJournal } from './contentManagementJournal';
import { createContentPages } from './createContentPages';
import { readManagedRows } from './managedContentRows';
import { readManagedContentPage } from './readManagedContentPage';

const PIN = 'POST /posts/{id}/pin';
const POSTS = 'GET /communities/{id}/posts/manage/page';
const ACCESS = 'GET /account/access-context';
const staying = [new AbortController().signal, () => true] as const;

beforeEach(() => setOpenPaths('all'));

/** Reviews the first record of a page that is on show, has no pin and isn't featured. */
async function review(kind: ManagedContentKind, page = 1) {
  const sandbox = connectSandbox();
  const { accounts, communities } = sandbox.world;
  const list = { token: await sandbox.signIn(), communityId: communities.reading.id, kind };
  const read = (at = page) => readManagedContentPage({ ...list, page: at, pageSize: 10 }, ...staying);
  const row = (await read()).items.find(
    (one) => /published|active/.test(one.status) && !one.pinned && !one.featured,
  )!;
  const scope = { ...list, accountId: accounts.lin.id, targetId: row.id };
  let shown = { row, sourcePage: page };
  const act = async (action: ContentAction, reason = ' 与主题无关 ') =>
    (shown = await executeContentAction(scope, shown.row, action, reason, shown.sourcePage, ...staying));
  const phase = async () => (await contentManagementJournal(scope).read()).latest?.phase;
  return { ...sandbox, scope, row, read, act, phase };
}

test.each<[ManagedContentKind, ContentAction[], unknown[]]>([
  [
    'posts',
    ['pin', 'unpin', 'feature', 'unfeature', 'delete'],
    [{ pinned: true }, { pinned: false }, { featured: true }, { featured: false }, undefined],
  ],
  [
    'comments',
    ['pin', 'hide', 'restore', 'delete'],
    [
      { pinned: true },
      { hidden: true, reason: '与主题无关' },
      { hidden: false, reason: '与主题无关' },
      { reason: '与主题无关' },
    ],
  ],
])('%s go through %j', async (kind, actions, bodies) => {
  const { act, sent, scope } = await review(kind);
  for (const action of actions) await act(action);
  expect(sent('POST').map(({ body }) => body)).toEqual(bodies);
  const { history, latest } = await contentManagementJournal(scope).read();
  expect([...history, latest]).toMatchObject(actions.map((action) => ({ action, phase: 'confirmed' })));
  await expect(act('delete')).rejects.toThrow('该操作不适用于当前内容状态');
});

test('a post that lost its pin is confirmed from the page to which it has moved', async () => {
  const { act, scope, phase } = await review('posts', 2);
  expect(await act('pin')).toMatchObject({ sourcePage: 1 });
  await expect(act('unpin')).rejects.toThrow('原内容已离开这一页');
  expect(await phase()).toBe('acknowledged');
  expect(await queryContentAction(scope, ...staying, 2)).toMatchObject({ confirmed: true, sourcePage: 2 });
});

test.each<Fault>([
  { lost: 'after' },
  { change: 'id', to: 'other' },
  { change: 'communityId', to: 'other' },
  { change: 'pinned', to: false },
])('after %j the command stays open though the post is pinned', async (fault) => {
  const { act, faults, scope, sent } = await review('posts');
  faults.once(PIN, fault);
  await expect(act('pin')).rejects.toBeInstanceOf(Error);
  const { row, command } = await queryContentAction(scope, ...staying);
  expect([row.pinned, command.phase]).toEqual([true, 'submitted']);
  await expect(executeContentAction(scope, row, 'unpin', '', 1, ...staying)).rejects.toThrow('不能重复提交');
  expect(sent(PIN)).toHaveLength(1);
});

test('what is refused beforehand is neither recorded nor sent', async () => {
  const { act, phase, sent, world, row } = await review('comments');
  await expect(act('hide', ' 短 ')).rejects.toThrow('请填写2至500字操作原因');
  world.posts.commentsOf(row.postId).find(({ id }) => id === row.id)!.body = '改过了';
  const [first, second] = await Promise.allSettled([act('pin'), act('pin')]);
  expect(first).toMatchObject({ reason: { message: '内容已更新，请重新审阅后操作' } });
  expect(second).toMatchObject({ reason: { message: '这条内容正在处理，请勿重复提交' } });
  setOpenPaths([]);
  await expect(act('pin')).rejects.toThrow('内容修改尚未开放或页面已变化');
  expect([await phase(), sent('POST')]).toEqual([undefined, []]);
});

test('a right that is lost after the record was written cancels the command', async () => {
  const { act, faults, phase, sent } = await review('posts');
  for (const to of ['kept', 'kept']) faults.once(ACCESS, { change: 'contextVersion', to });
  faults.once(ACCESS, { change: 'currentCommunity.capabilities', to: [] });
  await expect(act('pin')).rejects.toThrow('内容管理权限已变化，本次操作已停止');
  expect([await phase(), sent('POST')]).toEqual(['cancelled', []]);
});

test.each([PIN, POSTS])('a 401 to %s leads to sign-in', async (route) => {
  const expired = watchSessionExpiry();
  const { act, faults } = await review('posts');
  faults.once(route, { refuse: 401 });
  await expect(act('pin')).rejects.toBeInstanceOf(Error);
  expect(expired).toHaveBeenCalledOnce();
});

test('a damaged record blocks and stays', async () => {
  const { act, scope, sent } = await review('posts');
  const { accountId, communityId, kind, targetId } = scope;
  const key = `ztv_content_command_v1_${dottedCodePoints(JSON.stringify({ accountId, communityId, kind, targetId, api: API_URL }))}`;
  await securePostDraftStorage.write(key, '{"version":1');
  await expect(act('pin')).rejects.toThrow('原内容操作记录无法核对，请保留记录，不要重新提交');
  expect([await securePostDraftStorage.read(key), sent('POST')]).toEqual(['{"version":1', []]);
});

test.each<[string, Fault, string]>([
  [POSTS, { change: 'pageCount', to: 99 }, '内容分页尚未完整'],
  [POSTS, { change: 'items', to: [] }, '内容分页尚未完整'],
  [POSTS, { change: 'items.0.communityId', to: 'other' }, '归属或状态无法核对'],
  [POSTS, { change: 'items.0.status', to: 'active' }, '归属或状态无法核对'],
  [ACCESS, { change: 'userId', to: 'other' }, '登录账号已变化，本次内容不显示'],
])('%s with %j gives no page', async (route, fault, sentence) => {
  const { read, faults } = await review('posts');
  faults.once(route, fault);
  await expect(read()).rejects.toThrow(sentence);
});

test.each(['has another total', 'repeats a record'])('a later page that %s is refused', async (change) => {
  const { scope, world } = await review('posts');
  const pages = createContentPages(scope);
  await pages.loadPage(1, 10, ...staying);
  const oldest = world.posts.newestOf(scope.communityId).at(-1)!;
  if (change === 'repeats a record') oldest.pinned = true;
  else world.unpublishedPosts.push({ ...oldest, id: 'as-old', status: 'draft' });
  await expect(pages.loadPage(2, 10, ...staying)).rejects.toThrow('内容分页已变化，请刷新后继续读取');
});

const entry = {
  id: 'p',
  author: { id: 'u', nickname: '林' },
  body: '文',
  createdAt: '2026-01-01T00:00:00Z',
  pinned: false,
  status: 'hidden',
};
for (const [kind, own] of [
  ['posts', { communityId: 'c', title: '题', featured: true, paidContent: {} }],
  ['comments', { postId: 'p', postTitle: '题' }],
] as const) {
  const asked = { page: 1, pageSize: 10 };
  testReader(kind, (reply) => readManagedRows(reply, { ...asked, kind, communityId: 'c' }), {
    ...asked,
    total: 1,
    pageCount: 1,
    items: [{ ...entry, ...own }],
  });
}

function newestPost({ sandbox: { world }, account, token }: Life) {
  const { id: targetId, communityId } = world.posts.newestOf(world.communities.reading.id)[0]!;
  return { token, accountId: account.id, communityId, kind: 'posts', targetId } as const;
}

test('a pin survives a crash anywhere', () =>
  surviveCrashes({
    ports: async () => (await import('../../platform/shutPaths')).setOpenPaths('all'),
    async write(life) {
      const scope = newestPost(life);
      const reader = await import('./readManagedContentPage');
      const { items } = await reader.readManagedContentPage({ ...scope, page: 1, pageSize: 10 }, ...staying);
      const row = items.find(({ id }) => id === scope.targetId)!;
      // Made unpinned, so that only the journal stands between a second try and the server.
      life.sandbox.world.posts.byId(row.id)!.pinned = false;
      return (await import('./contentActions')).executeContentAction(
        scope,
        { ...row, pinned: false },
        'pin',
        '',
        1,
        ...staying,
      );
    },
    async restart(life) {
      const scope = newestPost(life);
      const journal = (await import('./contentManagementJournal')).contentManagementJournal(scope);
      await (await import('./contentActions')).queryContentAction(scope, ...staying).catch(() => {});
      const phase = (await journal.read()).latest?.phase ?? 'cancelled';
      if (phase === 'cancelled') return 'nothing';
      return phase === 'confirmed' ? 'done' : 'pending';
    },
    effects: ({ world }: Sandbox) => world.audit.filter(({ action }) => action === 'post.pinned').length,
  }));
