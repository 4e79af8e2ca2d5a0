import { expect, test } from 'vitest';

import { testReader } from '../../../core/testing/replies';
import { readListingSnapshot } from '../listing/listingSnapshot';
import { initialActivityCreationOptions, readActivityCreationOptions } from './activityCreationOptions';
import type { ActivityDraft, DraftTicket, RegistrationField } from './activityDraft';
import { activityDraftPreview } from './activityDraftPreview';
import { activityCreationPayload, activityEditPayload } from './activityEditPayload';
import { matches, readActivityEditSnapshot } from './saving/activityEditSnapshot';

const ID = '0b0e6f0a-51c5-4a0e-9d0b-6a1f3c2d4e5f';
const START = '2025-03-01T02:00:00.000Z';
const VERSION = '2024-05-01T10:00:00.000Z';
const question: RegistrationField = {
  key: 'meal',
  label: '午餐',
  type: 'radio',
  required: true,
  placeholder: '',
  options: ['荤', '素'],
};
const options = initialActivityCreationOptions(START);
const draft: ActivityDraft = {
  title: '朗读会',
  description: '读诗',
  location: '书房',
  startsAt: START,
  ...options,
};
const ticket = (part: Partial<DraftTicket>) => ({
  tickets: [{ name: '听众', price: '0', capacity: '1', ...part }],
});
const field = (part: Partial<RegistrationField>) => ({ registrationFields: [{ ...question, ...part }] });

test('the payload is trimmed, in fen and in UTC, without an empty poster or empty options', () => {
  const typed = {
    ...draft,
    title: '　朗读会 ',
    posterUrl: ' ',
    startsAt: '2025-03-01T10:00+08:00',
    ...ticket({ price: ' 12.5 ', capacity: ' 30' }),
    ...field({ options: [' 荤', '', '素 '] }),
  };
  expect(activityCreationPayload(typed)).toStrictEqual({
    title: '朗读会',
    description: '读诗',
    mode: 'offline',
    location: '书房',
    startsAt: START,
    endsAt: '2025-03-01T05:00:00.000Z',
    registrationEndsAt: '2025-03-01T00:00:00.000Z',
    waitlistEnabled: true,
    registrationFields: [question],
    tickets: [{ name: '听众', priceMinor: 1250, capacity: 30 }],
  });
});

test.each<[Partial<ActivityDraft>, string]>([
  [{ tickets: [] }, '请检查活动形式、票种和报名字段数量'],
  [{ posterUrl: 'http://a.example/p.png' }, '海报须为有效的 HTTPS 地址'],
  [{ posterUrl: 'https://me@a.example/p.png' }, '海报须为有效的 HTTPS 地址'],
  [{ endsAt: '' }, '请重新选择活动时间'],
  [{ endsAt: START }, '结束时间须晚于开始时间，报名截止不能晚于开始时间'],
  [field({ key: 'Meal' }), '请检查报名字段的标识、类型和选项'],
  [field({ options: ['A', ' A'] }), '选项不能重复，选择类报名字段至少需要一个选项'],
  [field({ options: [' '] }), '选项不能重复，选择类报名字段至少需要一个选项'],
  [{ registrationFields: [question, question] }, '报名字段标识不能重复'],
  [ticket({ capacity: '007' }), '票种名额须为正整数'],
  [ticket({ capacity: '100001' }), '请检查票价和名额范围'],
  [ticket({ capacity: '1234567' }), '请检查活动资料的文字长度'],
  [ticket({ price: '1.234' }), '票价须为非负金额，最多两位小数'],
  [ticket({ price: '1000000.01' }), '请检查票价和名额范围'],
  [
    { tickets: [ticket({ id: ID }), ticket({ id: ID })].flatMap((one) => one.tickets) },
    '不能重复使用同一个票种编号',
  ],
  [{ title: ' 诗 ' }, '请检查活动资料的文字长度'],
])('a draft with %j is refused', (change, sentence) => {
  expect(() => activityEditPayload({ ...draft, ...change })).toThrow(sentence);
});

test.each<[Partial<ActivityDraft>, string]>([
  [{ location: ' ' }, '请填写活动地点'],
  [{ location: '', mode: 'online' }, '请填写线上入口说明'],
  [{ registrationEndsAt: START }, '报名截止时间必须早于活动开始时间'],
])('%j can be saved but not created', (change, sentence) => {
  expect(() => activityEditPayload({ ...draft, ...change })).not.toThrow();
  expect(() => activityCreationPayload({ ...draft, ...change })).toThrow(sentence);
});

test('stored options may be half filled in, but hold nothing else', () => {
  const begun = { ...initialActivityCreationOptions('soon', '', ''), ...field({ key: '', options: [''] }) };
  expect(readActivityCreationOptions(begun)).toEqual({ ...begun, endsAt: '', registrationEndsAt: '' });
  for (const change of [{ extra: 1 }, ticket({ id: ID })]) {
    expect(() => readActivityCreationOptions({ ...options, ...change })).toThrow('本机活动草稿不完整');
  }
});

const draftEditing = { canSave: true, reason: 'editable', expectedUpdatedAt: VERSION };
const reply = {
  ...draft,
  id: ID,
  communityId: 'c',
  status: 'draft',
  isListed: true,
  posterUrl: null,
  updatedAt: VERSION,
  draftEditing,
  registrationFields: [question],
  tickets: [{ id: ID, name: '听众', priceMinor: 1250, capacity: 30 }],
};
const read = (value: unknown) => readActivityEditSnapshot(value, ID, 'c');

testReader('the draft of an activity', read, reply);
testReader('the listing of an activity', (value) => readListingSnapshot(value, ID, 'c'), reply);

test.each([
  [{ communityId: 'other' }, '活动归属或编辑权限已变化，请重新进入'],
  [{ draftEditing: { ...draftEditing, expectedUpdatedAt: '2024-05-01T10:00:00Z' } }, '活动版本无法核对'],
  [{ updatedAt: START }, '活动版本无法核对'],
  [{ status: 'published' }, '活动编辑权限无法核对'],
  [{ draftEditing: { ...draftEditing, canSave: false } }, '活动编辑权限无法核对'],
  [{ tickets: null }, '活动票种无法核对'],
  [{ registrationFields: null }, '活动报名字段无法核对'],
])('a reply with %j is refused', (change, sentence) => {
  expect(() => read({ ...reply, ...change })).toThrow(sentence);
});

test.each<[Partial<DraftTicket>, boolean]>([
  [{}, true],
  [{ id: ID }, true],
  [{ id: ID.replace('0', '1') }, false],
  [{ price: '12.51' }, false],
])('the server holds a ticket with %j: %s', (change, expected) => {
  const typed = { ...draft, ...field({}), ...ticket({ price: '12.5', capacity: '30', ...change }) };
  expect(matches(read(reply), typed)).toBe(expected);
});

test('the preview names what is still missing', () => {
  const begun = { ...draft, posterUrl: 'http://a', ...ticket({ price: '12.5', capacity: '0' }) };
  const { images, details } = activityDraftPreview(begun);
  expect(images).toEqual([]);
  expect(details.slice(-3).map(({ value }) => value)).toEqual([
    '地址需检查',
    '听众 · ¥12.50 · 名额待填写',
    '无额外填写项',
  ]);
  expect(activityDraftPreview({ ...draft, ...field({ placeholder: '选一个' }) }).details.at(-1)).toEqual({
    label: '报名项1',
    value: '午餐（必填 · 单选）；填写提示：选一个；选项：荤、素',
  });
});
