import { act, renderHook } from '@testing-library/react';
import { expect, test } from 'vitest';

import { usePagedList } from './usePagedList';

test('restarts for a new scope only, and shows nothing of the old one meanwhile', async () => {
  const asked: string[] = [];
  const signals: AbortSignal[] = [];
  const shown: string[] = [];
  const { result, rerender, unmount } = renderHook(
    ({ scopeKey }) => {
      const list = usePagedList({
        scopeKey,
        identify: (item: string) => item,
        loadPage: async (page, _size, signal) => {
          asked.push(`${scopeKey}${page}`);
          signals.push(signal);
          return [scopeKey];
        },
      });
      shown.push(`${scopeKey}: ${list.items.join()}`);
      return list;
    },
    { initialProps: { scopeKey: 'a' } },
  );
  await act(async () => {});
  expect(result.current).toMatchObject({ visibleItems: ['a'], loaded: true, loading: false });

  rerender({ scopeKey: 'a' });
  rerender({ scopeKey: 'b' });
  await act(async () => {});
  expect(result.current.visibleItems).toEqual(['b']);
  expect(asked).toEqual(['a1', 'b1']);
  expect(shown).not.toContain('b: a');

  unmount();
  expect(signals.map((signal) => signal.aborted)).toEqual([true, true]);
});
