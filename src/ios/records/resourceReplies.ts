/*
 * Checks the server's plan and quota replies and defines their types from the checks themselves. A
 * reply must belong to the community that was asked for. Byte counts remain decimal texts from the
 * reply to the screen, and become a BigInt only while they are being formatted.
 */
import { haveDistinctIds } from '../../core/areDistinct';
import { isDateTime } from '../../core/dateTime';
import { fault } from '../../core/ensure';
import { recordOf } from '../../core/json';
import { is } from '../../core/shape';
import { isFilledText } from '../../core/text';

const GIB = 2n ** 30n;
const TIB = 2n ** 40n;
const BAD_QUOTA = '资源额度格式不可用';

/** A count of bytes stays a text: it can be larger than a number holds exactly. */
function readQuota(value: unknown, missing = BAD_QUOTA): string {
  // A value that isn't a text gets the `missing` sentence; a text with anything but digits gets
  // the format one.
  return is.matching(/^\d+$/).require(is.string.require(value, fault(missing)), fault(BAD_QUOTA));
}

/** Hundredths are cut and never rounded, so that no quota looks larger than it is. */
export function resourceBytes(text: string | null): string {
  if (text === null) return '暂未提供';
  // Checked again because `BigInt` alone would also take a text such as `0x10`.
  const bytes = BigInt(readQuota(text));
  // The unit changes at exactly 1 TiB, so 1023 GiB stays in GiB.
  const [size, unit] = bytes >= TIB ? [TIB, 'TiB'] : [GIB, 'GiB'];
  // BigInt division drops the remainder. For 2^29 bytes this gives 50 hundredths, shown as `0.50
  // GiB`; whole sizes get no decimals.
  const hundredths = (bytes * 100n) / size;
  const rest = hundredths % 100n;
  return `${hundredths / 100n}${rest === 0n ? '' : `.${String(rest).padStart(2, '0')}`} ${unit}`;
}

const quota = (missing?: string) => is.readBy((value) => readQuota(value, missing));
const count = is.integer(0);
const limit = is.nullable(count);

/**
 * Shared by both passes over a plan, without the byte quotas. A missing `current` is read as
 * false.
 */
const planRules = {
  id: isFilledText,
  name: isFilledText,
  description: is.string,
  rank: count,
  priceMinor: count,
  platformFeeBps: is.integer(0, 10_000),
  memberLimit: limit,
  peakBandwidthMbps: limit,
  adminSeats: count,
  active: is.boolean,
  current: is.readBy(Boolean),
};
const plan = is.record({
  ...planRules,
  storageBytes: quota('版本存储额度未提供'),
  cdnTrafficBytes: is.nullable(quota()),
});

/**
 * The end must lie after the start; equal times are refused.
 */
const term = is
  .record({
    automaticDebit: is.equal(false),
    startsAt: isDateTime,
    expiresAt: isDateTime,
    revokedAt: is.nullable(isDateTime),
  })
  .where(({ startsAt, expiresAt }) => Date.parse(expiresAt) > Date.parse(startsAt));

export function validateResourceWorkspace(reply: unknown, communityId: string) {
  // A reply that leaves out the term is treated like one with null: no yearly plan.
  const { currentPlan, plans, annualTerm = null } = recordOf(reply);
  const incomplete = fault('版本信息与当前社群不匹配或不完整');
  const rules = is.record(planRules);
  // This first pass only refuses, and its result is dropped. It runs before the quotas are read,
  // so a reply for another community or with repeated plan ids gets the general sentence, not one
  // about a quota.
  is.record({
    communityId: is.equal(communityId),
    currentPlan: rules,
    plans: is.list(rules).where((all) => haveDistinctIds(all)),
  }).require(reply, incomplete);
  return {
    communityId,
    currentPlan: plan.require(currentPlan, incomplete),
    plans: is.list(plan).require(plans, incomplete),
    annualTerm: is.nullable(term).require(annualTerm, fault('版本有效期或扣费规则未确认')),
  };
}
export type ResourceWorkspace = ReturnType<typeof validateResourceWorkspace>;
export type ResourcePlan = ResourceWorkspace['currentPlan'];

export function validateAllocation(reply: unknown, communityId: string) {
  // Unlike a plan's traffic, none of the four quotas here may be null.
  const bytes = quota('资源额度未提供');
  return is
    .record({
      communityId: is.equal(communityId),
      memberLimit: limit,
      baseMemberLimit: limit,
      memberCount: count,
      adminSeats: count,
      baseAdminSeats: count,
      adminCount: count,
      version: count,
      status: is.oneOf(['active', 'suspended']),
      storageQuotaBytes: bytes,
      cdnTrafficQuotaBytes: bytes,
      baseStorageQuotaBytes: bytes,
      baseCdnTrafficQuotaBytes: bytes,
    })
    .require(reply, fault('资源配置与当前社群不匹配或不完整'));
}
export type ResourceAllocation = ReturnType<typeof validateAllocation>;
