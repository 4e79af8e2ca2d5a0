import { act, renderHook } from '@testing-library/react';
import { expect, test } from 'vitest';

import { androidCourseListReturnState } from './courseListReturnState';
import { useRestoredCoursePages } from './useRestoredCoursePages';

/** A server with a list in pages of ten, and a member who opens it again and again. */
function createList(total: number) {
  const owner = {};
  const server = { total, asked: [] as number[], fails: new Map<number, number>() };
  const open = async () => {
    const returnState = androidCourseListReturnState(owner, owner, 'courses');
    const { result, unmount } = renderHook(() =>
      useRestoredCoursePages<string>({
        scopeKey: 'courses',
        identify: (item) => item,
        returnState,
        isCurrent: () => true,
        loadPage: async (page, pageSize) => {
          server.asked.push(page);
          const status = server.fails.get(page);
          if (status) throw Object.assign(new Error(), { status });
          const length = Math.min(pageSize, server.total - (page - 1) * pageSize);
          const items = Array.from({ length }, (_, i) => `${page}-${i}`);
          return { items, total: server.total, page, pageSize };
        },
      }),
    );
    await act(async () => {});
    const press = (name: 'loadMore' | 'retry' | 'refresh') => act(async () => result.current[name]());
    return { list: () => result.current, press, leave: unmount, returnState };
  };
  const asked = () => server.asked.splice(0).join(' ');
  return { server, open, asked };
}

test('a list comes back as deep as it was left, and as deep after a refresh', async () => {
  const { server, open, asked } = createList(40);
  const first = await open();
  await first.press('loadMore');
  await first.press('loadMore');
  first.leave();
  asked();

  const second = await open();
  expect(second.list()).toMatchObject({ isReady: true, visibleItems: { length: 30 } });
  await second.press('refresh');
  expect(second.list()).toMatchObject({ isReady: true, visibleItems: { length: 30 } });
  expect(asked()).toBe('1 2 3 1 2 3');
  second.leave();

  server.total = 14;
  const third = await open();
  expect(third.list()).toMatchObject({ isReady: true, visibleItems: { length: 14 } });
  expect([asked(), third.returnState.page()]).toEqual(['1 2', 2]);
});

test('a page that fails on the way back is asked for again, and the way goes on', async () => {
  const { server, open, asked } = createList(40);
  (await open()).returnState.savePage(3);
  asked();
  server.fails.set(2, 503);
  const { list, press } = await open();
  expect(list()).toMatchObject({ isReady: false, restoring: true, canLoadMore: true });
  server.fails.clear();
  await press('retry');
  expect(list()).toMatchObject({ isReady: true, visibleItems: { length: 30 } });
  expect(asked()).toBe('1 2 2 3');
});

test('a refusal ends the way back, empties the list and forgets its depth', async () => {
  const { server, open, asked } = createList(40);
  (await open()).returnState.savePage(3);
  asked();
  server.fails.set(2, 403);
  const { list, press, returnState } = await open();
  expect(list()).toMatchObject({ isAccepted: false, visibleItems: [] });
  expect(returnState.page()).toBe(1);
  server.fails.clear();
  await press('retry');
  expect(list()).toMatchObject({ isReady: true, visibleItems: { length: 20 } });
  expect(asked()).toBe('1 2 2');
});
