/*
 * Checks which value wins when a reported change, a late answer and an unsubscription cross each
 * other. The fake phone keeps its resolvers and listeners in maps that fill when the flags are
 * first subscribed to, so each test subscribes before it reaches into them.
 */
import { expect, test } from 'vitest';

import type { Accessibility, AccessibilitySetting } from '../../platform/ports';
import { createAccessibilityFlags } from './accessibilityFlags';

function createPhone() {
  const listeners = new Map<AccessibilitySetting, (on: boolean) => void>();
  const answers = new Map<AccessibilitySetting, (on: boolean) => void>();
  const accessibility: Accessibility = {
    // One setting rejects, to show that its flag keeps its value; the others stay pending until
    // the test calls their resolver.
    get: (setting) =>
      setting === 'reduceTransparency'
        ? Promise.reject(new Error('not on this phone'))
        : new Promise((resolve) => answers.set(setting, resolve)),
    onChange(setting, listener) {
      listeners.set(setting, listener);
      return () => listeners.delete(setting);
    },
    announce: () => {},
  };
  return { accessibility, listeners, answers };
}

/**
 * A timer runs after the promise callbacks already queued, so released answers have been taken by
 * then.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve));

test('a change outruns the answer to an earlier question', async () => {
  const phone = createPhone();
  const flags = createAccessibilityFlags(phone.accessibility);
  let calls = 0;
  flags.subscribe(() => (calls += 1));
  phone.listeners.get('reduceMotion')!(true);
  phone.answers.get('reduceMotion')!(false);
  phone.answers.get('highContrast')!(false);
  await settled();
  expect(flags.getSnapshot()).toEqual({ reduceMotion: true, reduceTransparency: false, highContrast: false });
  // Only the reported true counts: the late false for reduceMotion is dropped, and highContrast
  // was false already.
  expect(calls).toBe(1);
});

test('an answer that arrives after the last listener left is dropped, and the next listener asks again', async () => {
  const phone = createPhone();
  const flags = createAccessibilityFlags(phone.accessibility);
  const stop = flags.subscribe(() => {});
  const late = phone.answers.get('highContrast')!;
  stop();
  expect(phone.listeners.size).toBe(0);
  late(true);
  await settled();
  expect(flags.getSnapshot().highContrast).toBe(false);
  flags.subscribe(() => {});
  phone.answers.get('highContrast')!(true);
  await settled();
  expect(flags.getSnapshot().highContrast).toBe(true);
});
