import { expect, test } from 'vitest';

import type { ApiRequestOptions } from '../../core/request/apiClient';
import { testReader } from '../../core/testing/replies';
import { createPlazaFeed } from './createPlazaFeed';
import { readPlazaItem } from './plazaItem';

const entry = (id: number, more: object = {}) => ({
  submissionId: `s${id}`,
  subjectType: 'post',
  subjectId: `p${id}`,
  title: `第 ${id} 篇`,
  excerpt: '',
  publisher: { userId: 'u', nickname: '沈砚秋' },
  community: { id: 'c', name: '城南读书会' },
  ...more,
});
const range = (first: number, last: number) =>
  Array.from({ length: last - first + 1 }, (_, i) => entry(first + i));

testReader(
  'an entry of the plaza',
  (reply) => ({ ...readPlazaItem(reply), badges: null }),
  { ...entry(1), metadata: {} },
  null,
);

/** A feed whose requests wait until they are answered. */
function openFeed() {
  const asked: { path: string; signal?: AbortSignal; answer: (reply: unknown) => Promise<void> }[] = [];
  const feed = createPlazaFeed((path, options?: ApiRequestOptions) => {
    return new Promise((resolve, reject) => {
      const answer = async (reply: unknown) => {
        if (reply instanceof Error) reject(reply);
        else resolve(reply);
        await new Promise((done) => setTimeout(done));
      };
      asked.push({ path, signal: options?.signal, answer });
    });
  });
  const titles = () => feed.getSnapshot().pages[feed.getSnapshot().filter].items.map(({ title }) => title);
  return { feed, asked, titles };
}

const page = (items: object[], total: number, number = 1) => ({ items, total, page: number, pageSize: 20 });

test('pages are merged, and the last one ends the questions', async () => {
  const { feed, asked, titles } = openFeed();
  feed.open('t');
  feed.loadMore();
  expect(asked.map(({ path }) => path)).toEqual(['/plaza?page=1&pageSize=20']);
  await asked[0]!.answer(page(range(1, 20), 26));
  feed.loadMore();
  feed.loadMore();
  await asked[1]!.answer(
    page([entry(20, { title: '改过的' }), ...range(21, 25), entry(26, { publisher: null })], 26, 2),
  );
  expect(titles()).toHaveLength(25);
  expect(titles()[19]).toBe('改过的');
  feed.loadMore();
  expect(asked).toHaveLength(2);

  feed.dropPostsOf('u');
  feed.loadMore();
  expect([titles().length, asked.length]).toEqual([0, 2]);

  feed.refresh();
  await asked[2]!.answer(page(range(40, 59), 26));
  expect(titles()).toHaveLength(20);

  feed.loadMore();
  feed.dropPostsOf('u');
  await asked[3]!.answer(page([entry(60, { publisher: { userId: 'v', nickname: '' } })], 21, 2));
  expect(titles()).toEqual(['第 60 篇']);
});

test('a filter shown before comes back without a question, another one stops what runs', async () => {
  const { feed, asked, titles } = openFeed();
  feed.open('t');
  await asked[0]!.answer(page(range(1, 2), 2));
  feed.show('activity');
  feed.show('all');
  expect(asked[1]).toMatchObject({
    path: '/plaza?page=1&pageSize=20&subjectType=activity',
    signal: { aborted: true },
  });
  await asked[1]!.answer(new Error('aborted'));
  expect(feed.getSnapshot()).toMatchObject({ refreshing: false, message: '' });
  expect(titles()).toHaveLength(2);

  feed.open('another');
  expect(titles()).toEqual([]);
  expect(asked).toHaveLength(3);
});

test.each([
  ['a bare list', range(1, 2)],
  ['another page', page(range(1, 2), 2, 2)],
  ['another size', { ...page(range(1, 2), 2), pageSize: '20' }],
  ['more entries than asked for', page(range(1, 21), 21)],
  ['fewer entries than it counts', page([], 5)],
])('%s changes nothing but the message', async (_, reply) => {
  const { feed, asked, titles } = openFeed();
  feed.open('t');
  await asked[0]!.answer(page(range(1, 2), 2));
  feed.refresh();
  await asked[1]!.answer(reply);
  expect(feed.getSnapshot()).toMatchObject({ refreshing: false, message: '内容信息暂不完整，请重新加载' });
  expect(titles()).toHaveLength(2);
});

test('a page that failed is asked for again', async () => {
  const { feed, asked } = openFeed();
  feed.open('t');
  await asked[0]!.answer(page(range(1, 20), 60));
  feed.loadMore();
  await asked[1]!.answer(Object.assign(new Error(), { status: 503 }));
  feed.say('已点赞');
  expect(feed.getSnapshot()).toMatchObject({ loadingMore: false, moreError: '暂时无法加载，请稍后刷新重试' });
  feed.loadMore();
  expect(asked[2]!.path).toBe('/plaza?page=2&pageSize=20');
  expect(feed.getSnapshot().moreError).toBe('');
});
