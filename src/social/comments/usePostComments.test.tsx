/*
 * Runs the comments hook against the sandbox: it loads three pages, puts a new comment first on
 * the server, and expects one refresh to show it first.
 */
import { act, renderHook, waitFor } from '@testing-library/react';
import { expect, test } from 'vitest';

import { idOf } from '../../../sandbox/ids';
import { connectSandbox } from '../../core/testing/sandbox';
import { usePostComments } from './usePostComments';

test('after a refresh, new comments stand where the server has them, and asking once for more brings the next', async () => {
  const { signIn, world, sent } = connectSandbox();
  const token = await signIn();
  const { id } = world.posts.titled('三十五岁，转行去做了木工，又回来了');
  const { result } = renderHook(() => usePostComments(token, id));
  // Waits for the length and both loading flags together, so that the next step does not start in
  // the middle of a load.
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

  const comments = world.posts.commentsOf(id);
  // The copy needs its own id, or it would be the same entry as the comment it was made from.
  comments.unshift({ ...comments[0]!, id: idOf('first'), body: '我来了' });
  const before = sent('GET /posts/{id}/comments').length;
  act(() => result.current.refresh());
  await restsAt(30);
  expect(result.current.shown[0]?.body).toBe('我来了');
  // Thirty comments are refreshed with one request, not one for each ten.
  expect(sent('GET /posts/{id}/comments')).toHaveLength(before + 1);
});
