/*
 * Checks the choice between a module written in TypeScript and a native one of the same name,
 * which the tests install by hand.
 */
import { afterEach, expect, test, vi } from 'vitest';

import { installNativeModule } from './nativeModules.web';
import { ownModule } from './ownModule';

// The registry outlives a test, and the next one would find the module.
afterEach(() => installNativeModule('Notes', null));

test('a module of our own is made on first use and stays the same object', () => {
  const make = vi.fn(() => ({ read() {} }));
  const find = ownModule('Notes', make);
  expect(make).not.toHaveBeenCalled();
  expect(find()).toBe(find());
  expect(make).toHaveBeenCalledTimes(1);
});

const ours = { read: 'ours', write: 'ours' };

test.each([
  ['there is no native one', ours, null, ours],
  ['the native one has other functions only', ours, { pay: 'native' }, ours],
  ['the native one has one of them', ours, { read: 'native' }, { read: 'native' }],
  ['ours cannot work here', null, { read: 'native' }, { read: 'native' }],
  ['there is neither', null, null, null],
])('what is found when %s', (_, own, native, found) => {
  const find = ownModule('Notes', () => own);
  // Looked up once before the native module exists: the second look-up must notice it although our
  // own is already made.
  find();
  installNativeModule('Notes', native);
  expect(find()).toEqual(found);
});
