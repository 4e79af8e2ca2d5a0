import { act, renderHook } from '@testing-library/react';
import { expect, test } from 'vitest';

import { setAppState } from '../../platform/appLifecycle.node';
import { useAndroidClientLease } from './useAndroidClientLease';
import { useIOSActivityLease } from './useIOSActivityLease';
import { useIOSReadScope } from './useIOSReadScope';
import { useLease } from './useLease';

test('a client lease ends with its key and with its screen, and never comes back', () => {
  const { result, rerender, unmount } = renderHook(useAndroidClientLease, { initialProps: 'a' });
  const first = result.current;
  rerender('a');
  expect(result.current).toBe(first);
  rerender('b');
  expect(first.isCurrent()).toBe(false);
  rerender('a');
  expect([first.isCurrent(), result.current.isCurrent()]).toEqual([false, true]);
  unmount();
  expect(result.current.isCurrent()).toBe(false);
});

test('a read scope ends when it turns inactive, for good', () => {
  const { result, rerender, unmount } = renderHook(({ active }) => useIOSReadScope('a', active), {
    initialProps: { active: true },
  });
  const first = result.current;
  rerender({ active: true });
  expect(result.current).toBe(first);
  rerender({ active: false });
  expect([first(), result.current()]).toEqual([false, false]);
  rerender({ active: true });
  expect([first(), result.current()]).toEqual([false, true]);
  unmount();
  expect(result.current()).toBe(false);
});

test('an activity lease ends with any change of the foreground, a return included', () => {
  const { result } = renderHook(useIOSActivityLease);
  const first = result.current;
  expect(first.isCurrent()).toBe(true);
  act(() => {
    setAppState('background');
    expect(first.isCurrent()).toBe(false);
    setAppState('active');
  });
  expect(first.isCurrent()).toBe(false);
  expect(result.current).toMatchObject({ active: true, generation: 2 });
  expect(result.current.isCurrent()).toBe(true);
});

test.each([
  ['useAndroidClientLease', () => useAndroidClientLease('a').isCurrent],
  ['useIOSReadScope', () => useIOSReadScope('a', true)],
  ['useIOSActivityLease', () => useIOSActivityLease().isCurrent],
  ['useLease', () => useLease(['a']).isCurrent],
])('the lease of %s survives that React runs its effects again', (_, useCheck) => {
  const { result } = renderHook(useCheck, { reactStrictMode: true });
  expect(result.current()).toBe(true);
});
