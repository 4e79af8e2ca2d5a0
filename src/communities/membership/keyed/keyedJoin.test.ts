/*
 * Runs keyed joinings against a sandbox with requests lost, refused or answered wrongly, and
 * checks that a request goes out once at most and that its record outlives the trouble. `open`
 * builds a membership for one life of the app, and `begin` signs in and opens one for the kitchen.
 * The tests set a fault just before the call that should meet it, then look at the error, the
 * stored record or the requests sent. The last test feeds the lookup reader alone.
 */
import { expect, test } from 'vitest';

import { type Life, surviveCrashes } from '../../../core/testing/crashes';
import { testReader } from '../../../core/testing/replies';
import { connectSandbox } from '../../../core/testing/sandbox';
import { type KeyedJoinRecord, readKeyedLookup } from './keyedJoinRecord';

const SEND = 'POST /communities/{id}/join-operations/{key}';
const ASK = 'GET /communities/{id}/join-operations/{key}';

async function open(
  { sandbox, account, token }: Life,
  place: 'kitchen' | 'birds' = 'kitchen',
  isOpen = true,
) {
  // The client reads the flag when it's created, so the path has to be opened or shut before the
  // membership is.
  (await import('../../../platform/shutPaths')).setOpenPaths(
    isOpen ? ['androidKeyedCommunityJoinEnabled'] : [],
  );
  const { id: communityId, joinMode, joinAgreement } = sandbox.world.communities[place];
  const scope = { accountId: account.id, token, communityId, isCurrent: () => true };
  const keyed = (await import('./openKeyedMembership')).openKeyedMembership(scope);
  const request = { joinMode, joinAgreement, agreed: true, note: ' 我认得白头鹎 ', isUnchanged: () => true };
  // `changes` replaces single conditions of a request that would otherwise succeed.
  return { ...keyed, scope, request, join: (changes = {}) => keyed.join({ ...request, ...changes }) };
}

async function begin(isOpen = true) {
  const sandbox = connectSandbox();
  const life = { sandbox, account: sandbox.world.accounts.lin, token: await sandbox.signIn() };
  return { ...sandbox, keyed: await open(life, 'kitchen', isOpen) };
}

test('shut, nothing is sent', async () => {
  const { keyed, sent } = await begin(false);
  await expect(keyed.join()).rejects.toThrow('新入群恢复协议尚未开放，当前不会发起请求');
  expect(sent('POST')).toEqual([]);
});

test('a newcomer joins a community as their first one', async () => {
  const sandbox = connectSandbox();
  const { accounts, communities } = sandbox.world;
  // Empties each community that the account is in, so that it belongs to none; the server may then
  // leave the list out of the access context.
  for (const community of communities.of(accounts.zhou.id)) community.members = [];
  const life = { sandbox, account: accounts.zhou, token: await sandbox.signIn(accounts.zhou) };
  await (await open(life)).join();
  expect(communities.of(accounts.zhou.id)).toEqual([communities.kitchen]);
});

test('an unkeyed request of unknown outcome blocks the keyed one', async () => {
  const { keyed, faults, sent } = await begin();
  const plain = (await import('../openCommunityMembership')).openCommunityMembership(keyed.scope);
  // The app gets no answer, so the unkeyed record stays "unknown", the phase that `legacyBarrier`
  // refuses.
  faults.once('POST /communities/{id}/join', { lost: 'before' });
  await expect(plain.join(true, '', keyed.request.joinAgreement)).rejects.toThrow('原入群请求记录已保留');
  await expect(keyed.join()).rejects.toThrow('旧未知入群请求不能升级为新协议，原记录已保留');
  expect(sent(SEND)).toEqual([]);
});

test('a request that never arrived is not sent again, and blocks the unkeyed way', async () => {
  const { keyed, faults } = await begin();
  // Even after a refusal with 404 the record stays marked as attempted. The second `join`
  // therefore fails, although the lookup finds nothing under the key.
  faults.once(SEND, { refuse: 404 });
  await expect(keyed.join()).rejects.toThrow('新入群接口暂不可用，原记录已保留；不会退回旧接口提交');
  expect((await keyed.lookup()).status).toBe('not_found');
  await expect(keyed.join()).rejects.toThrow('原请求已经尝试发送，请查询原结果；不会自动重放');
  const plain = (await import('../openCommunityMembership')).openCommunityMembership(keyed.scope);
  expect(await plain.hasKeyed()).toBe(true);
});

test.each([
  [{ joinAgreement: '旧的协议' }, '加入条件或协议已更新，请刷新后重新确认'],
  [{ isUnchanged: () => false }, '输入或账号已变化，请重新确认后提交'],
])('nothing is recorded on changed conditions: %o', async (changes, sentence) => {
  const { keyed } = await begin();
  await expect(keyed.join(changes)).rejects.toThrow(sentence);
  // The conditions are checked before anything is prepared, so no record is left to block a
  // corrected attempt.
  expect((await keyed.records()).keyed).toBeNull();
});

// The replies name another outcome than the stored receipt, claim that current access is verified,
// carry another key, or call a finished request pending.
test.each([
  { change: 'result.outcome', to: 'already_member' },
  { change: 'currentAccessVerified', to: true },
  { change: 'requestKey', to: '00000000-0000-4000-8000-000000000000' },
  { answer: '{"status":"pending","mayStartNewIntent":false}' },
])('a lookup that contradicts the receipt writes nothing: %o', async (fault) => {
  const { keyed, faults } = await begin();
  await keyed.join();
  const { keyed: record } = await keyed.records();
  faults.once(ASK, fault);
  await expect(keyed.lookup()).rejects.toThrow('原入群请求无法核对，记录已保留；不会重复提交');
  // The receipt from the joining must survive the bad reply unchanged.
  expect((await keyed.records()).keyed).toEqual(record);
});

test('a receipt stands even when the present membership cannot be read', async () => {
  const { keyed, faults } = await begin();
  await keyed.join();
  // Set only after the joining, which reads the access context itself and would use up the fault.
  faults.once('GET /account/access-context', { refuse: 403 });
  expect(await keyed.lookup()).toMatchObject({ status: 'completed', currentAccess: { verified: false } });
});

test.each(['kitchen', 'birds'] as const)(
  'killed anywhere, a keyed request to %s is sent once at most',
  (place) =>
    surviveCrashes({
      write: async (life) => (await open(life, place)).join(),
      async restart(life) {
        const { records, lookup } = await open(life, place);
        // The mark is written before the request, so without it nothing can have been sent.
        if (!(await records()).keyed?.dispatchAttempted) return 'nothing';
        const { status } = await lookup();
        // What the server holds decides the expected answer. "not_found" comes up when the app was
        // killed after the mark was stored but before the request arrived; that counts as pending,
        // because the client won't send it again.
        expect(status).toBe(life.sandbox.world.joinOperations.length ? 'completed' : 'not_found');
        return status === 'completed' ? 'done' : 'pending';
      },
      effects: ({ sent }) => sent(SEND).length,
    }),
);

const id = '5b1c7c0e-6f0a-4c56-9d5e-0a4f6f1f2a11';
/**
 * Attempted but without a receipt, so a completed reply has no stored result to contradict. One id
 * serves as account, community and key.
 */
const sentRecord: KeyedJoinRecord = {
  version: 3,
  protocol: 'join-operations-v1',
  accountId: id,
  apiUrl: 'https://example.com',
  communityId: id,
  requestKey: id,
  command: { action: 'join', agreementAccepted: true },
  dispatchAttempted: true,
  receipt: null,
  completedAt: null,
};
testReader('a keyed lookup', (reply) => readKeyedLookup(reply, sentRecord), {
  status: 'completed',
  requestKey: id,
  communityId: id,
  action: 'join',
  completedAt: '2026-03-01T08:00:00.000Z',
  result: { outcome: 'joined', community: { id } },
  currentAccessVerified: false,
});
