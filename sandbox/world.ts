import { onFirstUse } from './onFirstUse';
import { createAccounts } from './world/accounts';
import { createActivities } from './world/activities';
import { createCashier } from './world/cashier';
import { createCommunities } from './world/communities';
import { createCourses } from './world/courses';
import { createDiamonds } from './world/diamonds';
import type { JoinApplication } from './world/joinApplications';
import { createLearning } from './world/learning';
import { createPastOrders, type PostPurchase } from './world/memberOrders';
import { createOtp } from './world/otp';
import { createPayments } from './world/payments';
import { createPlaza } from './world/plaza';
import { createPosts } from './world/posts';
import { createPushDevices } from './world/pushDevices';
import type { Block, Report } from './world/safety';
import { createSessions } from './world/sessions';
import { createVerification } from './world/verification';

/**
 * The small living world that the sandbox answers from: one file in `world/` for each area, which takes
 * what it builds on as arguments. Routes change its records in place.
 */
export function createWorld(now: () => number = Date.now) {
  const accounts = createAccounts(now);
  const communities = createCommunities(accounts, now());
  // Most tests need none of these, and there are many.
  const posts = onFirstUse(() => createPosts(accounts, communities, now()));
  const courses = onFirstUse(() => createCourses(accounts, communities, now()));
  const learning = onFirstUse(() => createLearning(accounts, courses(), now()));
  const activities = onFirstUse(() => createActivities(accounts, communities, now()));
  const plaza = onFirstUse(() => createPlaza(posts().all, activities().all, courses().all, now()));
  const cashier = createCashier();
  return {
    /** Milliseconds; a test may hand in a clock of its own. */
    now,
    accounts,
    sessions: createSessions(),
    pushDevices: createPushDevices(),
    otp: createOtp(now),
    verification: createVerification(now),
    communities,
    get posts() {
      return posts();
    },
    get courses() {
      return courses();
    },
    get learning() {
      return learning();
    },
    get activities() {
      return activities();
    },
    get plaza() {
      return plaza();
    },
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
