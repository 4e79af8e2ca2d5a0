/*
 * Builds the roster of a course by joining each entitlement to it with the holder's account and
 * lesson progress. The rows are worked out anew on each call and follow the order of the
 * entitlements. A learner with two entitlements to the course would have two rows.
 */
import type { World } from '../world';
import { type Course, lessonCount } from './courses';
import { type Entitlement, isActive } from './learning';

/** Someone who has a course, as those who run it see them. */
export interface Learner {
  userId: string;
  publicId: string;
  nickname: string;
  accessStatus: 'active' | 'expired' | 'revoked' | 'blocked';
  entitlementSources: Entitlement['source'][];
  entitlementStartsAt: string;
  entitlementExpiresAt: string | null;
  completedLessons: number;
  lessonCount: number;
  progressPercent: number;
  /**
   * The sum of the positions reached in the lessons, not a measure of time spent.
   */
  accumulatedSeconds: number;
  lastLearnedAt: string | null;
  suspiciousEventCount: number;
  blockReason: string | null;
}

export function learnersOf({ learning, accounts, now }: World, course: Course): Learner[] {
  const lessons = lessonCount(course);
  return learning.entitlements.flatMap((entitlement): Learner[] => {
    // False for another course, and empty when the account can't be found; either way the
    // entitlement gives no row.
    const account = entitlement.courseId === course.id && accounts.byId(entitlement.accountId);
    if (!account) return [];
    const studied = learning.progress.filter(
      (one) => one.accountId === account.id && one.courseId === course.id,
    );
    const completedLessons = studied.filter(({ completed }) => completed).length;
    // A block outranks the expiry date, so a blocked learner whose right has run out still shows
    // as blocked. Three of seven lessons done gives 43 percent, and a course without lessons gives
    // 0 instead of a division by zero.
    return [
      {
        userId: account.id,
        publicId: account.publicId,
        nickname: account.nickname,
        accessStatus: entitlement.block ? 'blocked' : isActive(entitlement, now()) ? 'active' : 'expired',
        entitlementSources: [entitlement.source],
        entitlementStartsAt: entitlement.startsAt,
        entitlementExpiresAt: entitlement.expiresAt,
        completedLessons,
        lessonCount: lessons,
        progressPercent: Math.round((completedLessons * 100) / Math.max(1, lessons)),
        accumulatedSeconds: studied.reduce((sum, { positionSeconds }) => sum + positionSeconds, 0),
        lastLearnedAt:
          studied
            .map(({ updatedAt }) => updatedAt)
            .sort()
            .at(-1) ?? null,
        suspiciousEventCount: 0,
        blockReason: entitlement.block?.reason ?? null,
      },
    ];
  });
}
