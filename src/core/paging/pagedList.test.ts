import { expect, test } from 'vitest';

import { NonpaymentInputError } from '../messages/inputErrors';
import { checkedPage, type PagePolicy } from './checkedPage';
import { createPagedList, type PagedListOptions } from './pagedList';

interface Item {
  id: string;
}
const identify = (item: Item) => item.id;
const range = (from: number, to: number): Item[] =>
  Array.from({ length: to - from + 1 }, (_, n) => ({ id: String(from + n) }));
const failure = (status: number) => Object.assign(new Error('x'), { status });

/** A list whose requests are answered by hand; an answer that is an error fails the request. */
function open(more: Partial<PagedListOptions<Item>> = {}) {
  const requests: { page: number; signal: AbortSignal; answer: (reply: unknown) => void }[] = [];
  const options: PagedListOptions<Item> = {
    scopeKey: 'a',
    identify,
    loadPage: (page, _size, signal) =>
      new Promise((resolve, reject) => {
        const answer = (reply: unknown) => (reply instanceof Error ? reject(reply) : resolve(reply));
        requests.push({ page, signal, answer });
      }),
    ...more,
  };
  const list = createPagedList(options);
  list.open();
  return {
    ...list,
    requests,
    ids: () => list.view().visibleItems.map(identify).join(' '),
    async answer(reply: unknown, request = requests.at(-1)) {
      request?.answer(reply);
      await new Promise(setImmediate);
    },
    change(next: Partial<PagedListOptions<Item>>) {
      list.use(Object.assign(options, next));
    },
  };
}

test('loads, reveals and loads more until the server has no more', async () => {
  const list = open({ pageSize: 3 });
  expect(list.view()).toMatchObject({ loading: true, loaded: false, hasMore: false });
  await list.answer({ items: range(1, 5), total: 7 });
  expect(list.ids()).toBe('1 2 3');

  list.loadMore();
  expect(list.ids()).toBe('1 2 3 4 5');
  expect(list.requests).toHaveLength(1);

  list.loadMore();
  list.loadMore();
  expect(list.requests.map(({ page }) => page)).toEqual([1, 2]);
  await list.answer({ items: range(5, 6), total: 7, page: 2 });
  expect(list.view()).toMatchObject({ total: 7, hasMore: true, loadingMore: false });

  // Item 7 has gone meanwhile. The list must not ask for page after page.
  list.loadMore();
  await list.answer({ items: [], total: 7, page: 3 });
  expect(list.view().hasMore).toBe(false);
  list.loadMore();
  expect(list.requests).toHaveLength(3);

  list.refresh();
  await list.answer({ items: range(1, 5), total: 7 });
  expect(list.ids()).toBe('1 2 3 4 5 6');
  expect(list.view().hasMore).toBe(true);
});

const tenOf = (total: unknown, more: object = {}) => ({ items: range(1, 10), total, ...more });
const lastOf15 = { items: range(11, 15), total: 15, page: 2, pageSize: 10, pageCount: 2 };
const BAD_PAGE = '列表数据未能正确读取，请重试';
const BAD_ITEM = '列表内容未能正确读取，请重试';

test.each<[PagePolicy, number, unknown, string | number]>([
  ['exact', 1, range(1, 3), 3],
  ['exact', 1, tenOf(25, { page: 1 }), 25],
  ['exact', 1, tenOf(25, { page: 2 }), BAD_PAGE],
  ['exact', 1, tenOf(25, { page: null }), BAD_PAGE],
  ['exact', 1, tenOf(9), BAD_PAGE],
  ['exact', 1, tenOf('25'), BAD_PAGE],
  ['exact', 1, { items: null }, BAD_PAGE],
  ['exact', 1, [{ id: 5 }], BAD_ITEM],
  ['exact', 1, [{ id: '' }], BAD_ITEM],
  ['clamp', 1, range(1, 3), BAD_PAGE],
  ['clamp', 3, lastOf15, 15],
  ['clamp', 3, { ...lastOf15, page: 3 }, BAD_PAGE],
  ['clamp', 3, { ...lastOf15, pageCount: undefined }, BAD_PAGE],
  ['clamp', 3, { ...lastOf15, items: range(11, 14) }, BAD_PAGE],
  ['clamp', 3, { ...lastOf15, items: [...range(11, 14), ...range(11, 11)] }, BAD_PAGE],
  ['clamp', 1, { items: [], total: 0, page: 1, pageSize: 10, pageCount: 1 }, 0],
])('%s: page %i answered with %j', (policy, page, reply, expected) => {
  const check = () => checkedPage(reply, page, 10, identify, policy);
  if (typeof expected === 'string') expect(check).toThrow(expected);
  else expect(check().total).toBe(expected);
});

test('starts again from the last page when a clamped list has shrunk', async () => {
  const list = open({ pagePolicy: 'clamp' });
  await list.answer({ ...tenOf(25), page: 1, pageSize: 10, pageCount: 3 });
  list.loadMore();
  await list.answer(lastOf15);
  expect(list.ids()).toBe('11 12 13 14 15');
  expect(list.view()).toMatchObject({ total: 15, hasMore: false });
});

test.each([
  [500, '1 2'],
  [403, ''],
])('a refresh that clears the list and fails with %i leaves %j', async (status, ids) => {
  const list = open({ replaceOnRefresh: true, retainOnRefreshError: true });
  await list.answer(range(1, 2));
  list.refresh();
  expect(list.ids()).toBe('');
  await list.answer(failure(status));
  expect(list.ids()).toBe(ids);
  expect(list.view()).toMatchObject({ loaded: ids !== '', loading: false });
  expect(list.view().error).not.toBe('');
});

test('a refresh that replaces the list at its reply keeps it until then, and through all but a refusal', async () => {
  const list = open({ replaceOnRefresh: 'atReply' });
  await list.answer(range(2, 3));
  list.refresh();
  expect(list.ids()).toBe('2 3');
  await list.answer(failure(500));
  expect(list.ids()).toBe('2 3');
  list.refresh();
  await list.answer(range(1, 2));
  expect(list.ids()).toBe('1 2');
  list.refresh();
  await list.answer(failure(403));
  expect(list.ids()).toBe('');
});

test('a refresh reads as far as the member has, and shows all of it at once', async () => {
  const list = open({ replaceOnRefresh: 'atReply' });
  const pageOf = (from: number) => ({ items: range(from, from + 9), total: 40 });
  await list.answer(pageOf(1));
  list.loadMore();
  await list.answer(pageOf(11));
  list.updateItems((items) => items.slice(1));
  list.refresh();
  await list.answer(pageOf(2));
  expect(list.ids()).toMatch(/^2 .* 20$/);
  await list.answer(pageOf(12));
  expect(list.ids()).toMatch(/^2 .* 21$/);
  expect(list.requests.map(({ page }) => page)).toEqual([1, 2, 1, 2]);
  list.loadMore();
  expect(list.requests.at(-1)?.page).toBe(3);
});

test.each([
  ['a new row', { items: range(0, 9), total: 41 }, /^0 1 .* 9 10 .* 29$/, 4],
  ['a removal', { items: range(2, 11), total: 39 }, /^2 .* 11 12 .* 30$/, 3],
  [
    'a move to the top',
    { items: [{ id: '25', isNew: true }, ...range(1, 9)], total: 40 },
    /^25 1 .* 24 26 .* 29$/,
    3,
  ],
  ['more new rows than a page has', { items: range(-20, -11), total: 61 }, /^-20 .* -11$/, 2],
  ['the removal of all but one', { items: range(1, 1), total: 1 }, /^1$/, undefined],
])('after %s, a refresh of the top reads one page and keeps what follows it', async (_, reply, ids, next) => {
  const list = open({ replaceOnRefresh: 'atReply' });
  for (const from of [1, 11, 21]) {
    await list.answer({ items: range(from, from + 9), total: 40 });
    if (from < 21) list.loadMore();
  }
  list.refreshTop();
  await list.answer(reply);
  expect(list.ids()).toMatch(ids);
  expect(list.view().items[0]).toBe(reply.items[0]);
  list.loadMore();
  expect(list.requests.slice(4).map(({ page }) => page)).toEqual(next ? [next] : []);
});

test('whoever pulls has the first page, and the others again if that fails', async () => {
  const list = open({ replaceOnRefresh: 'atReply' });
  await list.answer(tenOf(40));
  list.loadMore();
  await list.answer({ items: range(11, 20), total: 40 });
  list.pull();
  expect(list.ids()).toMatch(/ 10$/);
  await list.answer(failure(500));
  list.loadMore();
  expect(list.ids()).toMatch(/ 20$/);
  list.pull();
  await list.answer(tenOf(40));
  expect(list.requests.map(({ page }) => page)).toEqual([1, 2, 1, 1]);
  expect(list.view().items).toHaveLength(10);
});

test('more brings something new also after a refresh that was merged', async () => {
  const list = open();
  await list.answer(tenOf(25));
  list.loadMore();
  await list.answer({ items: range(11, 20), total: 25 });
  list.refresh();
  await list.answer(tenOf(25));
  list.loadMore();
  await list.answer({ items: range(11, 20), total: 25 });
  await list.answer({ items: range(21, 25), total: 25 });
  expect(list.view()).toMatchObject({ visibleItems: { length: 25 }, hasMore: false, loadingMore: false });
});

test('retries what failed last', async () => {
  const list = open();
  await list.answer(new NonpaymentInputError('请稍后再来'));
  expect(list.view()).toMatchObject({ error: '请稍后再来', loaded: false });
  list.retry();
  await list.answer(tenOf(12));
  list.loadMore();
  await list.answer(failure(500));
  expect(list.view()).toMatchObject({ refreshError: '', moreError: expect.stringMatching(/./) });
  list.retry();
  expect(list.view().error).toBe('');
  await list.answer({ items: range(11, 12), total: 12 });
  expect(list.requests.map(({ page }) => page)).toEqual([1, 1, 2, 2]);
  expect(list.view().items).toHaveLength(12);
});

test('drops every answer that the list has moved on from', async () => {
  const list = open();
  await list.answer(range(1, 1));
  list.refresh();
  const overtaken = list.requests.at(-1);
  list.refresh();
  expect(overtaken?.signal.aborted).toBe(true);
  await list.answer(range(2, 2));
  await list.answer(range(3, 3), overtaken);
  expect(list.ids()).toBe('1 2');

  list.refresh();
  list.change({ paused: true });
  list.open();
  await list.answer(range(4, 4));
  expect(list.view()).toMatchObject({ loading: false });
  list.change({ paused: false });
  list.open();
  expect(list.ids()).toBe('1 2');

  list.refresh();
  const requests = list.requests.length;
  list.change({ scopeKey: 'b' });
  expect(list.ids()).toBe('');
  await list.answer(range(5, 5));
  list.open();
  expect(list.requests).toHaveLength(requests + 1);
  await list.answer(range(6, 6));
  expect(list.ids()).toBe('6');
});

test('takes local edits', async () => {
  const list = open();
  await list.answer(tenOf(11));
  list.updateItems((items) => items.slice(1));
  expect(list.view()).toMatchObject({ total: 10, hasMore: true });
});

test('skips nothing after a removal, which no earlier request undoes', async () => {
  const list = open();
  await list.answer(tenOf(30));
  list.loadMore();
  const remove = (id: string) => list.updateItems((items) => items.filter((item) => item.id !== id));
  remove('3');
  await list.answer({ items: range(11, 20), total: 30, page: 2 }, list.requests[1]);
  expect(list.requests.map(({ page }) => page)).toEqual([1, 2, 1]);
  await list.answer({ items: [...range(1, 2), ...range(4, 11)], total: 29 });
  expect(list.ids()).toBe('1 2 4 5 6 7 8 9 10 11');

  list.refresh();
  remove('4');
  await list.answer({ items: [...range(1, 2), ...range(4, 11)], total: 29 }, list.requests[3]);
  expect(list.ids()).not.toContain('4');
  expect(list.view().loading).toBe(true);
});
