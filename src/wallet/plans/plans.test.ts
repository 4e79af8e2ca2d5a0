import { expect, test } from 'vitest';

import { createSandbox } from '../../../sandbox/sandbox';
import { allocationOf, PLANS } from '../../../sandbox/world/plans';
import { apiRequest } from '../../core/api';
import { testReader } from '../../core/testing/replies';
import { connectSandbox } from '../../core/testing/sandbox';
import { annualPlanAction } from './annualPlanAction';
import { createAndroidResourceReadClient } from './createAndroidResourceReadClient';
import {
  readAndroidPlanWorkspace,
  readAndroidResourceAllocation,
  readEntitlementPage,
  readPlan,
} from './resourceRecords';
import { resourceBytes } from './resourceTexts';

const { world } = createSandbox();
const { reading } = world.communities;
const currentPlan = readPlan({ ...PLANS[1], current: true });
const higher = readPlan({ ...PLANS[2], current: false });
const NOW = Date.parse('2026-01-01T00:00:00Z');

test.each([
  ['1023', '1023 B'],
  ['1535', '1.49 KB'],
  [String(2 ** 20 - 1), '1023.99 KB'],
  [String(2 ** 40), '1024.00 GB'],
  ['9'.repeat(24), '931322574615478.51 GB'],
  ['01', '待确认'],
  [1024, '待确认'],
])('%s bytes show as %s', (bytes, text) => expect(resourceBytes(bytes)).toBe(text));

test.each([
  [higher, 'upgrade'],
  [currentPlan, 'current'],
  [{ ...currentPlan, priceMinor: 1 }, null],
  [{ ...higher, rank: currentPlan.rank }, null],
  [{ ...higher, current: true }, null],
  [{ ...higher, active: false }, null],
  [{ ...higher, priceMinor: 0 }, null],
  [{ ...higher, effectiveFrom: '2026-01-01T00:00:01Z' }, null],
  [{ ...higher, effectiveTo: '2026-01-01T00:00:00Z' }, null],
])('what a plan offers, case %#', (plan, action) =>
  expect(annualPlanAction(plan, currentPlan, NOW)).toBe(action),
);

test.each([
  ['plan', '/plan', 'currentPlan.current', false],
  ['plan', '/plan', 'plans.0.platformFeeBps', 10_001],
  ['plan', '/plan', 'annualTerm.automaticDebit', true],
  ['plan', '/plan', 'annualTerm.expiresAt', '2000-01-01T00:00:00Z'],
  ['allocation', '/resources', 'communityId', world.communities.hiking.id],
  ['entitlements', '/resources/entitlements/page', 'items.0.kind', 'acceleration'],
] as const)('%s at %s is refused for its %s', async (read, path, change, to) => {
  const { signIn, faults } = connectSandbox();
  const member = { accountId: world.accounts.lin.id, token: await signIn(), isCurrent: () => true };
  const client = createAndroidResourceReadClient({ ...member, request: apiRequest }, reading.id);
  faults.once(`GET /communities/{id}${path}`, { change, to });
  const reply = read === 'entitlements' ? client.entitlements(1, 10) : client[read]();
  await expect(reply).rejects.toThrow('资源信息暂不完整，请重新加载');
});

const annualTerm = world.plans.terms.get(reading.id)!;
const workspace = { communityId: reading.id, currentPlan, plans: [higher], annualTerm };
const unstated = {
  memberLimit: null,
  cdnTrafficBytes: null,
  peakBandwidthMbps: null,
  effectiveTo: annualTerm.expiresAt,
};
testReader(
  'the plans',
  (reply) => readAndroidPlanWorkspace(reply, reading.id),
  workspace,
  { ...workspace, currentPlan: { ...currentPlan, ...unstated }, plans: [{ ...higher, ...unstated }] },
  { ...workspace, annualTerm: { ...annualTerm, revokedAt: annualTerm.expiresAt } },
  { ...workspace, annualTerm: null },
  { ...workspace, annualTerm: undefined },
);

const allocation = allocationOf(world, reading);
testReader('the quota', (reply) => readAndroidResourceAllocation(reply, reading.id), allocation, {
  ...allocation,
  memberLimit: null,
  baseMemberLimit: null,
  lastProvisionedAt: null,
});

const addOns = world.plans.entitlements.slice(0, 1);
testReader(
  'the add-ons',
  (reply) => readEntitlementPage(reply, reading.id, 1),
  { items: addOns, total: 1 },
  addOns,
);
