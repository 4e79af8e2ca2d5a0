import { beforeEach, expect, test, vi } from 'vitest';

import type { Fault } from '../../../sandbox/faults';
import { setSessionExpiryHandler } from '../../core/api';
import { loadCurrentCommunityId, saveCurrentCommunityId } from '../../core/session/sessionStorage';
import { connectSandbox } from '../../core/testing/sandbox';
import type { AccessContext } from '../../navigation/access';
import { createMemoryStore, setSecureStore } from '../../platform/secureStore.node';
import { type CommunityAccessOperations, createCommunityAccess } from './communityAccess';

const route = 'GET /account/access-context';

let sandbox: ReturnType<typeof connectSandbox>;
let access: CommunityAccessOperations;
let shown: AccessContext | null;
let reasons: string[];
let place: string;

beforeEach(async () => {
  setSecureStore(createMemoryStore());
  sandbox = connectSandbox();
  shown = null;
  reasons = [];
  place = 'account';
  access = createCommunityAccess({
    currentCommunityId: () => shown?.currentCommunity?.communityId ?? null,
    place: () => place,
    onConfirmed: (context) => (shown = context),
  });
  access.setSession(sandbox.world.accounts.lin.id, await sandbox.signIn());
});

const onFailure = (reason: string) => void reasons.push(reason);
const select = (id: string) => access.selectCommunity(id, { onFailure });
const stored = () => loadCurrentCommunityId(sandbox.world.accounts.lin.id);

test('of two quick switches the second counts, whichever is answered first', async () => {
  const { hiking, reading } = sandbox.world.communities;
  const answer = sandbox.faults.hold(route);
  const first = select(hiking.id);
  await vi.waitFor(() => expect(sandbox.log).toHaveLength(1));
  expect(await select(reading.id)).toBe(true);
  answer();
  expect([await first, reasons]).toEqual([false, ['request-superseded']]);
  expect([shown?.currentCommunity?.communityId, await stored()]).toEqual([reading.id, reading.id]);
});

test('whoever has gone elsewhere before the answer keeps their community', async () => {
  const { hiking, reading } = sandbox.world.communities;
  await access.refreshAccessContext(reading.id);
  const answer = sandbox.faults.hold(route);
  const selected = select(hiking.id);
  await vi.waitFor(() => expect(sandbox.log).toHaveLength(2));
  place = 'publish';
  answer();
  expect([await selected, reasons]).toEqual([false, ['request-superseded']]);
  await vi.waitFor(() => expect(shown?.currentCommunity?.communityId).toBe(reading.id));
});

test.each<[string, Fault]>([
  ['community-mismatch', { change: 'currentCommunity.communityId', to: 'another' }],
  ['account-mismatch', { change: 'userId', to: 'another' }],
  ['request-forbidden', { refuse: 403 }],
  ['request-failed', { refuse: 422 }],
  ['request-failed', { change: 'communities', to: '' }],
  ['request-failed', { change: 'contextVersion', to: 5 }],
  ['request-failed', { change: 'communities.0.name', to: {} }],
  ['request-failed', { change: 'currentCommunity.name', to: {} }],
])('a switch that ends in %s changes nothing', async (reason, fault) => {
  sandbox.faults.once(route, fault);
  expect([await select(sandbox.world.communities.hiking.id), reasons]).toEqual([false, [reason]]);
  expect([shown, await stored()]).toEqual([null, null]);
});

test('a refused token ends the session once, and the failure still reaches who asked', async () => {
  const expired = vi.fn();
  setSessionExpiryHandler(expired);
  sandbox.world.sessions.closeAllOf(sandbox.world.accounts.lin);
  await expect(access.refreshAccessContext()).rejects.toMatchObject({ status: 401 });
  expect([await select('x'), reasons]).toEqual([false, ['request-unauthorized']]);
  expect(expired).toHaveBeenCalledTimes(1);
  setSessionExpiryHandler(null);
});

test('a refresh takes what the server has, and forgets a community that is gone', async () => {
  await saveCurrentCommunityId(sandbox.world.accounts.lin.id, 'old');
  sandbox.faults.once(route, { change: 'currentCommunity', to: null });
  await access.refreshAccessContext('old');
  expect([shown?.currentCommunity, await stored()]).toEqual([null, null]);
});

test('once invalidated, nothing is asked until the session changes', async () => {
  await access.invalidateCommunityAccess();
  expect([await select('x'), reasons, sandbox.log]).toEqual([false, ['scope-unavailable'], []]);
  const { zhou } = sandbox.world.accounts;
  access.setSession(zhou.id, await sandbox.signIn(zhou));
  expect((await access.refreshAccessContext())?.userId).toBe(zhou.id);
});

test('who asked can still refuse the context before it shows', async () => {
  const { hiking } = sandbox.world.communities;
  const onSelected = async () => {
    throw new Error('no');
  };
  expect(await access.selectCommunity(hiking.id, { onSelected, onFailure })).toBe(false);
  expect([reasons, shown]).toEqual([['confirmation-failed'], null]);
});
