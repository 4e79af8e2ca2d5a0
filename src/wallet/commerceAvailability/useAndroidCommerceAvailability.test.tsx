import { act, renderHook } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';

import { setAppState } from '../../platform/appLifecycle.node';
import { installNativeModule } from '../../platform/nativeModules.web';
import { allowsAndroidCommerceWrites } from './commerceAvailability';
import {
  useAndroidCommerceAvailability,
  useAndroidCommerceAvailabilityState,
} from './useAndroidCommerceAvailability';

/** WeChat's answers, given one by one, in any order. */
let inspections: ((answer: unknown) => void)[];

beforeEach(() => {
  inspections = [];
  setAppState('active');
  installNativeModule('ZtvWechatAppPay', {
    open: () => undefined,
    // Leaves each inspection open until its function is called, in the order the inspections were
    // asked for.
    inspect: () => new Promise((answer) => inspections.push(answer)),
  });
});

function open(accountId: string | null = 'lin', token: string | null = 'a') {
  return renderHook(
    (session: { accountId: string | null; token: string | null }) => ({
      state: useAndroidCommerceAvailabilityState(session.accountId, session.token),
      open: useAndroidCommerceAvailability(session.accountId, session.token),
    }),
    { initialProps: { accountId, token } },
  );
}
const answer = (index: number) => act(async () => inspections[index]?.({}));

test('money moves only while the app is in front, and after a fresh look at each return', async () => {
  const { result } = open();
  expect(result.current).toEqual({ state: 'checking', open: false });
  // Each of the two hooks runs its own watch, so one check makes two inspections: 0 and 1 at the
  // start, 2 and 3 after the return to the app.
  await answer(0);
  await answer(1);
  expect(result.current).toEqual({ state: 'ready', open: true });

  act(() => setAppState('background'));
  expect(result.current).toEqual({ state: 'checking', open: false });
  // Being in front is asked at the time of the call, so even a good last check doesn't help in the
  // background.
  expect(allowsAndroidCommerceWrites(true)).toBe(false);

  act(() => setAppState('active'));
  expect(result.current).toEqual({ state: 'checking', open: false });
  await answer(2);
  await answer(3);
  expect(result.current).toEqual({ state: 'ready', open: true });
});

test("an answer of the last session's check says nothing about this one", async () => {
  const { result, rerender } = open();
  rerender({ accountId: 'lin', token: 'b' });
  // Inspections 0 and 1 belong to token 'a', whose watch has been stopped by now.
  await answer(0);
  await answer(1);
  expect(result.current.state).toBe('checking');
  // Answering with a rejected promise makes inspect fail, which counts as closed.
  await act(async () => inspections[2]?.(Promise.reject(new Error('no WeChat'))));
  expect(result.current.state).toBe('closed');
});

test.each([
  ['signed out', null, null],
  ['a phone without WeChat', 'lin', 'a'],
])('%s: closed', async (_, accountId, token) => {
  installNativeModule('ZtvWechatAppPay', null);
  const { result } = open(accountId, token);
  // Gives the check time to end, since it answers asynchronously even without a module.
  await act(async () => undefined);
  expect(result.current).toEqual({ state: 'closed', open: false });
});
