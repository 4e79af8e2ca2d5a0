import { expect, test } from 'vitest';

import type { Fault } from '../../../../sandbox/faults';
import { type Life, surviveCrashes } from '../../../core/testing/crashes';
import { testReader } from '../../../core/testing/replies';
import { connectSandbox } from '../../../core/testing/sandbox';
import { watchSessionExpiry } from '../../../core/testing/watchSessionExpiry';
import { createMemoryStore, setSecureStore, type StoredValues } from '../../../platform/secureStore.node';
import { readFreeCourseGrant } from './createFreeCourseClaim';
import { openFreeCourseClaim } from './openFreeCourseClaim';

const ACQUIRE = 'POST /courses/{id}/acquire';
const OTHER = '7d1e4a90-3b2c-4f58-8a61-9e0c5b7d2f34';
const UNCONFIRMED = '原领取结果尚未确认，记录已保留；请稍后查询，不会再次提交';

async function open(title = '薄荷一课') {
  const stored: StoredValues = new Map();
  setSecureStore(createMemoryStore(stored));
  const sandbox = connectSandbox();
  const { accounts, courses } = sandbox.world;
  const courseId = courses.titled(title).id.toUpperCase();
  const token = await sandbox.signIn();
  const openFor = (isCurrent: () => boolean) =>
    openFreeCourseClaim({ accountId: accounts.lin.id, token, courseId, isCurrent });
  return { ...sandbox, ...openFor(() => true), openFor, stored };
}

test.each(['薄荷一课', '从零开始看懂等高线'])(
  '%s is claimed once, however often it is asked for',
  async (title) => {
    const { claim, pending, sent } = await open(title);
    const first = claim();
    await expect(claim()).rejects.toThrow('原操作仍在处理中，请勿重复提交');
    const { entitlement, ...result } = await first;
    expect(result).toEqual({ state: 'granted', receiptConfirmed: true });
    expect(await pending()).toMatchObject({ phase: 'observed', recordId: entitlement.id });
    expect(await claim()).toMatchObject({ state: 'owned_current', receiptConfirmed: false });
    expect(sent(ACQUIRE)).toHaveLength(1);
  },
);

test('nothing is written or sent for a course that is held already, or has a price by now', async () => {
  const held = await open('慢读一首诗');
  expect(await held.claim()).toMatchObject({ state: 'owned_current' });
  const priced = await open('第一卷胶片');
  await expect(priced.claim()).rejects.toThrow('课程价格已变化，请刷新；不会自动创建付费订单。');
  for (const { pending, sent } of [held, priced]) expect([await pending(), sent('POST')]).toEqual([null, []]);
});

test.each<[Fault, string]>([
  [{ change: 'outcome', to: 'checkout_required' }, '尚未取得有效课程权益，请查询原结果；不会转入付费。'],
  [{ change: 'entitlement.accessAllowed', to: false }, '尚未取得有效课程权益，请查询原结果；不会转入付费。'],
  [{ change: 'entitlement.id', to: OTHER }, '领取回执与当前权益尚未一致，请查询原结果，不要重复领取'],
])('a reply with %o is no success, and the course list settles it', async (fault, sentence) => {
  const { claim, faults } = await open();
  faults.once(ACQUIRE, fault);
  await expect(claim()).rejects.toThrow(sentence);
  expect(await claim()).toMatchObject({ state: 'owned_current' });
});

test('a claim that meets an expired session leads to sign-in, and is never sent again', async () => {
  const { claim, faults, sent } = await open();
  const expired = watchSessionExpiry();
  faults.once(ACQUIRE, { refuse: 401 });
  await expect(claim()).rejects.toMatchObject({ status: 401 });
  expect(expired).toHaveBeenCalledOnce();
  await expect(claim()).rejects.toThrow(UNCONFIRMED);
  expect(sent(ACQUIRE)).toHaveLength(1);
});

test.each<[string, (scene: Awaited<ReturnType<typeof open>>) => boolean]>([
  ['was refused', ({ sent }) => sent(ACQUIRE).length === 0],
  // The session's token is stored too.
  ['never left', ({ stored }) => stored.size === 1],
])('a claim that %s while the learner looked at another app can be made again', async (_, isHere) => {
  const scene = await open();
  scene.faults.once(ACQUIRE, { refuse: 429 });
  await expect(scene.openFor(() => isHere(scene)).claim()).rejects.toThrow();
  scene.faults.clear();
  expect(await scene.claim()).toMatchObject({ state: 'granted' });
});

async function openIn({ sandbox, account, token }: Life) {
  const courseId = sandbox.world.courses.titled('薄荷一课').id;
  const fresh = await import('./openFreeCourseClaim');
  return fresh.openFreeCourseClaim({ accountId: account.id, token, courseId, isCurrent: () => true });
}

test('a claim survives a crash anywhere', () =>
  surviveCrashes({
    write: async (life) => (await openIn(life)).claim(),
    restart: async (life) => ((await (await openIn(life)).pending()) ? 'pending' : 'nothing'),
    effects: ({ sent }) => sent(ACQUIRE).length,
  }));

const entitlement = {
  id: OTHER,
  courseId: OTHER,
  source: 'trial',
  active: true,
  accessAllowed: true,
  accessReason: '',
  startsAt: '2026-05-01T08:00:00Z',
  expiresAt: '2026-06-01T08:00:00Z',
  progressPercent: 0,
};
testReader(
  'the grant of a free course',
  (reply) => readFreeCourseGrant(reply, OTHER),
  { outcome: 'granted', entitlement },
  { outcome: 'already_owned', entitlement: { ...entitlement, expiresAt: null } },
);
