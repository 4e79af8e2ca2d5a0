import { expect, test } from 'vitest';

import { testReader } from '../../core/testing/replies';
import { readActivityPageRecord } from './activityPageRecord';
import { readOwnRegistrations } from './ownRegistration';

const id = '0b8f2c1e-7a53-4d0e-9c65-2f1d3a4b5c6d';
const other = '7d1e4a90-3b2c-4f58-8a61-9e0c5b7d2f34';

const question = { key: 'a', label: '路线', type: 'radio', required: true, options: ['长'] };
const bare = { id, communityId: other, tickets: [{ id: other }], registrationFields: [] };
const activity = {
  ...bare,
  title: '徒步',
  isListed: true,
  waitlistEnabled: true,
  tickets: [{ id: other, name: '名额', priceMinor: 0, remaining: 3 }],
  registrationFields: [question],
};
testReader('an activity', (reply) => readActivityPageRecord(reply, id), activity, bare);

const registration = { id, activityId: other, ticketTypeId: other, amountMinor: 0, status: 'confirmed' };
const times = { paymentExpiresAt: '2026-05-01T08:00:00Z', checkedInAt: '2026-05-02T08:00:00Z' };
testReader(
  'a member’s registrations',
  readOwnRegistrations,
  [{ ...registration, ...times, checkinCode: 'A1' }],
  [registration],
);

const BAD_QUESTIONS = '报名题目或选项尚未确认，请刷新活动';
test.each([
  [{ id: other }, '活动资料不匹配，请重新查询'],
  [{ registrationFields: null }, '活动资料不匹配，请重新查询'],
  [{ tickets: [{ id: 'first' }] }, '原记录标识不可验证，请重新进入核对'],
  [{ registrationFields: [question, question] }, BAD_QUESTIONS],
  [{ registrationFields: [{ ...question, options: [] }] }, BAD_QUESTIONS],
  [{ registrationFields: [{ ...question, options: [' '] }] }, BAD_QUESTIONS],
])('an activity with %j is refused', (change, sentence) => {
  expect(() => readActivityPageRecord({ ...activity, ...change }, id)).toThrow(sentence);
});

test('ids in upper case are read in lower case', () => {
  const shouted = { ...bare, id: id.toUpperCase(), tickets: [{ id: other.toUpperCase() }] };
  expect(readActivityPageRecord(shouted, id)).toMatchObject(bare);
  expect(readOwnRegistrations([{ ...registration, activityId: other.toUpperCase() }])).toMatchObject([
    registration,
  ]);
});
