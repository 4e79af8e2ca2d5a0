import { parse } from 'csv-parse/sync';
import { expect, test } from 'vitest';

import { createSandbox } from '../../../sandbox/sandbox';
import { managedActivityView } from '../../../sandbox/world/activityManagement';
import { checkedPage } from '../../core/paging/checkedPage';
import { testReader } from '../../core/testing/replies';
import { readImageUrl, readUploadGrant } from '../uploads/uploadCommunityImage';
import { activityChangePage, activityRegistrationPage, createPageMemory } from './activityPages';
import type { ActivityRegistration } from './activityRegistration';
import { parseTicketCredential } from './checkin/ticketCheckin';
import { activityRegistrationCsv } from './export/activityRegistrationCsv';
import { requireManagedActivity } from './managedActivity';
import {
  assertActivityOperation,
  assertRegistrationTransition,
  checkinCode,
  requireFreeCancellation,
} from './operationRules';
import { readRecap, recapPayload } from './recap/recapPayload';
import { readActivities, readActivitiesPage, readRegistrations } from './workbench/listedActivities';

const ID = '0a1b2c3d-0000-4000-8000-00000000abcd';
const AT = '2026-05-01T02:00:00.000Z';
const registration: ActivityRegistration = {
  id: 'r',
  activityId: 'a',
  attendeeName: '周',
  attendeePhoneMasked: '138****0003',
  ticketTypeId: 't',
  amountMinor: 0,
  status: 'confirmed',
  checkinCode: 'A1B2C3D4',
  checkedInAt: AT,
  paymentExpiresAt: AT,
  createdAt: AT,
};
const blank = { ...registration, checkinCode: null, checkedInAt: null, paymentExpiresAt: null };
const pageOf = <Item>(items: Item[], more = {}) => ({
  items,
  page: 1,
  pageSize: 10,
  total: items.length,
  ...more,
});
const { world } = createSandbox();
const view = managedActivityView(world, world.activities.titled('线下急救演练'));
const readActivity = (reply: unknown) => requireManagedActivity(reply, view, view.id);
const picture = { type: 'image', url: 'https://a.example/1.png', posterUrl: '', caption: '' } as const;
const recap = { title: '回顾', body: '正文', media: [picture] };

testReader('a managed activity', readActivity, view, {
  ...view,
  organizerUserId: null,
  settlementReadiness: null,
  posterUrl: null,
  draftEditing: null,
  registrationFields: [{ ...view.registrationFields[0], placeholder: null }],
});
testReader(
  'registrations',
  (reply) => activityRegistrationPage(reply, 'a', 1, 10),
  pageOf([registration]),
  pageOf([blank]),
);
testReader(
  'changes',
  (reply) => activityChangePage(reply, 'a', 1, 10),
  pageOf([{ id: 'c', activityId: 'a', type: 'postponed', message: '下雨', createdAt: AT }]),
);
testReader(
  'a recap',
  (reply) => readRecap(reply, 'a'),
  { ...recap, activityId: 'a', status: 'draft', updatedAt: AT },
  null,
);
testReader('listed activities', readActivities, [
  { id: 'a', title: '题', status: 'draft', registrationCount: 1 },
]);
testReader(
  'a page of activities',
  (reply) => checkedPage<{ id: string }>(readActivitiesPage(reply), 1, 10, ({ id }) => id, 'exact').items,
  pageOf([{ id: 'a', title: '题' }]),
);
testReader('an upload grant', readUploadGrant, {
  attachment: { id: 'f' },
  upload: { method: 'PUT', uploadUrl: picture.url, headers: {}, expiresAt: '2999-01-01T00:00:00Z' },
});
testReader('an uploaded image', (reply) => readImageUrl(reply, 'f'), {
  id: 'f',
  kind: 'image',
  visibility: 'preview',
  status: 'ready',
  publicUrl: picture.url,
});
testReader('listed registrations', readRegistrations, [registration]);

test.each([{ id: 'other' }, { communityId: 'other' }])('an activity with %j is refused', (change) => {
  expect(() => readActivity({ ...view, ...change })).toThrow('活动与当前社群不匹配');
});

test('a postponement compares instants, and the place to the letter', () => {
  const expected = { startsAt: AT, endsAt: AT, registrationEndsAt: AT, location: '二楼' };
  const check = (change: object) => () =>
    assertActivityOperation(
      readActivity({ ...view, ...expected, status: 'postponed', ...change }),
      'postpone',
      expected,
    );
  expect(check({ startsAt: '2026-05-01T10:00:00+08:00' })).not.toThrow();
  for (const change of [{ location: '二楼 ' }, { endsAt: 'soon' }, { status: 'published' }]) {
    expect(check(change)).toThrow('活动变更内容尚未确认');
  }
});

test.each([{ amountMinor: 1 }, { status: 'refunding' }] as const)(
  '%j keeps an activity from being cancelled',
  (change) => {
    expect(() => requireFreeCancellation({ tickets: [] }, [{ ...blank, ...change }])).toThrow(
      '涉及付费或退款',
    );
  },
);

test.each([
  ['cancel', 'checked_in', 'cancelled', 'checked_in'],
  ['cancel', 'refunded', 'refunded', 'cancelled'],
  ['complete', 'checked_in', 'attended', 'checked_in'],
  ['complete', 'confirmed', 'confirmed', 'attended'],
] as const)('%s makes %s into %s, and not %s', (operation, before, right, wrong) => {
  const check = (status: ActivityRegistration['status']) => () =>
    assertRegistrationTransition(operation, [{ ...blank, status: before }], [{ ...blank, status }]);
  expect(check(right)).not.toThrow();
  expect(check(wrong)).toThrow('报名关联状态尚未确认');
});

test.each([
  [' a1b2-c_4 ', 'a1b2-c_4'],
  [`ztv-ticket:V1:${ID}:a1b2C3D4`, 'a1b2C3D4'],
])('the typed code %j is sent as %j', (typed, sent) => expect(checkinCode(typed, ID)).toBe(sent));

test.each([
  ['1234567', '请输入有效签到码'],
  [`ZTV-TICKET:v1:${ID}:A1B2C3D4`, '请输入有效签到码'],
  [`ztv-ticket:v1:${ID.toUpperCase()}:A1B2C3D4`, '签到凭证与所选报名记录不匹配'],
])('the typed code %j is refused', (typed, sentence) =>
  expect(() => checkinCode(typed, ID)).toThrow(sentence),
);

test('a scanned ticket may be in any case, but no longer than 100 characters', () => {
  const ticket = `ZTV-TICKET:v1:${ID.toUpperCase()}:a1b2c3d4`;
  expect(parseTicketCredential(ticket.padStart(100))).toEqual({ registrationId: ID, code: 'A1B2C3D4' });
  expect(() => parseTicketCredential(ticket.padStart(101))).toThrow('请扫描Zentrova活动票券二维码');
});

test('a spreadsheet reads the export back, and runs none of it', () => {
  const row = {
    registrationId: 'r',
    attendeeName: '  @"周"\n一',
    attendeePhone: '+86138',
    amountMinor: 1990,
  };
  const text = activityRegistrationCsv([{ ...row, formAnswers: { b: '1', a: [] }, checkedInAt: null }]);
  expect(text).toMatch(/^\uFEFF"报名编号",.+"报名时间"\r\n.+"$/s);
  expect(parse(text, { bom: true })[1]).toEqual([
    'r',
    `'  @"周"\n一`,
    "'+86138",
    '',
    '',
    '1990',
    '{"b":"1","a":[]}',
    '',
    '',
  ]);
  expect(() => activityRegistrationCsv([{ ...row, attendeePhone: 138 }])).toThrow('报名导出数据格式不正确');
  expect(() => activityRegistrationCsv(Array(50_001).fill(null))).toThrow('导出数据过多或格式不正确');
  expect(() => activityRegistrationCsv([{ ...row, ticketName: '票'.repeat(10_485_760) }])).toThrow(
    '导出文件过大',
  );
});

test.each([
  pageOf([blank], { page: 2 }),
  pageOf([blank], { total: 2 }),
  pageOf([blank, blank]),
  pageOf([{ ...blank, activityId: 'other' }]),
])('the first page of registrations is refused, case %#', (reply) => {
  expect(() => activityRegistrationPage(reply, 'a', 1, 10)).toThrow('活动列表数据未能确认，请刷新后重试');
});

test.each([{ total: 3 }, { items: [{ id: 'one' }] }, { page: 3 }])(
  'a later page with %j is not merged',
  (change) => {
    const remember = createPageMemory();
    const second = { items: [{ id: 'two' }], page: 2, pageSize: 1, total: 2 };
    remember({ ...second, items: [{ id: 'one' }], page: 1 });
    expect(() => remember({ ...second, ...change })).toThrow('活动列表已变化，请刷新后重试');
    remember(second);
  },
);

test.each([
  [{ title: ' 题 ' }, '请检查回顾标题'],
  [{ body: '  ' }, '请检查回顾标题'],
  [{ media: Array(31).fill(picture) }, '请检查回顾标题'],
  [{ media: [{ ...picture, url: 'https://a.example/a b' }] }, '回顾媒体需为可信HTTPS地址'],
  [{ media: [{ ...picture, posterUrl: 'http://a.example' }] }, '回顾媒体需为可信HTTPS地址'],
])('a recap is refused, case %#', (change, sentence) => {
  expect(() => recapPayload({ ...recap, ...change }, 'draft')).toThrow(sentence);
});
