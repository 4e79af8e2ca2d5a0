import { expect, test } from 'vitest';

import { uuid } from '../../../core/ids';
import { testReader } from '../../../core/testing/replies';
import { activityManagementPage, readManagedActivitiesPage } from './managedActivities';
import { appendActivityRegistrationPage, readActivityRegistrationPage } from './managedRegistrations';

const owner = uuid();
const time = '2026-05-01T06:00:00.000Z';
const activity = (title = 'Book 交换') => ({
  id: uuid(),
  communityId: owner,
  title,
  status: 'published',
  mode: 'offline',
  startsAt: time,
  endsAt: time,
  registrationCount: 3,
  waitlistCount: 0,
});
const registration = () => ({
  id: uuid(),
  activityId: owner,
  ticketTypeId: uuid(),
  attendeeName: '阿桂',
  attendeePhoneMasked: '138****0001',
  status: 'checked_in',
  amountMinor: 0,
  paymentExpiresAt: time,
  checkinCode: 'ABCD1234',
  checkedInAt: time,
  createdAt: time,
});
const many = <T>(count: number, make: () => T) => Array.from({ length: count }, () => make());
const pageOf = (items: unknown[], page = 1, total = items.length) => ({
  items,
  page,
  total,
  pageSize: 10,
  pageCount: Math.max(1, Math.ceil(total / 10)),
});

testReader(
  'managed activities',
  (reply) => readManagedActivitiesPage(reply, owner, 1),
  pageOf([activity()]),
  pageOf([{ ...activity(), mode: undefined, registrationCount: undefined, waitlistCount: undefined }]),
);
testReader(
  'managed registrations',
  (reply) => readActivityRegistrationPage(reply, owner, 1),
  pageOf([registration()]),
  pageOf([{ ...registration(), paymentExpiresAt: null, checkinCode: null, checkedInAt: null }]),
);

test.each([
  ['a short last page', pageOf(many(2, activity), 3, 23), 3, '无法完整显示'],
  ['the last page for one behind the end', pageOf(many(3, activity), 3, 23), 4, '无法完整显示'],
  ['no pages at all', { ...pageOf([]), pageCount: 0 }, 1, '无法完整显示'],
  ['another community', pageOf([{ ...activity(), communityId: uuid() }]), 1, '与当前社群不匹配'],
  ['an activity twice', pageOf(Array(2).fill(activity())), 1, '含重复记录'],
])('a page of activities is refused for %s', (_, reply, page, sentence) => {
  expect(() => readManagedActivitiesPage(reply, owner, page)).toThrow(sentence);
});

test('the local page searches in any letter case and stays within the matches', () => {
  const { items } = readManagedActivitiesPage(
    { ...pageOf([...many(25, activity), activity('夜读')]), pageSize: 30, pageCount: 1 },
    owner,
    1,
    30,
  );
  expect(activityManagementPage(items, 'all', ' bOOK ', 9)).toMatchObject({ page: 3, total: 25 });
  expect(activityManagementPage(items, 'published', ' ', 3).items).toHaveLength(6);
  expect(activityManagementPage(items, 'draft', '', 0)).toEqual({
    items: [],
    total: 0,
    page: 1,
    pageCount: 1,
  });
});

test.each([
  [{ attendeePhoneMasked: '13800000001' }, '报名名单暂时无法完整显示'],
  [{ activityId: uuid() }, '报名记录与当前活动不匹配'],
  [{ id: 7 }, '内容标识无效'],
])('a registration with %o is refused', (change, sentence) => {
  const reply = pageOf([{ ...registration(), ...change }]);
  expect(() => readActivityRegistrationPage(reply, owner, 1)).toThrow(sentence);
});

test('a page of registrations must continue the list', () => {
  const read = (items: unknown[], page: number, total: number) =>
    readActivityRegistrationPage(pageOf(items, page, total), owner, page);
  const first = read(many(10, registration), 1, 21);
  for (const next of [
    read([registration()], 3, 21),
    read(many(10, registration), 2, 22),
    read([first.items[9], ...many(9, registration)], 2, 21),
  ]) {
    expect(() => appendActivityRegistrationPage(first, next)).toThrow('报名名单已有变化');
  }
});
