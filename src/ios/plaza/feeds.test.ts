import { expect, test, vi } from 'vitest';

import { apiRequest } from '../../core/api';
import { connectSandbox } from '../../core/testing/sandbox';
import { openScreenRequest } from '../openScreenRequest';
import { createSocialFeed, refreshSequenceFor } from './createSocialFeed';
import { createLegacyFeed } from './legacy/createLegacyFeed';

async function plaza() {
  const sandbox = connectSandbox();
  const asked = () =>
    sandbox
      .sent('GET /plaza')
      .map(({ query }) => new URLSearchParams(query))
      .map((query) => `${query.get('subjectType') ?? 'all'} ${query.get('page')}`);
  return { ...sandbox, asked, token: await sandbox.signIn() };
}

async function socialFeed() {
  const sandbox = await plaza();
  const feed = createSocialFeed();
  const isCurrent = () => true;
  const stay = { isCurrent, send: openScreenRequest({ token: sandbox.token, isCurrent }) };
  const close = feed.open(stay);
  const idle = () => vi.waitFor(() => expect(feed.getSnapshot().phase).toBeNull(), { interval: 2 });
  await idle();
  return { ...sandbox, feed, stay, close, idle };
}

test('a refresh of the simple feed puts what is new in front and goes on behind the last page', async () => {
  const { world, token, asked } = await plaza();
  const newest = world.plaza.all.splice(0, 5);
  const feed = createLegacyFeed(apiRequest);
  const ids = () => feed.getSnapshot().pages.all.items.map(({ subjectId }) => subjectId);
  await feed.refresh(token, 'all');
  await Promise.all([feed.loadMore(token, 'all'), feed.loadMore(token, 'all')]);
  const before = ids();
  world.plaza.all.unshift(...newest);
  await feed.refresh(token, 'all');
  expect(ids()).toEqual([...newest.map(({ subjectId }) => subjectId), ...before]);
  await feed.loadMore(token, 'all');
  expect(asked()).toEqual(['all 1', 'all 2', 'all 1', 'all 3']);
});

test('the full feed keeps its entries when a page is wrong, and retries that page', async () => {
  const { feed, faults, idle, asked } = await socialFeed();
  faults.once('GET /plaza', { change: 'page', to: 1 });
  feed.loadMore();
  await idle();
  expect(feed.getSnapshot()).toMatchObject({
    errors: { all: '内容分页异常，请重试' },
    pages: { all: { page: 1 } },
  });
  feed.retry();
  await idle();
  expect(feed.getSnapshot().pages.all.items).toHaveLength(40);
  expect(asked()).toEqual(['all 1', 'all 2', 'all 2']);
});

test('leaving a filter or the screen drops its request, and only what has no page is read again', async () => {
  const { feed, faults, idle, asked, close, stay } = await socialFeed();
  const answer = faults.hold('GET /plaza');
  feed.select('post');
  await vi.waitFor(() => expect(asked()).toHaveLength(2));
  feed.select('all');
  close();
  answer();
  feed.select('course');
  feed.open(stay);
  await idle();
  expect(feed.getSnapshot().pages.post.page).toBe(0);
  expect(asked()).toEqual(['all 1', 'post 1', 'course 1']);
});

test('only a new signal for this account, heard in the foreground, starts the feed afresh', async () => {
  const { feed, idle, asked } = await socialFeed();
  const signal = (accountId: string, sequence: number, inFront = true) =>
    feed.hearRefreshSignal(refreshSequenceFor('me', { accountId, sequence }), inFront);
  feed.rememberOffset('all', 900);
  signal('other', 9);
  signal('me', 1, false);
  signal('me', 1);
  expect(feed.offsetOf('all')).toBe(900);
  signal('me', 2);
  expect([feed.offsetOf('all'), feed.getSnapshot().pages.all.items]).toEqual([0, []]);
  await idle();
  expect(asked()).toEqual(['all 1', 'all 1']);
});
