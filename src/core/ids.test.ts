import { expect, test } from 'vitest';

import { isUuidV4, nativeEntityId, paidPostUuid, uuid } from './ids';

test.each([
  [nativeEntityId, '内容标识无效，请重新进入'],
  [paidPostUuid, '付费图文标识无效'],
])('%o takes identifiers of any version and letter case, and nothing around them', (check, refusal) => {
  const id = '0B54E9CC-0000-0000-0000-3F1f5a0f8d21';
  expect(check(id)).toBe(id);
  for (const odd of [`{${id}}`, ` ${id}`, id.replaceAll('-', ''), '', null]) {
    expect(() => check(odd)).toThrow(refusal);
  }
});

test('keys are version-4 UUIDs in lower case, each its own', () => {
  const keys = Array.from({ length: 200 }, uuid);
  expect(new Set(keys).size).toBe(200);
  expect(keys.filter((key) => !isUuidV4(key) || key !== key.toLowerCase())).toEqual([]);
});
