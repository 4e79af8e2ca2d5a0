import { isIsoDateTime } from '../../core/dateTime';
import { UserInputError } from '../../core/messages/inputErrors';
import { type ListReply, validateAndroidListPage, withItems } from '../../core/paging/listReply';
import { type Checked, is } from '../../core/shape';
import { isFilledText } from '../../core/text';

export const resourceFault = () => new UserInputError('资源信息暂不完整，请重新加载');

/** It stays a text: it can be larger than a number holds exactly. */
export const byteCount = is.matching(/^(?:0|[1-9]\d{0,23})$/);
const count = is.integer(0);
const tier = is.oneOf(['standard', 'professional', 'enterprise'] as const);

const plan = is.record({
  id: isFilledText,
  code: isFilledText,
  name: isFilledText,
  description: is.string,
  rank: count,
  priceMinor: count,
  platformFeeBps: is.integer(0, 10_000),
  memberLimit: is.nullable(count),
  adminSeats: count,
  storageBytes: byteCount,
  cdnTrafficBytes: is.nullable(byteCount),
  peakBandwidthMbps: is.nullable(count),
  active: is.boolean,
  current: is.boolean,
  effectiveFrom: isIsoDateTime,
  effectiveTo: is.nullable(isIsoDateTime),
});
export type CommunityPlan = Checked<typeof plan>;
export const readPlan = (value: unknown) => plan.require(value, resourceFault);

const annualTerm = is
  .record({
    orderId: isFilledText,
    planId: isFilledText,
    startsAt: isIsoDateTime,
    expiresAt: isIsoDateTime,
    revokedAt: is.nullable(isIsoDateTime),
    automaticDebit: is.equal(false),
  })
  .where(({ startsAt, expiresAt }) => Date.parse(expiresAt) > Date.parse(startsAt));
export type AnnualPlanTerm = Checked<typeof annualTerm>;

const workspaceOf = (communityId: string) =>
  is.record({
    communityId: is.equal(communityId),
    currentPlan: plan.where(({ current }) => current),
    plans: is.list(plan),
    /** Null when no year was ever ordered, absent when the server doesn't say. */
    annualTerm: is.optional(is.nullable(annualTerm)),
  });
export type PlanWorkspace = Checked<typeof workspaceOf>;
export const readAndroidPlanWorkspace = (reply: unknown, communityId: string) =>
  workspaceOf(communityId).require(reply, resourceFault);

const allocationOf = (communityId: string) =>
  is.record({
    communityId: is.equal(communityId),
    baseStorageQuotaBytes: byteCount,
    storageQuotaBytes: byteCount,
    baseCdnTrafficQuotaBytes: byteCount,
    cdnTrafficQuotaBytes: byteCount,
    baseAccelerationTier: tier,
    accelerationTier: tier,
    baseMemberLimit: is.nullable(count),
    memberLimit: is.nullable(count),
    baseAdminSeats: count,
    adminSeats: count,
    memberCount: count,
    adminCount: count,
    version: count,
    status: is.oneOf(['active', 'suspended'] as const),
    updatedAt: isIsoDateTime,
    lastProvisionedAt: is.nullable(isIsoDateTime),
  });
export type ResourceAllocation = Checked<typeof allocationOf>;
export const readAndroidResourceAllocation = (reply: unknown, communityId: string) =>
  allocationOf(communityId).require(reply, resourceFault);

function entitlementOf(communityId: string) {
  const purchase = {
    id: isFilledText,
    packageName: isFilledText,
    orderId: isFilledText,
    communityId: is.equal(communityId),
    priceMinor: count,
    startsAt: isIsoDateTime,
    expiresAt: isIsoDateTime,
    status: isFilledText,
    /** Only whether there is one: the server's own words are never shown. */
    lastError: is.readBy((error) => error !== undefined && error !== null),
  };
  return is.either(
    is.record({ ...purchase, kind: is.oneOf(['storage', 'cdn_traffic'] as const), quotaBytes: byteCount }),
    is.record({ ...purchase, kind: is.oneOf(['member_capacity', 'admin_seat'] as const), quotaUnits: count }),
    is.record({ ...purchase, kind: is.equal('acceleration'), accelerationTier: tier }),
  );
}
export type ResourceEntitlement = Checked<typeof entitlementOf>;

export function readEntitlementPage(
  reply: unknown,
  communityId: string,
  page: number,
): ListReply<ResourceEntitlement> {
  const entitlements = is.list(entitlementOf(communityId));
  return withItems(validateAndroidListPage(reply, page), (items) =>
    entitlements.require(items, resourceFault),
  );
}
