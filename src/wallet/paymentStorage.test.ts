/*
 * Draws 200 keys from `uuid` and checks that they're distinct, valid and in lower case.
 */
import { expect, test } from 'vitest';

import { isUuidV4 } from '../core/ids';
import { uuid } from './paymentStorage';

test('keys are version-4 UUIDs in lower case, each its own', () => {
  const keys = Array.from({ length: 200 }, uuid);
  expect(new Set(keys).size).toBe(200);
  expect(keys.filter((key) => !isUuidV4(key) || key !== key.toLowerCase())).toEqual([]);
});
