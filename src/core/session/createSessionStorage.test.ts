import { expect, test } from 'vitest';

import { createMemoryStore, type StoredValues } from '../../platform/secureStore.node';
import { accountCacheNamespace, accountScopedKey } from './accountKeys';
import { createSessionStorage } from './createSessionStorage';

const TOKEN = 'zentrova_access_token';

function open(entries: [string, string][] = []) {
  const values: StoredValues = new Map(entries);
  const store = createMemoryStore(values);
  return { values, store, session: createSessionStorage(store) };
}

/** Current for so many questions. */
const currentFor = (answers: number) => () => answers-- > 0;

test('token writes take turns, and a read waits for those before it', async () => {
  const { store } = open([[TOKEN, 'old']]);
  const session = createSessionStorage({
    ...store,
    async write(key, value) {
      await new Promise((resolve) => setTimeout(resolve, value === 'first' ? 10 : 0));
      if (value === 'broken') throw new Error('full');
      await store.write(key, value);
    },
  });
  const broken = session.saveAccessToken('broken');
  const saves = Promise.all([session.saveAccessToken('first'), session.saveAccessToken('second')]);
  const seen = session.loadAccessToken();
  const cleared = session.clearAccessToken();
  await expect(broken).rejects.toThrow('full');
  expect(await saves).toEqual([true, true]);
  expect(await seen).toBe('second');
  expect(await cleared).toBe(true);
  expect(await session.loadAccessToken()).toBeNull();
});

test('a caller that is overtaken leaves no token of its own and takes none of the next', async () => {
  const { session, values } = open();
  expect(await session.saveAccessToken('mine', currentFor(1))).toBe(false);
  expect(values.size).toBe(0);

  await session.saveAccessToken('t');
  await session.saveCurrentCommunityId('lin', 'c1');
  values.set('zentrova_current_community_id', 'old');
  expect(await session.clearAccessToken('lin', currentFor(1))).toBe(false);
  expect([...values.values()]).toEqual(['c1', 'old']);
  expect(await session.clearAccessToken('lin')).toBe(true);
  expect(values.size).toBe(0);
});

test('records are kept per account', async () => {
  const { session } = open();
  await session.saveCurrentCommunityId('lin', 'c1');
  expect(await session.loadCurrentCommunityId('lin')).toBe('c1');
  expect(await session.loadCurrentCommunityId('wei')).toBeNull();

  expect(accountScopedKey('p', ' a/b-c_1😀')).toBe('p__a_b-c_1__');
  expect(accountScopedKey('prefix', 'a'.repeat(200))).toBe(`prefix_${'a'.repeat(96)}`);
  expect(accountCacheNamespace('a')).toBe('a:no-community:fresh');
  expect(accountCacheNamespace('a', 'b c', 'd e')).toBe('a:b_c:d_e');
  await expect(session.saveCurrentCommunityId('  ', 'c1')).rejects.toThrow('登录信息暂不可用，请重新登录');
});
