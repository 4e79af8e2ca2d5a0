/*
 * Follows a quick draft from typed fields through its payload and journal to a proved publication.
 * The first tables test the payload alone, the sandbox test runs the whole path against a server,
 * and the rest drive one journal, `slot`, through its steps. Journal calls take the revision they
 * expect, and a successful write raises it by one, so the numbers passed must follow the order of
 * calls.
 */
import { expect, test } from 'vitest';

import { apiRequest } from '../../../core/api';
import { uuid } from '../../../core/ids';
import { dottedCodePoints } from '../../../core/journal/keySpellings';
import { recordOf } from '../../../core/json';
import { testReader } from '../../../core/testing/replies';
import { connectSandbox } from '../../../core/testing/sandbox';
import { secureStore } from '../../../platform/secureStore';
import { legacyEditableFields } from '../drafts/legacyEditableFields';
import { mainCreationResult, verifyMainPublication } from './mainCreationReplies';
import { mainCreationStatusText } from './mainCreationStatus';
import { emptyMainPublishFields } from './mainPublishFields';
import { mainPublishPayload } from './mainPublishPayload';
import { mainPublishStorage } from './mainPublishStorage';

const fields = {
  ...emptyMainPublishFields(),
  title: ' 夜读会 ',
  body: '带一本书来',
  startsAt: '2099-05-01T20:00:00+08:00',
  lessonTitle: '开场',
};
const id = uuid();
const scope = { api: 'x', accountId: 'a', communityId: 'c', kind: 'activity' } as const;
/**
 * The middle holds the hexadecimal character codes of the scope's values: 'x' is 78, 'a' is 61 and
 * 'c' is 63. The damage test needs the key to alter the stored text directly.
 */
const KEY = `${dottedCodePoints('ztv_main_draft_v1')}_78_61_63_${dottedCodePoints('activity')}`;
/**
 * Tests that use it begin with revision `null`, so they need an empty store at their start.
 */
const slot = mainPublishStorage(scope);
/**
 * Stands for a caller that is still there when the write happens.
 */
const yes = () => true;

// ' 012.5 ' is trimmed and becomes 1250 minor units. A blank location makes the activity online. A
// start at 20:00+08:00 is 12:00 UTC: the end at 15:00 is three hours later, and registration
// closes at 10:00, two hours before.
test.each([
  [{ price: ' 012.5 ' }, { tickets: [{ name: '标准票', priceMinor: 1250, capacity: 30 }] }],
  [{ price: '1000000', capacity: '100000' }, { tickets: [{ priceMinor: 100_000_000, capacity: 100_000 }] }],
  [
    { location: ' ' },
    { title: '夜读会', mode: 'online', location: '线上', tickets: [{ name: '免费参与票' }] },
  ],
  [
    { location: ' 城南 ', startsAt: '2020-05-01T20:00:00+08:00' },
    {
      mode: 'offline',
      location: '城南',
      endsAt: '2020-05-01T15:00:00.000Z',
      registrationEndsAt: '2020-05-01T10:00:00.000Z',
    },
  ],
])('the body for %j', (typed, body) => {
  // The `false` lets a start in the past through, which the last case needs.
  expect(mainPublishPayload('activity', { ...fields, ...typed }, false)).toMatchObject(body);
});

// The cases sit just past the limits: '1000000.01' is one minor unit too much, and 30 February
// isn't rolled over into March. A blank before the capacity is refused, though blanks around a
// price are trimmed.
test.each([
  ['activity', { title: '会' }, '请填写2至120字标题及完整介绍后再发布'],
  ['course', { body: '字'.repeat(10_001) }, '请填写2至120字标题及完整介绍后再发布'],
  ['course', { price: '12.345' }, '金额请填写非负数字，最多两位小数'],
  ['course', { price: '1e3' }, '金额请填写非负数字，最多两位小数'],
  ['course', { price: '1000000.01' }, '金额超出可填写范围，请核对'],
  ['course', { lessonTitle: ' ' }, '请填写第一节课的标题'],
  ['activity', { startsAt: '2020-01-01T00:00:00Z' }, '请填写未来的活动开始时间'],
  ['activity', { startsAt: '' }, '请填写未来的活动开始时间'],
  ['activity', { startsAt: '2099-02-30T10:00:00Z' }, '请填写未来的活动开始时间'],
  ['activity', { capacity: ' 30' }, '名额请填写1至100000之间的整数'],
  ['activity', { capacity: '100001' }, '名额请填写1至100000之间的整数'],
] as const)('a faulty %s is refused, case %#', (kind, typed, sentence) => {
  expect(() => mainPublishPayload(kind, { ...fields, ...typed })).toThrow(sentence);
});

test.each([
  ['activity', 'activities', { startsAt: fields.startsAt }, '活动内容尚未确认'],
  ['course', 'courses', { chapters: [{}] }, '课程内容尚未确认'],
] as const)('a journalled %s is created, proved and settled', async (kind, path, other, sentence) => {
  const { world, signIn } = connectSandbox();
  const token = await signIn();
  const accountId = world.accounts.lin.id;
  const communityId = world.communities.reading.id;
  const own = { accountId, communityId, kind };
  const journal = mainPublishStorage(own);
  // The journal is written before the request, and the request carries the key stored there, so
  // the creation can be traced back to its record.
  const { payload, creationRequestKey } = (await journal.begin(fields, null, yes)).pending;
  const options = {
    method: 'POST',
    body: JSON.stringify(payload),
    headers: { 'Idempotency-Key': creationRequestKey },
  };
  const made = mainCreationResult(
    await apiRequest(`/communities/${communityId}/${path}`, options, token),
    own,
  );
  await journal.receipt(made.id, 1, yes);

  const managed = recordOf(await apiRequest(`/${path}/${made.id}/manage`, {}, token));
  // Lays one change over the managed record, so `verify({})` shows that the record itself passes.
  const verify = (change: object) =>
    verifyMainPublication({ ...managed, ...change }, communityId, made.id, kind, fields);
  verify({});
  expect(() => verify(other)).toThrow(sentence);
  expect(() => verify({ status: 'draft' })).toThrow('发布内容尚未确认');
  expect(() => verify({ id })).toThrow('发布记录与这次提交不一致');
  // `id` is a fresh UUID, so it matches neither the member nor the creation.
  expect(() => mainCreationResult(managed, { ...own, accountId: id })).toThrow('原创建记录与当前账号不匹配');
  expect(() => mainCreationResult(managed, own, id)).toThrow('原创建记录与当前账号不匹配');

  // `begin` made revision 1 and `receipt` revision 2. Resolving makes 3, and `startNew` makes 4.
  await journal.resolve(2, yes);
  await expect(journal.begin(fields, 3, yes)).rejects.toThrow('这份内容已有创建记录，请先新建草稿');
  expect(await journal.startNew(3, yes)).toMatchObject({ lastPublishedId: made.id, fields: null });
  // The same fields get a new key once a new draft was begun, so they count as a separate
  // creation.
  expect((await journal.begin(fields, 4, yes)).pending.creationRequestKey).not.toBe(creationRequestKey);
});

testReader('a creation', (reply) => mainCreationResult(reply, scope), {
  id,
  communityId: 'c',
  organizerUserId: 'a',
  status: 'published',
});

test('a pending creation blocks every other change, and a conflict is never resolved', async () => {
  await slot.begin(fields, null, yes);
  // Refused changes don't raise the revision, which is why the calls down to the first receipt all
  // pass 1.
  for (const change of [slot.begin, slot.save, slot.handoff])
    await expect(change(fields, 1, yes)).rejects.toThrow('这次提交结果尚待核对');
  for (const change of [slot.erase, slot.startNew]) await expect(change(1, yes)).rejects.toThrow('尚待核对');
  // Both steps need a receipt, and none has been stored yet.
  for (const step of [slot.stagePlaza, slot.resolve])
    await expect(step(1, yes)).rejects.toThrow('暂时无法确认');
  await slot.receipt(id, 1, yes);
  // Storing the same receipt twice is accepted and raises the revision to 3; a different id is
  // refused.
  await slot.receipt(id, 2, yes);
  await expect(slot.receipt(uuid(), 3, yes)).rejects.toThrow('发布记录暂时无法确认');
  // 'archived' is a status of courses, and this slot is for an activity.
  await expect(slot.resolve(3, yes, 'archived')).rejects.toThrow('创建记录的状态暂时无法确认');
  await slot.stagePlaza(3, yes);
  await slot.conflict(4);
  await expect(slot.resolve(5, yes)).rejects.toThrow('发布记录暂时无法确认');
  expect((await slot.read())?.pending).toMatchObject({ stage: 'plaza', receiptId: id, conflict: true });
});

test('input that was handed on stays until a new draft is begun, and is no draft of its own', async () => {
  expect(legacyEditableFields(await slot.save(fields, null, yes))).toEqual(fields);
  // The handed-on title differs from the saved one, and `previousFields` keeps the saved input
  // beside it.
  const handed = await slot.handoff({ ...fields, title: '新' }, 1, yes);
  expect([handed.fullEditor, legacyEditableFields(handed)]).toEqual([{ previousFields: fields }, null]);
  await expect(slot.save(fields, 2, yes)).rejects.toThrow('草稿已转入完整表单');
  await expect(slot.erase(2, yes)).rejects.toThrow('不能直接删除此记录');
  await expect(slot.begin(fields, 2, yes)).rejects.toThrow('不要从简表重复发布');
  await slot.startNew(2, yes);
  const saved = await slot.save(fields, 3, yes);
  // Fields that already have a subject's status are no longer an editable draft.
  expect(legacyEditableFields({ ...saved, lastSubjectStatus: 'draft' })).toBeNull();
});

test('of two writes on one revision the second fails, as does one whose caller has gone', async () => {
  // Not awaited, so both writes start from revision `null` and the second meets a changed record.
  const first = slot.begin(fields, null, yes);
  await expect(slot.begin(fields, null, yes)).rejects.toThrow('本机草稿已变化，请重新读取后确认');
  await expect(slot.receipt(id, 1, () => false)).rejects.toThrow('页面或账号已变化，本次未提交');
  expect(await slot.read()).toEqual(await first);
});

// A text pattern replaces the first match only, so one price no longer agrees with its other copy.
// The capacity is replaced throughout: the copies agree, but 0 is out of range. The added blanks
// keep the JSON valid and merely make it too long.
test.each([
  ['"accountId":"a"', '"accountId":"b"'],
  ['"version":1', '"version":2'],
  ['}', ''],
  ['"waitlistEnabled":true', '"waitlistEnabled":false'],
  ['"stage":"create"', '"stage":"plaza"'],
  ['"price":"0"', '"price":"1"'],
  [/"capacity":"30"/g, '"capacity":"0"'],
  ['"lastSubjectStatus":null', '"lastSubjectStatus":"archived"'],
  ['"version":1', '"version":1,"fullEditor":{"previousFields":null}'],
  ['{', `{${' '.repeat(140_000)}`],
])('a record that is damaged at %s blocks and stays', async (sound, damaged) => {
  const text = JSON.stringify(await slot.begin(fields, null, yes)).replace(sound, damaged);
  await secureStore.write(KEY, text);
  await expect(slot.receipt(id, 1, yes)).rejects.toThrow('本机草稿无法读取，请保留原记录并重试');
  // The damaged text must stay as it was, so a failed read may not clear or rewrite the record.
  expect(await secureStore.read(KEY)).toBe(text);
});

test('a status of neither kind is yet to be checked', () => {
  // 'constructor' is a name that plain objects inherit, so it shows that inherited names don't
  // count as statuses.
  expect([null, 'constructor', 'archived'].map(mainCreationStatusText)).toEqual([
    '待核对',
    '待核对',
    '已归档',
  ]);
});
