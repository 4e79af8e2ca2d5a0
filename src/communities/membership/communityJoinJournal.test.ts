/*
 * Checks the journal of join attempts against a store in memory whose map the tests read and alter
 * directly, so the exact stored text can be compared as well as the returned records. `beforeEach`
 * renews the map, the ids to hand out and the `isCurrent` flag, and `open` builds a journal over
 * them; two calls of `open` give two journals on one record. The cases go from the order of
 * attempts through damaged and older records to lost writes, locking and storage keys.
 */
import { beforeEach, expect, test } from 'vitest';

import { testReader } from '../../core/testing/replies';
import { createMemoryStore, type StoredValues } from '../../platform/secureStore.node';
import { createCommunityJoinJournal } from './communityJoinJournal';
import { type JoinAttempt, readJoinEnvelope } from './joinJournalRecord';
import { keyedCommunityJoinStorageKey } from './keyed/keyedCommunityJoin';

/**
 * Three UUIDs that differ in their last digit: the first names the community, the other two name
 * attempts. The empty defaults only satisfy the types, as all three exist.
 */
const ids = [1, 2, 3].map((digit) => `0c5ce0a5-5a5f-4c12-9d39-3f1f5a0f8d2${digit}`);
const [communityId = '', firstId = '', secondId = ''] = ids;
const owner = { accountId: 'lin', apiUrl: 'https://a.cn/v1', communityId };
/**
 * Written out in full, so that a change of the key format, after which stored records would no
 * longer be found, fails here.
 */
const key = `community-join.v1.68747470733a2f2f612e636e2f7631.lin.${communityId}`;
const joining: JoinAttempt = { kind: 'join', agreementAccepted: true, agreement: '守时', message: '' };
const applying: JoinAttempt = { ...joining, kind: 'application', message: '你好' };
const begun = {
  ...joining,
  version: 1,
  ...owner,
  operationId: firstId,
  createdAt: '2026-05-01T08:00:00.000Z',
  phase: 'unknown',
  receipt: null,
};
/**
 * An ended attempt differs from a begun one only in `phase` and `receipt`. `refused` also takes
 * the second id, because an envelope with the same attempt twice is not accepted.
 */
const joined = { ...begun, phase: 'acknowledged', receipt: { outcome: 'joined', applicationId: null } };
const refused = { ...begun, ...applying, phase: 'rejected', receipt: { status: 403 }, operationId: secondId };

const UNVERIFIABLE = '本机原入群记录无法核对，已保留；请勿重复提交';
const UNSAVED = '原入群记录未能可靠保存，本次不再提交；请保留记录并核对';
const BUSY_RECORD = '本机已有原入群请求，请核对原记录后明确发起新意图';
const UNFINISHED = '原请求尚未明确结束，不能发起新的入群意图';
const BAD_ID = '原记录标识不可验证，请重新进入核对';
const CHANGED = '账号、社群或页面状态已变化，原入群记录已保留';

let stored: StoredValues;
let storage: ReturnType<typeof createMemoryStore>;
let newIds: string[];
let isCurrent: boolean;
beforeEach(() => {
  stored = new Map();
  storage = createMemoryStore(stored);
  // The first id comes in capitals, yet the tests go on with the small-letter form: the journal
  // must bring it to one spelling before it stores it.
  newIds = [firstId.toUpperCase(), secondId];
  isCurrent = true;
});
const open = (changes = {}) =>
  createCommunityJoinJournal({
    ...owner,
    storage,
    isCurrent: () => isCurrent,
    // When the list is used up, the empty string reports that no id could be had, and beginning an
    // attempt must then fail.
    newId: () => newIds.shift() ?? '',
    ...changes,
  });

const envelope = { version: 2, active: joined, history: [refused] };
testReader(
  'the stored attempts to join',
  (value) => readJoinEnvelope(JSON.stringify(value ?? null), owner),
  envelope,
  { version: 2, active: null, history: [] },
  begun,
);

test('attempts follow each other, each only after the end of the one before', async () => {
  // The community id in capitals must lead to the same key as the usual spelling.
  const journal = open({ communityId: communityId.toUpperCase() });
  expect([journal.key, await journal.read(), await journal.history()]).toEqual([key, null, []]);
  const first = await journal.begin(applying);
  // The attempt is already in the store, still without an outcome, when `begin` resolves; a caller
  // may send only after that.
  expect(stored.get(key)).toBe(JSON.stringify({ version: 2, active: first, history: [] }));
  await expect(journal.begin(joining)).rejects.toThrow(BUSY_RECORD);
  await expect(journal.beginNew(firstId, joining)).rejects.toThrow(UNFINISHED);

  // With these statuses, or with none, the server may have taken the request. `reject` answers
  // null and the attempt stays unknown, which is why it can still be acknowledged further down.
  for (const status of [408, 409, 425, 429, 500, undefined]) {
    expect(await journal.reject(first, status)).toBeNull();
  }
  const receipt = { outcome: 'submitted', applicationId: communityId } as const;
  // The caller's copy must equal the stored attempt in full; a changed message alone is enough to
  // refuse it.
  await expect(journal.acknowledge({ ...first, message: '?' }, receipt)).rejects.toThrow(UNVERIFIABLE);
  // An application id in capitals is refused as unverifiable, while "1" is no id at all and gets
  // the other sentence.
  const shouted = { ...receipt, applicationId: communityId.toUpperCase() };
  await expect(journal.acknowledge(first, shouted)).rejects.toThrow(UNVERIFIABLE);
  await expect(journal.acknowledge(first, { ...receipt, applicationId: '1' })).rejects.toThrow(BAD_ID);
  expect(await journal.read()).toEqual(first);
  const ended = await journal.acknowledge(first, receipt);
  // An attempt ends once: after the acknowledgement it is no longer unknown, so it cannot be
  // rejected as well.
  await expect(journal.reject(ended, 403)).rejects.toThrow(UNVERIFIABLE);

  await expect(journal.begin(joining)).rejects.toThrow(BUSY_RECORD);
  // `beginNew` has to name the latest attempt. Here that is still the first one, although it has
  // ended.
  await expect(journal.beginNew(secondId, joining)).rejects.toThrow(UNFINISHED);
  const second = await journal.beginNew(firstId, joining);
  expect(await journal.reject(second, 403)).toMatchObject({ phase: 'rejected', receipt: { status: 403 } });
  expect(await open().history()).toEqual([ended]);
  // Both ids have been handed out by now, so the new attempt gets an empty one and fails.
  await expect(journal.beginNew(secondId, joining)).rejects.toThrow(BAD_ID);
  // The first id is already in the history, and using it again would put one attempt in the record
  // twice.
  newIds = [firstId];
  await expect(journal.beginNew(secondId, joining)).rejects.toThrow(UNVERIFIABLE);
});

// Each row breaks one rule of the record. Those built on `envelope` spoil the present form, those
// built on a bare attempt the older form without an envelope.
test.each<[string, unknown]>([
  ['cut off', '{"version":2,'],
  ['of a later version', { ...envelope, version: 3 }],
  ['with a field more', { ...envelope, note: '' }],
  ['with an attempt of another account', { ...envelope, active: { ...joined, accountId: 'chen' } }],
  ['with an attempt of unknown outcome behind it', { ...envelope, history: [begun] }],
  ['with the same attempt twice', { ...envelope, history: [joined] }],
  ['with earlier attempts but no latest', { ...envelope, active: null }],
  ['unknown with a receipt', { ...begun, receipt: { status: 403 } }],
  ['refused for now only', { ...refused, receipt: { status: 409 } }],
  ['a joining with an application', { ...joined, receipt: { outcome: 'joined', applicationId: firstId } }],
  ['a joining with a note', { ...joined, message: '你好' }],
  ['of an odd time', { ...begun, createdAt: '2026-05-01T08:00:00Z' }],
])('a record that is %s blocks and stays as it was', async (_, value) => {
  const text = typeof value === 'string' ? value : JSON.stringify(value);
  stored.set(key, text);
  const journal = open();
  for (const use of [journal.read, journal.history, () => journal.begin(joining)]) {
    await expect(use()).rejects.toThrow(UNVERIFIABLE);
  }
  // Neither the reads nor the refused `begin` may touch the text, so the evidence of the earlier
  // attempt stays as it was.
  expect([...stored]).toEqual([[key, text]]);
});

test('an attempt of an earlier version of the app goes on in the new form', async () => {
  // The older form is a bare attempt. It is read as the latest one with no history, and the next
  // attempt moves it into the history of a version 2 envelope.
  stored.set(key, JSON.stringify(joined));
  const journal = open();
  newIds = [secondId];
  const next = await journal.beginNew(firstId, joining);
  expect(stored.get(key)).toBe(JSON.stringify({ version: 2, active: next, history: [joined] }));
});

test('nothing counts as written that is not there afterwards, and nothing seen may vanish', async () => {
  // This store adds a space to what it writes, so the text read back is not the text that was
  // meant, and `begin` must fail although a write took place.
  const forgetful = { ...storage, write: (name: string, text: string) => storage.write(name, `${text} `) };
  await expect(open({ storage: forgetful }).begin(joining)).rejects.toThrow(UNSAVED);

  // The write above did reach the map, and a record left there would make the next `begin` refuse.
  stored.clear();
  newIds = [firstId];
  const journal = open();
  await journal.begin(joining);
  // This journal has written a record, so an empty store now means a loss. A journal opened afresh
  // would take it for a first use.
  stored.clear();
  await expect(journal.read()).rejects.toThrow(UNVERIFIABLE);

  // The flag is read at each check, so it also stops the journal that was opened while it was
  // still true.
  isCurrent = false;
  for (const use of [journal.read, () => open().begin(joining), () => journal.exclusive(async () => 1)]) {
    await expect(use()).rejects.toThrow(CHANGED);
  }
});

test('one task at a time on a record, whoever holds it', async () => {
  let finish = () => {};
  // The first task stays open until `finish` is called. The second comes from another journal
  // object, so the refusal rests on the shared key.
  const first = open().exclusive(() => new Promise<void>((resolve) => (finish = resolve)));
  await expect(open().exclusive(async () => 1)).rejects.toThrow('原操作仍在处理中，请勿重复提交');
  finish();
  await first;
  expect(await open().exclusive(async () => 1)).toBe(1);
});

test('records belong to an account at a secure server', () => {
  const keyed = (accountId: string) => keyedCommunityJoinStorageKey({ ...owner, accountId });
  const base = 'community-join-keyed.v3.68747470733a2f2f612e636e2f7631';
  expect(keyed('Lin_1')).toBe(`${base}.Lin_1.${communityId}`);
  // An account id that is a UUID goes into the key in small letters, whereas "Lin_1" above keeps
  // its capital.
  expect(keyed(firstId.toUpperCase())).toBe(`${base}.${firstId}.${communityId}`);
  // 36 hyphens have the length of a UUID without being one, and are refused instead of being taken
  // for an ordinary account name.
  expect(() => keyed('-'.repeat(36))).toThrow(BAD_ID);
  expect(() => keyed('lin/1')).toThrow('原入群请求无法核对，记录已保留；不会重复提交');
  // A bad owner fails while the journal is being made, not at its first use, hence the calls
  // wrapped in functions.
  expect(() => open({ accountId: '' })).toThrow(UNVERIFIABLE);
  expect(() => open({ apiUrl: 'http://a.cn' })).toThrow(UNVERIFIABLE);
  expect(() => open({ communityId: 'garden' })).toThrow(BAD_ID);
});
