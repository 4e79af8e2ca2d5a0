import { createAccounts } from './world/accounts';
import { createActivities } from './world/activities';
import { createCashier } from './world/cashier';
import { createCommunities } from './world/communities';
import { createCourses } from './world/courses';
import { createDiamonds } from './world/diamonds';
import { createLearning } from './world/learning';
import type { JoinApplication } from './world/membership';
import { createPastOrders } from './world/orders';
import { createOtp } from './world/otp';
import { createPayments } from './world/payments';
import { createPlaza } from './world/plaza';
import { createPosts, type PostPurchase } from './world/posts';
import { createPushDevices } from './world/pushDevices';
import type { Block, Report } from './world/safety';
import { createSessions } from './world/sessions';
import { timeText } from './world/time';
import { createVerification } from './world/verification';

/**
 * The small living world that the sandbox answers from: one file in `world/` for each area, which takes
 * what it builds on as arguments. Routes change its records in place.
 */
export function createWorld(now: () => number = Date.now) {
  const accounts = createAccounts(now);
  const communities = createCommunities(accounts, now());
  const posts = createPosts(accounts, communities, now());
  const courses = createCourses(accounts, communities, now());
  const activities = createActivities(accounts, communities, now());
  const cashier = createCashier();
  return {
    /** Milliseconds; a test may hand in a clock of its own. */
    now,
    /** The same as the server writes it. */
    timestamp: () => timeText(now()),
    accounts,
    sessions: createSessions(),
    pushDevices: createPushDevices(),
    otp: createOtp(now),
    verification: createVerification(now),
    communities,
    posts,
    courses,
    learning: createLearning(accounts, courses, now()),
    activities,
    plaza: createPlaza(posts, activities, courses, now()),
    diamonds: createDiamonds([accounts.lin, accounts.chen], now),
    cashier,
    payments: createPayments(cashier, now),
    pastOrders: createPastOrders([accounts.lin, accounts.chen], now()),
    postPurchases: [] as PostPurchase[],
    joinApplications: [] as JoinApplication[],
    blocks: [] as Block[],
    reports: [] as Report[],
    /** What `oncePerKey` remembers. */
    keyedWrites: new Map<string, { content: unknown; made: unknown }>(),
  };
}

export type World = ReturnType<typeof createWorld>;
