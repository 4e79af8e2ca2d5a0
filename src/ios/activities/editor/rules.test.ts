/*
 * Pins down the rules for activity drafts: what a payload contains, which drafts are refused and
 * with which sentence, when a server reply counts as saved, and how the two local stores move from
 * step to step. The cases lay small changes over shared sample data, so each one shows the effect
 * of what it changes. The storage tests depend on the order of their calls, because each
 * successful write raises the revision that the next call must name.
 */
import { expect, test } from 'vitest';

import { uuid } from '../../../core/ids';
import type { ManagedActivityRecord } from '../managedActivity';
import {
  draftOfActivity,
  emptyActivityDraft,
  type IOSActivityDraft,
  validateActivityDraft,
} from './activityDraft';
import { activityPayload, assertActivitySaved } from './activityPayload';
import {
  activityDraftPolicy,
  activityDraftUpdatePayload,
  assertConditionalActivityState,
} from './conditionalUpdate';
import { activityAuthorDraftStorage } from './drafts/activityAuthorDraftStorage';
import { activityEditDraftStorage } from './drafts/activityEditDraftStorage';
import { activityPreviewDetails } from './previewTexts';

const draft = { ...emptyActivityDraft(), title: '夜读', description: '带一本书' };
/**
 * The values are chosen to show conversion: '0.5' yuan must become 50 fen and '007' must become 7.
 */
const ticket = { key: 'a', name: '入场', price: '0.5', capacity: '007' };
const question = { key: 'q1', label: '书名', type: 'text' as const, required: false, options: [] };
const withTicket = (change: object) => ({ tickets: [{ ...ticket, ...change }] });
const withQuestion = (change: object) => ({ registrationFields: [{ ...question, ...change }] });
/**
 * An `isCurrent` that always holds, so these tests cover revisions and steps but not a caller that
 * has moved on.
 */
const here = () => true;

/**
 * Sets both timestamps together, so that a later version is consistent in itself.
 */
const version = (updatedAt: string) => ({
  updatedAt,
  draftEditing: { expectedUpdatedAt: updatedAt, canSave: true, reason: 'editable' },
});
const base: ManagedActivityRecord = {
  ...draft,
  ...version('2025-01-01T00:00:00.000Z'),
  id: 'activity',
  communityId: 'c',
  status: 'draft',
  isListed: true,
  registrationCount: 0,
  tickets: [{ id: 't1', name: '入场', priceMinor: 5, capacity: 7 }],
};

test('a payload has fen, times in UTC, and no empty hint or leftover options', () => {
  // 10:00 at +08:00 is 02:00 UTC, so registration ends exactly when the activity starts, which is
  // allowed. The end lies only a quarter of a second later, which is enough.
  const times = { startsAt: '2025-05-01T10:00+08:00', registrationEndsAt: '2025-05-01T02:00Z' };
  const typed = { ...withTicket({}), ...withQuestion({ placeholder: '', options: ['甲'] }) };
  const payload = activityPayload({ ...draft, ...times, ...typed, endsAt: '2025-05-01T02:00:00.25Z' });
  expect(payload).toMatchObject({
    startsAt: '2025-05-01T02:00:00.000Z',
    endsAt: '2025-05-01T02:00:00.250Z',
    tickets: [{ priceMinor: 50, capacity: 7 }],
  });
  // Strict equality also rejects a `placeholder` key that is present with the value undefined, so
  // the empty hint must be left out altogether.
  expect(payload.registrationFields).toStrictEqual([question]);
});

// Several cases sit on a boundary. ' 夜 ' is too short once trimmed, and ' 甲' repeats 甲 in the same
// way, even on a text question. An end equal to the start is refused. '01' fails as badly formed,
// whereas '1000000.01' is well formed but out of range.
test.each<[Partial<IOSActivityDraft>, string]>([
  [{ title: ' 夜 ' }, '请检查活动名称、介绍与地点长度'],
  [{ posterUrl: 'http://a.cn/p.png' }, '海报必须使用已上传的 HTTPS 图片'],
  [{ tickets: [] }, '请配置 1 至 10 个票种'],
  [withTicket({ price: '01' }), '请检查票种名称、价格及名额'],
  [withTicket({ price: '1000000.01' }), '票价或名额超过允许范围'],
  [withTicket({ capacity: '0' }), '票价或名额超过允许范围'],
  [{ registrationFields: [question, question] }, '报名表信息不完整，请检查名称和类型'],
  [withQuestion({ options: ['甲', ' 甲'] }), '选择字段须配置不重复的选项，最多 20 项'],
  [withQuestion({ type: 'radio', options: [' '] }), '选择字段须配置不重复的选项，最多 20 项'],
  [{ startsAt: '2025-05-01T10:00:00' }, '请选择有效日期与时区'],
  [{ endsAt: draft.startsAt }, '活动结束时间必须晚于开始时间'],
  [{ registrationEndsAt: draft.endsAt }, '报名截止时间不能晚于活动开始时间'],
])('refusal %#: $1', (change, sentence) => {
  expect(() => activityPayload({ ...draft, ...change })).toThrow(sentence);
});

// These drafts have a shape the form cannot hold, such as an unknown mode or a repeated ticket, as
// opposed to being merely unfinished.
test.each([
  [{ mode: 'hybrid' }, '本机活动草稿无法读取'],
  [{ tickets: [ticket, ticket] }, '本机票种草稿无法读取'],
  [withQuestion({ type: 'date' }), '本机报名表草稿无法读取'],
])('a stored draft with %j is unreadable', (change, sentence) => {
  expect(() => validateActivityDraft({ ...draft, ...change })).toThrow(sentence);
});

test('only a draft with the very content counts as saved', () => {
  // The payload is made from `base` itself, so the unchanged record must match and a single
  // different field must not.
  const sent = activityPayload(draftOfActivity(base));
  assertActivitySaved(sent, base);
  expect(() => assertActivitySaved(sent, { ...base, status: 'pending_review' })).toThrow('保存目标未确认');
  expect(() => assertActivitySaved(sent, { ...base, title: '晨读' })).toThrow('保存目标未确认');
});

test('a preview names what is missing or wrong', () => {
  const typed = { ...withTicket({ name: '', price: '01' }), ...withQuestion({ type: 'select' }) };
  const lines = activityPreviewDetails({
    ...draft,
    ...typed,
    startsAt: '2025-02-30T10:00+08:00',
    endsAt: ' ',
  });
  // The registration deadline is filtered out because its date comes from `emptyActivityDraft` and
  // is not set in this test.
  expect(lines.filter((line) => !line.startsWith('报名截止'))).toEqual([
    '线下活动',
    '活动地点或参与方式：待填写',
    '开始时间：请检查日期',
    '结束时间：待填写',
    '候补：已开启',
    '票种名称待填写 · 票价：请检查金额 · 名额：007 人',
    '姓名、手机号：必填基础项',
    '报名项 1：书名 · 下拉选择 · 选填',
    '选项：待填写',
  ]);
});

test('a conditional save keeps the ids of old tickets, and believes only a later record with new ids for new ones', () => {
  const edit = draftOfActivity(base);
  // The added ticket has no id, which marks it as new; t1 came from the server and must keep its
  // id in the payload.
  edit.tickets.push(ticket);
  expect(activityDraftUpdatePayload(edit, base)).toMatchObject({
    expectedUpdatedAt: base.updatedAt,
    tickets: [{ id: 't1' }, expect.not.objectContaining({ id: expect.anything() })],
  });
  // An id that the base does not contain is refused, so a ticket cannot be attached to an activity
  // it does not belong to.
  expect(() => activityDraftUpdatePayload({ ...edit, ...withTicket({ id: 'other' }) }, base)).toThrow(
    '票种与原活动不匹配',
  );
  expect(() => activityDraftPolicy({ ...base, status: 'published' })).toThrow('活动编辑条件暂时无法确认');

  const [kept, added] = [base.tickets[0]!, { id: 't2', name: '入场', priceMinor: 50, capacity: 7 }];
  const saved = { ...base, ...version('2025-01-02T00:00:00.000Z'), tickets: [kept, added] };
  expect(assertConditionalActivityState(edit, saved, base)).toBe(saved.updatedAt);
  // Contents are right but the ids have changed places: the old ticket carries t2 and the new one
  // t1. Comparing name, price and capacity alone would let this pass.
  const swapped = [
    { ...kept, id: 't2' },
    { ...added, id: 't1' },
  ];
  // Each change breaks one condition by itself: a version no later than the base, ids on the wrong
  // tickets, or a different title.
  for (const change of [version(base.updatedAt), { tickets: swapped }, { title: '晨读' }]) {
    expect(() => assertConditionalActivityState(edit, { ...saved, ...change }, base)).toThrow(
      '尚未与本次完整草稿一致',
    );
  }
});

test('a creation goes through its steps in order, and after a conflict through none', async () => {
  const slot = activityAuthorDraftStorage('a', 'c');
  const id = uuid();
  // Revisions run 0 to 1 here, then 2 with the receipt, 3 with `resolve`, 4 with `startNew`, 5
  // with the second `begin` and 6 with the conflict. Refused calls leave the number as it is.
  await slot.begin(draft, uuid(), 0, here);
  await expect(slot.save(draft, 0)).rejects.toThrow('活动草稿已变化');
  await expect(slot.resolve(1, here)).rejects.toThrow('原活动创建结果尚未确认');
  await slot.receipt(id, 1, here);
  await expect(slot.receipt(uuid(), 2, here)).rejects.toThrow('原活动创建结果不匹配');
  await slot.resolve(2, here);
  await expect(slot.begin(draft, uuid(), 3, here)).rejects.toThrow('原活动记录已存在');
  await slot.startNew(draft, 3, id, here);
  await slot.begin(draft, uuid(), 4, here);
  await slot.conflict(5);
  // Names the current revision 6, so the refusal comes from the conflict and not from an outdated
  // number.
  await expect(slot.receipt(id, 6, here)).rejects.toThrow('不可覆盖或重复创建');
  await expect(slot.erase(6)).rejects.toThrow('不能删除');
});

test('a kept edit stays with its base, and a pending one can only be completed', async () => {
  const slot = activityEditDraftStorage('a', 'c', base.id);
  const newer = { ...base, ...version('2025-01-02T00:00:00.000Z') };
  await slot.save(draft, base, 0, here);
  // The revision is right, but the kept draft was made from an older version of the activity, so
  // it cannot be moved to the newer one silently.
  await expect(slot.save(draft, newer, 1, here)).rejects.toThrow('活动资料已变化');
  await slot.discard(1, here);
  // Discarding first frees the slot for the newer base. The last argument makes the record
  // pending, after which `discard` is refused and `complete` clears it.
  await slot.save(draft, newer, 2, here, 'save');
  await expect(slot.discard(3, here)).rejects.toThrow('不能丢弃待核对记录');
  expect(await slot.complete(3, here)).toMatchObject({ pending: null, discarded: true });
});
