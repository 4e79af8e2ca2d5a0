import { afterEach, expect, test, vi } from 'vitest';

import { deviceCrypto } from '../platform/deviceCrypto';
import { createAndroidSecureNonce, createAndroidSecureUuid, normalizeAndroidNativeUuid } from './secureIds';

const uuid = '0b8f2c1e-7a53-4d0e-9c65-2f1d3a4b5c6d';
const digits = '0b8f2c1e7a534d0e9c652f1d3a4b5c6d';

afterEach(() => {
  vi.restoreAllMocks();
});

test('the phone makes different identifiers', () => {
  expect(createAndroidSecureUuid()).toMatch(/^[0-9a-f-]{36}$/);
  expect(createAndroidSecureNonce()).toMatch(/^[0-9a-f]{32}$/);
  expect(createAndroidSecureNonce()).not.toBe(createAndroidSecureNonce());
});

test.each([
  ['upper case', () => uuid.toUpperCase(), uuid, digits],
  ['version 1', () => uuid.replace('-4', '-1'), '', ''],
  ['another variant', () => uuid.replace('-9', '-c'), '', ''],
  ['no text', () => 7, '', ''],
  ['a failure', () => expect.fail(), '', ''],
])('a source that answers %s', (_, answer, expectedUuid, expectedNonce) => {
  vi.spyOn(deviceCrypto, 'randomUuid').mockImplementation(answer as () => string);
  expect(createAndroidSecureUuid()).toBe(expectedUuid);
  expect(createAndroidSecureNonce()).toBe(expectedNonce);
});

test('only a complete UUID is shortened', () => {
  expect([uuid.toUpperCase(), digits, 4].map(normalizeAndroidNativeUuid)).toEqual([digits, '', '']);
});
