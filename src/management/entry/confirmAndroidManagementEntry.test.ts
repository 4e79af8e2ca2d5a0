import { afterEach, expect, test, vi } from 'vitest';

import type { AccessContext } from '../../navigation/access';
import type { SelectCommunity, SelectionFailure } from '../../navigation/communitySelection';
import { confirmAndroidManagementEntry } from './confirmAndroidManagementEntry';

const context: AccessContext = {
  userId: 'u1',
  contextVersion: 'v1',
  managementAvailable: true,
  communities: [],
  currentCommunity: {
    communityId: 'c1',
    name: '读书会',
    status: 'active',
    membershipRole: 'admin',
    managementAvailable: true,
  },
};
let current = true;
const selects =
  (access = context): SelectCommunity =>
  async (_id, callbacks) => {
    await callbacks?.onSelected?.({ context: access, isCurrent: () => current });
    return true;
  };
const fails =
  (reason: SelectionFailure): SelectCommunity =>
  async (_id, callbacks) => {
    callbacks?.onFailure?.(reason);
    return false;
  };

afterEach(() => {
  current = true;
  vi.restoreAllMocks();
});

function enter(selectCommunity: SelectCommunity, session = true) {
  const log = vi.spyOn(console, 'info').mockImplementation(() => {});
  const request = { accountId: 'u1', communityId: 'c1', isCurrentSession: () => session, selectCommunity };
  return { log, result: confirmAndroidManagementEntry(request) };
}

test('a confirmed entry holds while the selection does', async () => {
  const { result, log } = enter(selects());
  const entry = await result;
  if (entry.status !== 'confirmed') throw new Error(entry.status);
  expect([entry.communityId, entry.isCurrent(), log.mock.calls]).toEqual(['c1', true, []]);
  current = false;
  expect(entry.isCurrent()).toBe(false);
});

test.each<[string, string, SelectCommunity, boolean?]>([
  ['denied', 'permission-denied', selects({ ...context, managementAvailable: false })],
  ['retired', 'session-retired', selects(), false],
  ['retired', 'request-superseded', fails('request-superseded')],
  ['unconfirmed', 'request-network', fails('request-network')],
  ['unconfirmed', 'missing-confirmation', async () => true],
  ['unconfirmed', 'confirmation-failed', () => Promise.reject(new Error('a text that stays out of the log'))],
])('answers %s and logs %s once', async (status, code, select, session) => {
  const { result, log } = enter(select, session);
  expect([(await result).status, log.mock.calls]).toEqual([status, [['ZTV_ANDROID_MANAGEMENT_ENTRY', code]]]);
});
