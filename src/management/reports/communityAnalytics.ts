/*
 * Describes the shape an analytics reply must have and reads replies against it, so callers get
 * typed figures or an error. The shape is built for each call, because the community and the
 * number of days asked for are part of what is checked. `CommunityAnalytics` is derived from the
 * shape, so the type and the check change together.
 */
import { areDistinct } from '../../core/areDistinct';
import { isIsoDateTime, readInstant } from '../../core/dateTime';
import { nativeEntityId } from '../../core/ids';
import { type Checked, is } from '../../core/shape';
import { isFilledText } from '../../core/text';
import { incompleteReport } from './reportErrors';

/**
 * The client refuses other numbers of days before it sends anything.
 */
export const ANALYTICS_PERIODS = [30, 90, 365];

const count = is.integer(0);
/**
 * The id must already be in the form `nativeEntityId` returns. For an id such as `x` that function
 * throws, and its own message reaches the caller.
 */
const entityId = is.either(isFilledText).where((id) => nativeEntityId(id) === id);
/**
 * The pattern alone would pass `2026-02-30`, so the day is also read as an instant to refuse dates
 * the calendar doesn't have.
 */
const calendarDay = is.matching(/^\d{4}-\d{2}-\d{2}$/).where((day) => readInstant(`${day}T00:00Z`) !== null);

const uniqueBy =
  <Key extends string>(key: Key) =>
  (rows: Record<Key, unknown>[]) =>
    areDistinct(rows.map((row) => row[key]));

const course = is.record({ title: isFilledText, courseId: entityId, learnerCount: count });
const activity = is.record({
  title: isFilledText,
  activityId: entityId,
  registrationCount: count,
  attendedCount: count,
});
const day = is.record({
  date: calendarDay,
  joinedMembers: count,
  exitedMembers: count,
  rmbGrossMinor: count,
  diamondAmount: count,
});

/**
 * `trend` needs exactly `days` rows with distinct dates: 90 days take 90 rows. `netMinor` has no
 * lower bound, because refunds can exceed the takings of a period.
 */
const analyticsOf = (communityId: string, days: number) =>
  is.record({
    communityId: is.equal(communityId),
    periodDays: is.equal(days),
    generatedAt: isIsoDateTime,
    overview: is.record({
      activeMembers: count,
      newMembers: count,
      exitedMembers: count,
      publishedPosts: count,
      courses: count,
      activities: count,
    }),
    rmb: is.record({
      paidOrderCount: count,
      grossMinor: count,
      refundedMinor: count,
      netMinor: is.integer(),
    }),
    diamonds: is.record({ tipCount: count, diamondAmount: count, rmbGrossMinor: count }),
    promotion: is.record({ activePromoters: count, attributedOrderCount: count, commissionMinor: count }),
    resources: is.record({
      storageQuotaBytes: count,
      cdnTrafficQuotaBytes: count,
      activeEntitlementCount: count,
      accelerationTier: isFilledText,
    }),
    courses: is.list(course).where(uniqueBy('courseId')),
    activities: is.list(activity).where(uniqueBy('activityId')),
    trend: is.list(day, days, days).where(uniqueBy('date')),
  });

export type CommunityAnalytics = Checked<typeof analyticsOf>;

export const readCommunityAnalytics = (
  reply: unknown,
  communityId: string,
  days: number,
): CommunityAnalytics => analyticsOf(communityId, days).require(reply, incompleteReport);
