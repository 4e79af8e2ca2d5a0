import { act, renderHook, waitFor } from '@testing-library/react';
import { expect, test } from 'vitest';

import { connectSandbox } from '../../core/testing/sandbox';
import { usePostComments } from './usePostComments';

test('after a refresh, asking once for more brings the next new comments and no others', async () => {
  const { signIn, world } = connectSandbox();
  const token = await signIn();
  const { id } = world.posts.titled('三十五岁，转行去做了木工，又回来了');
  const { result } = renderHook(() => usePostComments(token, id));
  const restsAt = (length: number) =>
    waitFor(() => {
      const { shown, loading, loadingMore } = result.current;
      expect([shown.length, loading, loadingMore]).toEqual([length, false, false]);
    });

  await restsAt(10);
  act(() => result.current.loadMore());
  await restsAt(20);
  act(() => result.current.refresh());
  await restsAt(20);
  act(() => result.current.loadMore());
  await restsAt(30);
});
