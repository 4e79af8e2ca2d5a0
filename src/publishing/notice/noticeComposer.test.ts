import { expect, test, vi } from 'vitest';

import { membershipOf } from '../../../sandbox/world/communities';
import { apiRequest } from '../../core/api';
import { testReader } from '../../core/testing/replies';
import { connectSandbox } from '../../core/testing/sandbox';
import type { AccessContext } from '../../navigation/access';
import { createNoticeComposer } from './createNoticeComposer';
import { readCandidatePage, readNoticeReceipt } from './noticeReplies';

const SEND = 'POST /communities/{id}/notices';
const SEARCH = 'GET /communities/{id}/notice-recipient-candidates';
const member = (n: number) => ({ userId: `user ${n}`, nickname: '某人', publicId: `ZTV${n}` });

async function start() {
  const sandbox = connectSandbox();
  const token = await sandbox.signIn();
  const composer = createNoticeComposer({
    accountId: sandbox.world.accounts.lin.id,
    communityId: sandbox.world.communities.reading.id,
    token,
    request: apiRequest,
    onRefreshAccess: (id) =>
      apiRequest(`/account/access-context?communityId=${id}`, {}, token) as Promise<AccessContext>,
  });
  composer.open();
  composer.edit({ title: ' 周六改期 ', body: '改到周日下午。' });
  return { ...sandbox, composer, state: composer.getSnapshot };
}

testReader('a page of recipients', readCandidatePage, { items: [member(1)], total: 1, pageSize: 20 });
testReader('the receipt of a notice', readNoticeReceipt, { recipientCount: 3 });

test('a confirmed notice reaches its audiences and chosen members, once', async () => {
  const { composer, state, world, sent } = await start();
  composer.setQuery('ztv100002');
  await composer.search();
  composer.confirm(true);
  composer.toggleAudience('admin');
  composer.toggleMember(state().results[0]!);
  await composer.send();
  expect(sent(SEND)).toEqual([]);

  composer.confirm(true);
  await Promise.all([composer.send(), composer.send()]);
  expect(sent(SEND)).toHaveLength(1);
  expect(state()).toMatchObject({
    message: '通知已发送给 3 位当前有效成员',
    title: '',
    audiences: ['all'],
    members: [],
  });
  expect(world.notifications.of(world.accounts.chen.id)[0]?.title).toBe('周六改期');
  expect(world.notifications.of(world.accounts.zhou.id)[0]?.title).not.toBe('周六改期');
});

test('a failure keeps the input and needs a new confirmation; a lost right sends nothing', async () => {
  const { composer, state, world, faults, sent } = await start();
  faults.once(SEND, { lost: 'after' });
  composer.confirm(true);
  await composer.send();
  await composer.send();
  expect(state()).toMatchObject({ confirmed: false, body: '改到周日下午。', publishing: false });

  membershipOf(world.communities.reading, world.accounts.lin.id)!.capabilities = [];
  composer.confirm(true);
  await composer.send();
  expect(state().message).toBe('暂时不能发布，请联系社群主');
  expect(sent(SEND)).toHaveLength(1);
});

test('everyone excludes the other audiences, and at most 100 members are chosen', async () => {
  const { composer, state } = await start();
  for (const audience of ['admin', 'creator', 'promoter', 'admin'] as const)
    composer.toggleAudience(audience);
  expect(state().audiences).toEqual(['creator', 'promoter']);
  composer.toggleAudience('all');
  expect(state().audiences).toEqual(['all']);
  for (let n = 0; n <= 100; n++) composer.toggleMember(member(n));
  expect(state().members.at(-1)).toEqual(member(99));
});

test('a later page adds only new members, and the answer to an older query is dropped', async () => {
  const { composer, state, faults, sent } = await start();
  const page = (...items: number[]) => JSON.stringify({ items: items.map(member), total: 4, pageSize: 2 });
  composer.setQuery('某');
  faults.once(SEARCH, { answer: page(1, 2) });
  await composer.search();
  expect(state().more).toBe(true);
  faults.once(SEARCH, { answer: page(2, 3) });
  await composer.search(2);
  expect(state()).toMatchObject({ results: [1, 2, 3].map(member), more: false });

  composer.setQuery('陈');
  const answer = faults.hold(SEARCH);
  const searching = composer.search();
  await vi.waitFor(() => expect(sent(SEARCH)).toHaveLength(3));
  composer.setQuery('周');
  answer();
  await searching;
  expect(state()).toMatchObject({ results: [], searching: false, message: '' });
});
