import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import type { AccessContext } from '../../navigation/access';
import type { SelectCommunity, SelectionFailure } from '../../navigation/communitySelection';
import { confirmAndroidManagementEntry } from './confirmAndroidManagementEntry';

const communityId = '0b8f2c1e-7a53-4d0e-9c65-2f1d3a4b5c6d';
const community = {
  communityId,
  name: 'a',
  membershipRole: 'admin',
  managementAvailable: true,
  status: 'active',
};
const context: AccessContext = {
  userId: 'lin',
  contextVersion: '1',
  managementAvailable: true,
  currentCommunity: community,
  communities: [community],
};

let sessionIn = true;
let current = true;
const reasons: unknown[] = [];
beforeEach(() => {
  sessionIn = true;
  current = true;
  vi.spyOn(console, 'info').mockImplementation((_, reason) => void reasons.push(reason));
});
afterEach(() => void reasons.splice(0));

const selects =
  (selected: AccessContext): SelectCommunity =>
  async (_, callbacks) => {
    await callbacks?.onSelected?.({ context: selected, isCurrent: () => current });
    return true;
  };
const fails =
  (failure: SelectionFailure): SelectCommunity =>
  async (_, callbacks) => {
    callbacks?.onFailure?.(failure);
    return false;
  };
const confirm = (selectCommunity: SelectCommunity) =>
  confirmAndroidManagementEntry({
    accountId: 'lin',
    communityId,
    isCurrentSession: () => sessionIn,
    selectCommunity,
  });

test('a confirmed entry holds only while session and selection do', async () => {
  const result = await confirm(selects(context));
  if (result.status !== 'confirmed') throw new Error(result.status);
  expect([result.communityId, result.isCurrent()]).toEqual([communityId, true]);
  current = false;
  expect(result.isCurrent()).toBe(false);
});

test.each([
  ['denied', 'permission-denied', selects({ ...context, managementAvailable: false })],
  ['unconfirmed', 'request-network', fails('request-network')],
  ['retired', 'request-superseded', fails('request-superseded')],
  ['unconfirmed', 'confirmation-failed', () => Promise.reject(new Error('x'))],
  ['unconfirmed', 'missing-confirmation', async () => true],
] satisfies [string, string, SelectCommunity][])('%s, noted as %s', async (status, reason, select) => {
  expect([await confirm(select), reasons]).toEqual([{ status }, [reason]]);
});

test('nobody is told once the session is over', async () => {
  sessionIn = false;
  expect(await confirm(selects(context))).toEqual({ status: 'retired' });
});
