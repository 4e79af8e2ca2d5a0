/*
 * Mounts the hook on an app state and a secure store that the tests control. One test follows a
 * confirmed deletion through to the removal, and the other counts the steps by their reads of the
 * store.
 */
import { renderHook } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';

import { uuid } from '../../core/ids';
import { setAppState } from '../../platform/appLifecycle.node';
import { createMemoryStore, setSecureStore } from '../../platform/secureStore.node';
import { androidRegistrationRecoveryPorts } from './androidRegistrationRecoveryPorts';
import { androidRegistrationRetention } from './androidRegistrationRetention';
import { originalKey } from './registrationScope';
import {
  type RetentionLifecycle,
  useAndroidRegistrationRetentionLifecycle,
} from './useAndroidRegistrationRetentionLifecycle';

const owner = { apiBaseUrl: 'https://a.cn', environment: 'production', accountId: uuid() };
const signedOut: RetentionLifecycle = {
  platform: 'android',
  apiUrl: owner.apiBaseUrl,
  environment: owner.environment,
  accountId: null,
  sessionActive: false,
  identityReady: true,
  getActiveIdentity: () => ({ kind: 'anonymous' }),
};

const show = (initialProps = signedOut) =>
  renderHook(useAndroidRegistrationRetentionLifecycle, { initialProps });

// The app state is shared by the tests, so a test that ends in the background would keep the next
// hook from starting.
afterEach(() => setAppState('active'));

test('what a deleted account has left goes when the app comes to the front, with nobody signed in', async () => {
  setSecureStore(createMemoryStore());
  const { persistence } = androidRegistrationRecoveryPorts(owner.apiBaseUrl, owner.environment);
  const key = originalKey({ ...owner, communityId: uuid(), activityId: uuid() });
  await persistence.commitIfUnchangedDurably(key, null, '林晓');
  const attempt = uuid();
  const receipt = { requestId: 'a', status: 'completed', completedAt: '2026-05-01T08:00:00Z' };
  await androidRegistrationRetention().reserveDeletion(owner, attempt);
  await androidRegistrationRetention().confirmDeletion(owner, attempt, receipt);

  setAppState('background');
  // Mounted in the background, the hook skips its first step, so the removal can only come from
  // the return.
  show();
  setAppState('active');
  await vi.waitFor(async () => expect(await persistence.read(key)).toBeNull());
});

test('a step begins at the start, a change of session and a return, and at no other time', () => {
  // With nothing stored, a step ends after one read, of the deletions, so reads count steps.
  const read = vi.fn(async () => null);
  setSecureStore({ ...createMemoryStore(), read });
  show({ ...signedOut, platform: 'ios' });
  const { rerender, unmount } = show();
  // A new function alone isn't a change of session, so no step follows.
  rerender({ ...signedOut, getActiveIdentity: () => ({ kind: 'unresolved' }) });
  expect(read).toHaveBeenCalledTimes(1);

  setAppState('background');
  // This is a change of session, but in the background it's skipped. The return makes the second
  // step and the next change the third.
  rerender({ ...signedOut, identityReady: false });
  expect(read).toHaveBeenCalledTimes(1);
  setAppState('active');
  rerender({ ...signedOut, sessionActive: true });
  expect(read).toHaveBeenCalledTimes(3);

  unmount();
  setAppState('active');
  expect(read).toHaveBeenCalledTimes(3);
});
