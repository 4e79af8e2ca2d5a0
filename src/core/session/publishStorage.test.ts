/*
 * Checks which addresses give an origin, how origin and owner become storage keys, and when a
 * scope refuses to work. The tests spread their changes over one valid record. The last one also
 * reaches the memory store directly, to plant an older record and to look past the scope.
 */
import { expect, test } from 'vitest';

import { createMemoryStore } from '../../platform/secureStore.node';
import { publishApiOrigin, publishStorageIdentity, publishStorageScope } from './publishStorage';

test('only a plain address has an origin', () => {
  expect(publishApiOrigin('HTTPS://Api.Example:443/api/v1')).toBe('https://api.example');
  expect(publishApiOrigin('http://api.example:8080')).toBe('http://api.example:8080');
  const bad = [
    '',
    'ftp://a.example',
    'https:///a',
    'https://u:p@a.example',
    'https://a.example/?x',
    'https://a.example/#',
  ];
  // The last address has 8 + 2041 = 2049 characters, one over the limit of 2048.
  bad.push(
    'https://a.example/\t',
    'https://a.example/\u0001',
    'https:\\\\a.example',
    `https://${'a'.repeat(2041)}`,
  );
  for (const url of bad) expect(() => publishApiOrigin(url), url).toThrow('当前服务地址无法确认');
});

const record = {
  prefix: 'post-create',
  apiUrl: 'https://a.example/api/v1',
  accountId: 'lin',
  communityId: 'c1',
  kind: 'post',
} as const;

test('a record belongs to one server, account and community', () => {
  // The 17 characters of the origin give 34 hex digits, from 68 for h to 65 for e.
  expect(publishStorageIdentity(record)).toEqual({
    key: 'post-create.v2.68747470733a2f2f612e6578616d706c65.lin.c1.post',
    legacyKey: 'post-create.v1.lin.c1.post',
    origin: 'https://a.example',
  });
  expect(publishStorageIdentity({ ...record, kind: undefined }).legacyKey).toBe('post-create.v1.lin.c1');
  for (const accountId of ['a.b', '', 'a'.repeat(101)]) {
    expect(() => publishStorageIdentity({ ...record, accountId })).toThrow('账号或社群已变化，请重新进入');
  }
});

test('an older record blocks every operation, and so does a change of account', async () => {
  const storage = createMemoryStore();
  let current = true;
  const scope = publishStorageScope({ ...record, storage, isCurrent: () => current });
  await scope.write('draft');
  expect(await scope.read()).toBe('draft');

  // The block hangs on the record being there, whatever its text: anything but null counts.
  await storage.write(scope.legacyKey, '');
  for (const operation of [scope.read, () => scope.write('x'), scope.remove]) {
    await expect(operation()).rejects.toThrow('旧版本机记录的所属服务尚未确认');
  }
  await storage.remove(scope.legacyKey);
  current = false;
  await expect(scope.remove()).rejects.toThrow('账号或服务已变化，请返回原服务核对记录');
  // Read from the store itself, since the scope would refuse this too; the draft outlived the
  // refused removal.
  expect(await storage.read(scope.key)).toBe('draft');
});
