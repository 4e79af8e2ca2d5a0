/*
 * Builds a community's statistics for a number of days, ending today. Each day mixes what the
 * world has recorded with invented but repeatable figures for members who have no account. The
 * totals are sums over those days, so they always agree with the trend that is returned beside
 * them. Promotion orders are cut at the trend's first day, while resources, courses and activities
 * are counted as they stand now.
 */
import type { World } from '../world';
import { chance } from './chance';
import { type Community, memberCount } from './communities';
import { learnersOf } from './learners';
import { allocationOf } from './plans';
import { isLive } from './registrations';
import { DAY_MS, timeText } from './time';

const sum = <Row>(rows: Row[], of: (row: Row) => number) => rows.reduce((total, row) => total + of(row), 0);

/** One day in UTC: what the world has records of, and what the members without an account add to it. */
function dayOf(world: World, community: Community, date: string) {
  const { id, otherMembers, points } = community;
  // The name fixes the result, so asking again for the same day gives the same figure. With 1200
  // other members, joins have a most of 3; a chance of 0.5 makes 1.5, rounded to 2.
  const others = (what: string, most: number) => Math.round(chance(`${what} in ${id} on ${date}`) * most);
  // The date is the first ten characters of a timestamp, so the day is matched as text, without
  // parsing.
  const isThen = (record: { communityId: string | null; createdAt: string }) =>
    record.communityId === id && record.createdAt.startsWith(date);
  const deeds = (action: string) =>
    world.audit.filter((deed) => deed.action === action && isThen(deed)).length;
  // Refunded orders stay in the count and the gross; the refund is a figure of its own, booked on
  // the day the order was made.
  const orders = world.payments.sales
    .map(({ order }) => order)
    .filter((order) => isThen(order) && ['paid', 'partially_refunded', 'refunded'].includes(order.status));
  // With 450 bestseller points there are at most 30 such orders a day; a chance of 0.5 gives 15,
  // which add 15 × 3900 = 58500 to the gross.
  const otherOrders = others('orders', points.bestseller / 15);
  const tips = others('tips', otherMembers / 1000);
  return {
    date,
    joinedMembers: deeds('community.membership.joined') + others('joins', otherMembers / 400),
    exitedMembers: deeds('community.membership.left') + others('leaves', otherMembers / 2000),
    paidOrderCount: orders.length + otherOrders,
    rmbGrossMinor: sum(orders, ({ money }) => money.paidMinor) + otherOrders * 3900,
    refundedMinor: sum(orders, ({ status, money }) => (status === 'refunded' ? money.paidMinor : 0)),
    tipCount: tips,
    diamondAmount: tips * 200,
  };
}

function promotionOf({ growth }: World, { id }: Community, since: string) {
  // Since is a bare date. As text, a timestamp that begins with it sorts after it, so the whole
  // first day counts.
  const orders = growth.orders.filter(
    ({ communityId, createdAt }) => communityId === id && createdAt >= since,
  );
  // Promoters are counted as of now, whatever the period. A reversed order still counts as
  // attributed but brings no commission.
  return {
    activePromoters: growth.promoters.filter((one) => one.communityId === id && one.status === 'active')
      .length,
    attributedOrderCount: orders.length,
    commissionMinor: sum(orders, ({ status, commissionMinor }) =>
      status === 'reversed' ? 0 : commissionMinor,
    ),
  };
}

function resourcesOf(world: World, community: Community) {
  const { storageQuotaBytes, cdnTrafficQuotaBytes, accelerationTier } = allocationOf(world, community);
  // Entitlements in any other status don't show up in the count.
  const inUse = world.plans.entitlements.filter(
    (one) => one.communityId === community.id && one.status === 'active',
  );
  return {
    storageQuotaBytes: Number(storageQuotaBytes),
    cdnTrafficQuotaBytes: Number(cdnTrafficQuotaBytes),
    accelerationTier,
    activeEntitlementCount: inUse.length,
  };
}

export function communityAnalytics(world: World, community: Community, days: number) {
  // The oldest day comes first: with 7 days, i = 0 is six days ago and i = 6 is today. Promotion
  // takes its start from the first entry, so days must be at least 1.
  const trend = Array.from({ length: days }, (_, i) =>
    dayOf(world, community, timeText(world.now() - (days - 1 - i) * DAY_MS).slice(0, 10)),
  );
  const total = (figure: Exclude<keyof (typeof trend)[number], 'date'>) => sum(trend, (day) => day[figure]);
  // These lists aren't limited to the period; a shorter period shows the same courses and
  // activities.
  const courses = world.courses.of(community.id);
  const activities = world.activities.of(community.id);
  return {
    communityId: community.id,
    periodDays: days,
    generatedAt: world.timestamp(),
    overview: {
      activeMembers: memberCount(community),
      newMembers: total('joinedMembers'),
      exitedMembers: total('exitedMembers'),
      publishedPosts: world.posts.of(community.id).length,
      courses: courses.length,
      activities: activities.length,
    },
    rmb: {
      paidOrderCount: total('paidOrderCount'),
      grossMinor: total('rmbGrossMinor'),
      refundedMinor: total('refundedMinor'),
      netMinor: total('rmbGrossMinor') - total('refundedMinor'),
    },
    // A diamond costs one fen.
    diamonds: {
      tipCount: total('tipCount'),
      diamondAmount: total('diamondAmount'),
      rmbGrossMinor: total('diamondAmount'),
    },
    promotion: promotionOf(world, community, trend[0]!.date),
    resources: resourcesOf(world, community),
    courses: courses.map((course) => ({
      courseId: course.id,
      title: course.title,
      learnerCount: learnersOf(world, course).length,
    })),
    activities: activities.map(({ id, title }) => {
      // Attendance is counted among live registrations only, so it can't exceed the registration
      // count.
      const registrations = world.registrations.ofActivity(id).filter(isLive);
      const attendedCount = registrations.filter(({ checkedInAt }) => checkedInAt).length;
      return { activityId: id, title, registrationCount: registrations.length, attendedCount };
    }),
    trend,
  };
}
