import { expect, test } from 'vitest';

import { createSandbox } from '../../../sandbox/sandbox';
import { idOf } from '../../../sandbox/ids';
import { activityView } from '../../../sandbox/world/activities';
import { testReader } from '../../core/testing/replies';
import { readActivityDetail } from './activityDetail';
import { appendAndroidActivityRegistrations, readRegistrationPage } from './registrationPages';

const { world } = createSandbox();
const activity = activityView(world, world.activities.titled('夜爬看日出'));

const pageOf = (first: number, count: number, total: number) => ({
  total,
  items: Array.from({ length: count }, (_, i) => ({
    id: idOf(`registration ${first + i}`),
    activityId: activity.id,
    status: 'confirmed',
    amountMinor: 0,
  })),
});

// The certification strip has its own reader for what is inside the badges.
testReader(
  'an activity to read',
  (reply) => ({ ...readActivityDetail(reply, activity.id), badges: null }),
  activity,
);
testReader('a page of registrations', (reply) => readRegistrationPage(reply, 1), pageOf(0, 2, 2));

test.each([
  ['has fewer items than its total says', pageOf(20, 4, 25)],
  ['has another total', pageOf(20, 6, 26)],
  ['repeats a registration', pageOf(19, 5, 25)],
  ['echoes another page', { ...pageOf(20, 5, 25), page: 1 }],
  ['counts other pages', { ...pageOf(20, 5, 25), pageCount: 3 }],
])('a second page that %s proves nothing', (_, reply) => {
  const first = appendAndroidActivityRegistrations(null, readRegistrationPage(pageOf(0, 20, 25), 1));
  const join = (second: unknown) =>
    appendAndroidActivityRegistrations(first, readRegistrationPage(second, 2));
  expect(join(pageOf(20, 5, 25)).complete).toBe(true);
  expect(() => join(reply)).toThrow('活动或报名信息暂不完整，请重新加载');
});
