import { expect, test } from 'vitest';

import { createMemoryStore, type StoredValues } from '../../platform/secureStore.node';
import { createFreeEntryIntentStore, type FreeEntryIntentOptions } from './freeEntryIntentStore';

const ID = 'aaaaaaaa-1111-4111-8111-aaaaaaaaaaaa';
const UPPER = ID.toUpperCase();

function setUp(changes?: Partial<FreeEntryIntentOptions>) {
  const stored: StoredValues = new Map();
  const store = createFreeEntryIntentStore({
    kind: 'activity',
    accountId: 'Lin_1',
    apiUrl: 'https://a.cn/api/',
    entityId: UPPER,
    storage: createMemoryStore(stored),
    isCurrent: () => true,
    ...changes,
  });
  return { stored, store, intent: store.begin(UPPER, UPPER) };
}

test('a record lies under its server, account and entity, with its ids in lower case', async () => {
  const { store, stored, intent } = setUp();
  expect(await store.read()).toBeNull();
  await store.write(intent);
  expect([...stored.keys()]).toEqual([`free-entry.v1.68747470733a2f2f612e636e.Lin_1.activity.${ID}`]);
  expect(await store.read()).toMatchObject({ entityId: ID, communityId: ID, ticketId: ID, phase: 'posting' });
});

test.each([
  [{ accountId: 'chen' }, '原操作记录不可验证，已保留，请勿重复提交'],
  [{ note: '' }, '原操作记录不可验证，已保留，请勿重复提交'],
  [{ communityId: 'reading' }, '原记录标识不可验证，请重新进入核对'],
  [{ communityId: UPPER }, '原记录标识未规范化，已保留'],
  [{ ticketId: null }, '原操作身份尚未确认，记录已保留'],
  [{ phase: 'observed' as const }, '原操作身份尚未确认，记录已保留'],
])('a record with %o is not written, and blocks where it is found', async (change, sentence) => {
  const { store, stored, intent } = setUp();
  await expect(store.write({ ...intent, ...change })).rejects.toThrow(sentence);
  expect(stored.size).toBe(0);
  const text = JSON.stringify({ ...intent, ...change });
  stored.set(store.key, text);
  await expect(store.read()).rejects.toThrow('原操作记录不可验证，已保留，请勿重复提交');
  expect(stored.get(store.key)).toBe(text);
});

test('a course has no ticket', async () => {
  const { store, intent } = setUp({ kind: 'course' });
  await expect(store.write(intent)).rejects.toThrow('原操作身份尚未确认，记录已保留');
  expect(await store.write(store.begin(ID))).toMatchObject({ ticketId: null });
});

test.each([{ apiUrl: 'http://a.cn' }, { accountId: 'a.b' }])('there is no store for %o', (changes) => {
  expect(() => setUp(changes)).toThrow('账号或服务地址不可验证，请重新进入');
});

test('whoever has gone can neither read, write nor take the lock', async () => {
  const { store, intent } = setUp({ isCurrent: () => false });
  for (const operation of [store.read, () => store.write(intent), () => store.exclusive(async () => {})]) {
    await expect(operation()).rejects.toThrow('账号、页面或前后台状态已变化，请查询原记录');
  }
});
