import { act, renderHook } from '@testing-library/react';
import { expect, test } from 'vitest';

import { useAndroidCoursePages } from './useAndroidCoursePages';

/** Thirty records in pages of ten; the pages in `broken` fail. */
async function openList(...broken: number[]) {
  const asked: number[] = [];
  const down = new Set(broken);
  const { result } = renderHook(() =>
    useAndroidCoursePages<string>({
      scopeKey: 'courses',
      identify: (item) => item,
      replaceOnRefresh: true,
      retainOnRefreshError: true,
      loadPage: async (page, pageSize) => {
        asked.push(page);
        if (down.has(page)) throw Object.assign(new Error(), { status: 503 });
        const items = Array.from({ length: pageSize }, (_, i) => `${page}-${i}`);
        return { items, total: 30, page, pageSize };
      },
    }),
  );
  const list = () => result.current;
  const press = (name: 'loadMore' | 'retry' | 'refresh') => act(async () => list()[name]());
  await act(async () => {});
  return { list, press, asked, down };
}

test('after a failed first page nothing can follow, and a retry asks for it again', async () => {
  const { list, press, asked, down } = await openList(1);
  expect(list()).toMatchObject({ error: '暂时无法加载，请稍后刷新重试', canLoadMore: false });
  await press('loadMore');
  down.clear();
  await press('retry');
  expect(list()).toMatchObject({ error: '', canLoadMore: true, total: 30 });

  down.add(1);
  await press('refresh');
  await press('loadMore');
  expect(list()).toMatchObject({ canLoadMore: false, total: 30, visibleItems: { length: 10 } });
  expect(asked).toEqual([1, 1, 1]);
});

test('a later page that failed is asked for again by itself', async () => {
  const { list, press, asked, down } = await openList(3);
  await press('loadMore');
  await press('loadMore');
  expect(list()).toMatchObject({ error: '暂时无法加载，请稍后刷新重试', canLoadMore: true });
  expect(list().visibleItems).toHaveLength(20);
  down.clear();
  await press('retry');
  expect(list()).toMatchObject({ error: '', hasMore: false });
  expect(asked).toEqual([1, 2, 3, 3]);
});

test('a retry waits for the first page that is on its way', async () => {
  const { list, asked } = await openList();
  await act(async () => {
    list().refresh();
    list().retry();
    list().loadMore();
  });
  expect(asked).toEqual([1, 1]);
});
