import { beforeEach, expect, test } from 'vitest';

import type { World } from '../../../../sandbox/world';
import { register } from '../../../../sandbox/world/registrations';
import { uuid } from '../../../core/ids';
import { securePostDraftStorage as storage } from '../../../core/session/sessionStorage';
import { type Life, surviveCrashes } from '../../../core/testing/crashes';
import { testReader } from '../../../core/testing/replies';
import { connectSandbox } from '../../../core/testing/sandbox';
import { watchSessionExpiry } from '../../../core/testing/watchSessionExpiry';
import { createMemoryStore, setSecureStore, type StoredValues } from '../../../platform/secureStore.node';
import { openOrganizerClient } from './openOrganizerClient';
import { organizerBody } from './organizerBody';
import { readActivityChanges, readAffectedRegistrations, readOrganizerActivity } from './organizerSnapshot';

const POSTPONE = 'POST /activities/{id}/postpone';
const form = {
  startsAt: '2031-05-01T14:00:00+08:00',
  endsAt: '2031-05-01T08:00:00.000Z',
  registrationEndsAt: '2031-05-01T06:00:00.000Z',
  location: ' 三楼 ',
  reason: ' 下雨 ',
};

const fairOf = ({ activities }: World) => activities.titled('冬日旧书市集');
function scopeOf(world: World, token: string) {
  const { id, communityId } = fairOf(world);
  return { accountId: world.accounts.lin.id, token, communityId, activityId: id };
}

async function open(enabled = true, isCurrent = () => true) {
  const sandbox = connectSandbox();
  const client = openOrganizerClient(
    { ...scopeOf(sandbox.world, await sandbox.signIn()), enabled },
    isCurrent,
  );
  return { ...sandbox, client, fair: fairOf(sandbox.world) };
}

beforeEach(() => setSecureStore(createMemoryStore()));

test.each([
  [{ reason: ' ' }, '请填写1至1000字'],
  [{ reason: '雨'.repeat(1001) }, '请填写1至1000字'],
  [{ endsAt: form.startsAt }, '请核对开始'],
  [{ registrationEndsAt: form.endsAt }, '请核对开始'],
  [{ registrationEndsAt: '2031-02-30T06:00:00.000Z' }, '请核对开始'],
  [{ location: '楼'.repeat(501) }, '请核对开始'],
])('form %# is refused', (change, sentence) => {
  expect(() => organizerBody('postpone', { ...form, ...change })).toThrow(sentence);
});

test('a postponement is sent in its normal form, proved and forgotten', async () => {
  const { client, sent } = await open();
  expect((await client.execute(await client.prepare('postpone', form))).state).toBe('confirmed');
  const { endsAt, registrationEndsAt } = form;
  expect(sent('POST').map(({ body }) => body)).toEqual([
    { startsAt: '2031-05-01T06:00:00.000Z', endsAt, registrationEndsAt, location: '三楼', message: '下雨' },
  ]);
  expect(await storage.read(client.key)).toBeNull();
});

test('a cancellation counts whom it concerns, and paid seats are refunded', async () => {
  const { client, world, fair } = await open();
  const count = (wanted: string) =>
    world.registrations.ofActivity(fair.id).filter(({ status }) => status === wanted).length;
  const paid = count('confirmed') + count('checked_in');
  const plan = await client.prepare('cancel', form);
  expect(plan).toMatchObject({
    body: { reason: '下雨' },
    notifiedCount: paid + 4,
    cancellationCount: paid + 2,
    paidRefundCount: paid,
    alreadyRefundingCount: 1,
    attendedCount: 1,
  });
  expect((await client.execute(plan)).state).toBe('confirmed');
  world.later.decide('ticket refund');
  expect(count('refunded')).toBe(paid + 1);
  await expect(client.prepare('postpone', form)).rejects.toThrow('已完成或已取消活动不能再次延期或取消');
});

test.each([
  [true, '活动、费用或报名已变化'],
  [false, '主办方操作提交暂未开放'],
])('nothing is stored or sent for a plan that is out of date (enabled: %s)', async (enabled, sentence) => {
  const { client, world, fair, sent } = await open(enabled);
  const plan = await client.prepare('cancel', form);
  register(world, world.accounts.zhou, fair);
  await expect(client.execute(plan)).rejects.toThrow(sentence);
  expect([sent('POST'), await storage.read(client.key)]).toEqual([[], null]);
});

test('a postponement that never left, since its page did, leaves no record', async () => {
  const stored: StoredValues = new Map();
  setSecureStore(createMemoryStore(stored));
  const { client, sent } = await open(
    true,
    () => ![...stored.keys()].some((key) => key.includes('organizer')),
  );
  const plan = await client.prepare('postpone', form);
  await expect(client.execute(plan)).rejects.toThrow('账号或活动已变化，请重新进入');
  expect([await storage.read(client.key), sent('POST')]).toEqual([null, []]);
});

test.each([
  { change: 'updatedAt', to: '2001-01-01T00:00:00.000Z' },
  { change: 'updatedAt', to: '2099-01-01T00:00:00.000Z' },
  { change: 'location', to: '别处' },
  { refuse: 401 },
])('a reply with %o leaves the attempt pending, and blocks the next', async (fault) => {
  const expired = watchSessionExpiry();
  const { client, faults } = await open();
  const plan = await client.prepare('postpone', form);
  faults.once(POSTPONE, fault);
  expect([(await client.execute(plan)).state, (await client.load()).state]).toEqual(['pending', 'pending']);
  await expect(client.execute(plan)).rejects.toThrow('原操作结果尚未确认，只能核对原活动');
  expect(expired).toHaveBeenCalledTimes('refuse' in fault ? 1 : 0);
});

test.each([
  ['GET /activities/{id}/changes', { answer: '[]' }],
  ['GET /activities/{id}/registrations', { change: '0.status', to: 'pending_payment' }],
])('a cancellation is not proved while %s disagrees, but by a later read', async (route, fault) => {
  const { client, faults, sent } = await open();
  const plan = await client.prepare('cancel', form);
  const answer = faults.hold('POST /activities/{id}/cancel');
  const outcome = client.execute(plan);
  await expect.poll(() => sent('POST')).toHaveLength(1);
  await expect(client.load()).rejects.toThrow('活动操作正在核对，请勿重复提交');
  faults.once(route, fault);
  answer();
  expect([(await outcome).state, (await client.load()).state]).toEqual(['pending', 'confirmed']);
});

test.each([
  ['{"version"', '{"more":1,"version"'],
  ['06:00:00.000Z', '06:00:00Z'],
  ['"postpone"', '"cancel"'],
  ['{', `{${' '.repeat(12_000)}`],
])('damaged record %# blocks and stays', async (sound, damaged) => {
  const { client, faults } = await open();
  faults.once(POSTPONE, { lost: 'before' });
  await client.execute(await client.prepare('postpone', form));
  const text = (await storage.read(client.key))!.replace(sound, damaged);
  await storage.write(client.key, text);
  await expect(client.load()).rejects.toThrow('原活动操作记录无法核对，请保留记录并联系管理员');
  expect(await storage.read(client.key)).toBe(text);
});

async function clientOf({ sandbox, token }: Life) {
  return (await import('./openOrganizerClient')).openOrganizerClient(
    scopeOf(sandbox.world, token),
    () => true,
  );
}

test('a postponement survives a crash anywhere', () =>
  surviveCrashes({
    async write(life) {
      const client = await clientOf(life);
      // Whoever opens the panel and finds it done doesn't postpone a second time.
      const { state, snapshot } = await client.load();
      if (state !== 'pending' && snapshot.activity.status === 'postponed') return;
      await client.execute(await client.prepare('postpone', form));
    },
    async restart(life) {
      const { state, snapshot } = await (await clientOf(life)).load();
      if (state === 'pending') return state;
      return snapshot.activity.status === 'postponed' ? 'done' : 'nothing';
    },
    effects: ({ world }) => world.activityChanges.length,
  }));

const id = uuid();
const time = form.endsAt;
const sample = { ...form, id, communityId: id, title: '夜读', status: 'published', updatedAt: time };
const activity = { ...sample, tickets: [{ id, priceMinor: 0 }] };
testReader('organiser’s activity', (reply) => readOrganizerActivity(reply, id, id), activity);
testReader(
  'affected registrations',
  (reply) => readAffectedRegistrations(reply, readOrganizerActivity(activity, id, id)),
  [{ id, activityId: id, ticketTypeId: id, status: 'confirmed', amountMinor: 0 }],
);
testReader('activity changes', (reply) => readActivityChanges(reply, id), [
  { id, activityId: id, type: 'postponed', message: '下雨', createdAt: time },
]);
