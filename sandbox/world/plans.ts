/*
 * Defines the plans, the yearly terms and the add-ons, and works out what a community may use.
 * `planOf` leads from a community to its plan by name; `createPlans` seeds terms and add-ons at
 * fixed distances from the world's start. `allocationOf` brings them together: the plan's limits
 * plus the add-ons that are active.
 */
import { idOf } from '../ids';
import { addToWorld, type World } from '../world';
import { type Community, memberCount } from './communities';
import { DAY_MS, timeText } from './time';

const GB = 2 ** 30;
const YEAR_MS = 365 * DAY_MS;

/** Code, name, description, yuan a year, members, admins, gigabytes, fee in basis points; the lowest first. */
const EDITIONS = [
  ['free', '免费版', '刚起步的社群，够用就好。', 0, 5000, 3, 5, 800],
  ['growth', '成长版', '开始办活动、开课程的社群。', 999, 10_000, 5, 50, 500],
  ['professional', '专业版', '有团队在经营，视频课程多。', 2999, 50_000, 15, 300, 300],
  ['flagship', '旗舰版', '不限成员，适合机构与品牌。', 9999, null, 50, 2048, 200],
] as const;

/**
 * The rank is the row's position, so reordering the editions changes ranks and bandwidths: none
 * for the first, then 100, 200 and 300 Mbps. Byte counts are strings: growth has 50 GB,
 * "53687091200", and four times that in traffic.
 */
export const PLANS = EDITIONS.map(
  ([code, name, description, yuan, memberLimit, adminSeats, size, fee], rank) => ({
    id: idOf(`plan ${code}`),
    code,
    name,
    description,
    rank,
    priceMinor: yuan * 100,
    platformFeeBps: fee,
    memberLimit,
    adminSeats,
    storageBytes: String(size * GB),
    cdnTrafficBytes: String(size * 4 * GB),
    peakBandwidthMbps: rank === 0 ? null : rank * 100,
    active: true,
    effectiveFrom: '2024-01-01T00:00:00.000Z',
    effectiveTo: null,
  }),
);
export type Plan = (typeof PLANS)[number];

/**
 * A name that matches no plan counts as the free one, the first in the list.
 */
export const planOf = ({ planName }: Community): Plan =>
  PLANS.find(({ name }) => name === planName) ?? PLANS[0]!;

export const annualTermOf = (plan: Plan, orderId: string, from: number) => ({
  orderId,
  planId: plan.id,
  startsAt: timeText(from),
  expiresAt: timeText(from + YEAR_MS),
  revokedAt: null,
  automaticDebit: false,
});

/**
 * The kind decides which optional field is filled: bytes for storage and traffic, units for
 * members and seats, a tier for acceleration.
 */
interface AddOn {
  packageName: string;
  kind: 'storage' | 'cdn_traffic' | 'acceleration' | 'member_capacity' | 'admin_seat';
  priceMinor: number;
  quotaBytes?: string;
  quotaUnits?: number;
  accelerationTier?: string;
}

const ADD_ONS = {
  storage: {
    packageName: '存储扩容包 100GB',
    kind: 'storage',
    priceMinor: 19_900,
    quotaBytes: String(100 * GB),
  },
  traffic: {
    packageName: '流量包 500GB',
    kind: 'cdn_traffic',
    priceMinor: 12_800,
    quotaBytes: String(500 * GB),
  },
  speed: {
    packageName: '专业加速',
    kind: 'acceleration',
    priceMinor: 36_000,
    accelerationTier: 'professional',
  },
  members: { packageName: '成员扩容 2000 人', kind: 'member_capacity', priceMinor: 29_900, quotaUnits: 2000 },
  seats: { packageName: '管理员席位 2 个', kind: 'admin_seat', priceMinor: 9900, quotaUnits: 2 },
} satisfies Record<string, AddOn>;

function createPlans({ communities, startedAt }: World) {
  // The age is part of both ids because one community can hold the same kind more than once, such
  // as storage bought 180, 300 and 545 days ago. It also sets the end: 365 days ago expires
  // exactly at the world's start, 545 days ago 180 days before it. A status ending in `_failed`
  // adds an error; otherwise the spread adds nothing.
  const bought = ({ id }: Community, addOn: AddOn, status: string, daysAgo: number) => ({
    ...addOn,
    id: idOf(`entitlement ${id} ${addOn.kind} ${daysAgo}`),
    orderId: idOf(`entitlement order ${id} ${addOn.kind} ${daysAgo}`),
    communityId: id,
    status,
    startsAt: timeText(startedAt - daysAgo * DAY_MS),
    expiresAt: timeText(startedAt - daysAgo * DAY_MS + YEAR_MS),
    ...(status.endsWith('_failed') && { lastError: 'PROVIDER_TIMEOUT' }),
  });
  const { reading, hiking } = communities;
  const { storage, traffic, speed, members, seats } = ADD_ONS;
  // Communities on the free plan get no term, so a lookup in `terms` must allow for none. The
  // others are 140 days into their year, with 225 left.
  const paying = communities.all.filter((community) => planOf(community).priceMinor > 0);
  return {
    /** Each community's latest year, by its id. */
    terms: new Map(
      paying.map((one) => [
        one.id,
        annualTermOf(planOf(one), idOf(`plan order ${one.id}`), startedAt - 140 * DAY_MS),
      ]),
    ),
    /** Add-ons are no longer sold. */
    entitlements: [
      bought(reading, storage, 'active', 200),
      bought(hiking, traffic, 'provisioning', 95),
      bought(hiking, speed, 'provisioning_failed', 100),
      ...[storage, traffic, speed, members, seats].map((addOn) => bought(hiking, addOn, 'active', 180)),
      bought(hiking, members, 'revoking', 210),
      bought(hiking, seats, 'revoked', 240),
      bought(hiking, storage, 'deprovision_failed', 300),
      bought(hiking, traffic, 'expiring', 365),
      bought(hiking, storage, 'expired', 545),
    ],
  };
}

/** What the plan gives, and with it the add-ons that are in use. */
export function allocationOf({ plans, startedAt }: World, community: Community) {
  const plan = planOf(community);
  // Add-ons that are still being provisioned, have failed or are on their way out add nothing.
  const inUse = plans.entitlements.filter(
    (one) => one.communityId === community.id && one.status === 'active',
  );
  // The kind is tested before the quota is read, because an acceleration add-on has neither bytes
  // nor units and would turn the sum into NaN. On the growth plan, one active 100 GB pack makes
  // 150 GB, and one member pack raises 10000 to 12000.
  const added = (kind: AddOn['kind']) =>
    inUse.reduce((sum, one) => sum + (one.kind === kind ? Number(one.quotaBytes ?? one.quotaUnits) : 0), 0);
  // Null without a term. `updatedAt` then falls back to the world's start, while
  // `lastProvisionedAt` stays null.
  const changedAt = plans.terms.get(community.id)?.startsAt ?? null;
  // The `base` fields hold the plan alone, their counterparts the plan with add-ons. A null member
  // limit means no limit and stays null whatever was added. The version follows from the state:
  // rank 2 with five active add-ons gives 8.
  return {
    communityId: community.id,
    baseStorageQuotaBytes: plan.storageBytes,
    storageQuotaBytes: String(Number(plan.storageBytes) + added('storage')),
    baseCdnTrafficQuotaBytes: plan.cdnTrafficBytes,
    cdnTrafficQuotaBytes: String(Number(plan.cdnTrafficBytes) + added('cdn_traffic')),
    baseAccelerationTier: 'standard',
    accelerationTier: inUse.find(({ kind }) => kind === 'acceleration')?.accelerationTier ?? 'standard',
    baseMemberLimit: plan.memberLimit,
    memberLimit: plan.memberLimit === null ? null : plan.memberLimit + added('member_capacity'),
    baseAdminSeats: plan.adminSeats,
    adminSeats: plan.adminSeats + added('admin_seat'),
    memberCount: memberCount(community),
    adminCount: community.members.filter(({ role }) => role === 'admin').length,
    version: 1 + plan.rank + inUse.length,
    status: community.status === 'suspended' ? 'suspended' : 'active',
    updatedAt: changedAt ?? timeText(startedAt),
    lastProvisionedAt: changedAt,
  };
}

declare module '../world' {
  interface World {
    plans: ReturnType<typeof createPlans>;
  }
}

addToWorld('plans', createPlans);
