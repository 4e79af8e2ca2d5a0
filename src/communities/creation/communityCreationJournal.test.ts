import { beforeEach, expect, test } from 'vitest';

import { API_URL } from '../../core/api';
import { surviveCrashes } from '../../core/testing/crashes';
import { testReader } from '../../core/testing/replies';
import { createMemoryStore, setSecureStore, type StoredValues } from '../../platform/secureStore.node';
import { communityCreationJournal } from './communityCreationJournal';
import { readCreationReceipt } from './creationRecord';

const yes = () => true;
const draft = { name: ' 夜跑团 ', description: '每周三 ' };
const reply = { id: 'c1', ownerUserId: 'lin', name: '夜跑团', status: 'active', joinFeeMinor: 0 };
const journal = communityCreationJournal('lin');

let stored: StoredValues;
beforeEach(() => setSecureStore(createMemoryStore((stored = new Map()))));

testReader('the receipt of a new community', (value) => readCreationReceipt(value, 'lin', '夜跑团'), reply);

test('a confirmed creation is stored in its lasting format, and rules out another', async () => {
  const { operation } = await journal.begin(draft, 'op', null, yes);
  await journal.confirm('op', { memberCount: 1, ...reply });
  const [key, text] = [...stored][0]!;
  expect(key).toMatch(/^ztv_community_creation_legacy_v1_5b\.22\.68\..*\.22\.2c\.22\.6c\.69\.6e\.22\.5d$/);
  expect(text).toBe(
    `{"version":1,"api":"${API_URL}","accountId":"lin","revision":2,"draft":{"name":"夜跑团","description":"每周三"},` +
      `"operation":{"protocol":"legacy","id":"op","phase":"confirmed","createdAt":"${operation?.createdAt}",` +
      `"payload":{"name":"夜跑团","description":"每周三","joinFeeMinor":0},` +
      `"receipt":${JSON.stringify(reply)},"rejectionStatus":null}}`,
  );
  await expect(journal.begin(draft, 'next', 2, yes)).rejects.toThrow('已有原提交需要核验，不能再次创建');
  await expect(journal.notSent('op')).rejects.toThrow('本机原提交已变化，请重新读取');
});

test('of two screens that begin at once, one wins', async () => {
  const first = journal.begin(draft, 'a', null, yes);
  const second = communityCreationJournal('lin').begin(draft, 'b', null, yes);
  await expect(second).rejects.toThrow('本机草稿已变化，请重新读取后确认');
  expect(await journal.read()).toEqual(await first);
});

test.each([
  [' 夜 ', 'op', '社群名称需要 2 至 100 个字'],
  [` ${'夜'.repeat(100)}`, 'op', '本机创建草稿无法核对，请保留原记录'],
  ['夜跑团', '', '创建页面已变化'],
])('the name "%s" with the id "%s" begins nothing', async (name, id, sentence) => {
  await expect(journal.begin({ ...draft, name }, id, null, yes)).rejects.toThrow(sentence);
  expect(stored.size).toBe(0);
});

test('only a fitting receipt or a definite refusal settles a request', async () => {
  const pending = await journal.begin(draft, 'op', null, yes);
  for (const odd of [
    { name: '别的' },
    { ownerUserId: 'chen' },
    { joinFeeMinor: 1 },
    { status: 'rejected' },
  ]) {
    await expect(journal.confirm('op', { ...reply, ...odd })).rejects.toThrow('创建结果尚未核验');
  }
  for (const status of [500, 408, '400', undefined]) {
    await expect(journal.reject('op', status)).rejects.toThrow('原提交结果仍需核验');
  }
  expect(await journal.read()).toEqual(pending);
  await journal.reject('op', 429);
  expect(await journal.save(draft, 2, yes)).toMatchObject({ draft, operation: { rejectionStatus: 429 } });
});

test.each([
  ['{', `${' '.repeat(40_000)}{`, '本机创建记录无法读取'],
  ['"lin"', '"chen"', '本机创建记录无法核对，请保留原记录'],
  ['"operation"', '"other"', '本机创建记录无法核对，请保留原记录'],
  ['"每周三"', '3', '本机创建草稿无法核对，请保留原记录'],
  ['"joinFeeMinor":0', '"joinFeeMinor":0,"more":1', '本机原提交无法核对，请保留原记录'],
  ['"receipt":null', '"receipt":{}', '本机创建回执状态无法核对'],
  ['"pending"', '"rejected"', '本机提交结果无法核对'],
  ['"夜跑团"', '"晨跑团"', '本机原提交内容已变化，请保留原记录'],
])('a record damaged at %s blocks and stays', async (sound, damage, sentence) => {
  await journal.begin(draft, 'op', null, yes);
  const [key, text] = [...stored][0]!;
  const damaged = text!.replace(sound, damage);
  stored.set(key, damaged);
  await expect(journal.save(draft, 1, yes)).rejects.toThrow(sentence);
  expect(stored.get(key)).toBe(damaged);
});

test('killed anywhere, a creation is sent once at most, and its record tells of it', () => {
  async function open(accountId: string, token: string) {
    const { createCommunityCreation } = await import('./createCommunityCreation');
    const { androidCreationRules } = await import('./creationRules');
    const creation = createCommunityCreation(accountId, token, androidCreationRules);
    creation.open(yes);
    await creation.reload();
    return creation;
  }
  return surviveCrashes({
    async write({ sandbox, account, token }) {
      // An owner's second community would be refused.
      for (const member of sandbox.world.communities.reading.members) member.role = 'member';
      const creation = await open(account.id, token);
      creation.type(draft);
      await creation.submit();
    },
    async restart({ account, token }) {
      const phase = (await open(account.id, token)).getSnapshot().record?.operation?.phase;
      if (phase === 'confirmed') return 'done';
      return phase === 'pending' ? 'pending' : 'nothing';
    },
    effects: ({ sent }) => sent('POST /communities').length,
  });
});
