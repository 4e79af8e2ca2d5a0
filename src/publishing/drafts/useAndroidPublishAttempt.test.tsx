import { act, renderHook, waitFor } from '@testing-library/react';
import { expect, test } from 'vitest';

import { createMemoryStore, setSecureStore } from '../../platform/secureStore.node';
import { draftOf, emptyFields } from '../form/publishFields';
import { paidPostDraftOf } from '../paid/paidPostAuthorRules';
import { useAndroidPublishAttempt } from './useAndroidPublishAttempt';

test('an attempt blocks its form from its start until its result is known and put away', async () => {
  setSecureStore(createMemoryStore());
  const owner = { enabled: true, accountId: 'lin', communityId: 'reading', sessionKey: 'token' };
  const { result } = renderHook(() => useAndroidPublishAttempt({ ...owner, kind: 'activity' }));
  expect(result.current.blocked).toBe(true);
  await waitFor(() => expect(result.current.blocked).toBe(false));

  await act(() => result.current.start(draftOf(emptyFields(), 'activity', paidPostDraftOf())));
  expect(result.current).toMatchObject({
    blocked: true,
    message: expect.stringMatching(/^上次发布结果尚未确认/),
  });
  await expect(result.current.finish()).rejects.toThrow('原发布结果尚未确认，不能清除记录');

  await act(() => result.current.remember('7c9e6679-7425-40de-944b-e07fc1f90ae7'));
  await act(() => result.current.finish());
  expect(result.current).toMatchObject({ blocked: false, message: '' });
});
