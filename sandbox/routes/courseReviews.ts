/*
 * Takes a learner's review of a course and tells its author what has become of it. A submission
 * goes into submittedReviews, a list that this module adds to the world, and waits in world.later
 * for a verdict. Approval also copies it to the front of learning.reviews. ownReviewOf looks
 * through both lists and doubles as the guard against a second review.
 */
import { randomUUID } from 'node:crypto';

import { isSafeInteger } from '../../src/core/json';
import { found, textOf } from '../answers';
import { refuse, routes } from '../route';
import { addToWorld, type World } from '../world';
import type { CourseReview } from '../world/learning';

interface OwnReview extends CourseReview {
  status: 'pending_review' | 'published' | 'rejected' | 'hidden';
  decidedAt: string | null;
}

declare module '../world' {
  interface World {
    /** The reviews that were submitted since the start, whatever became of them. */
    submittedReviews: OwnReview[];
  }
}

addToWorld('submittedReviews', () => []);

function ownReviewOf(world: World, accountId: string, courseId: string): OwnReview | null {
  found(world.courses.byId(courseId), 'COURSE_NOT_FOUND', '课程不存在');
  const isOwn = (review: CourseReview) => review.userId === accountId && review.courseId === courseId;
  // An approved review is in both lists, so the submitted one must win: it carries the real
  // decision time. For a review found only in the published list, createdAt stands in for
  // decidedAt.
  const submitted = world.submittedReviews.find(isOwn);
  if (submitted) return submitted;
  const published = world.learning.reviews.find(isOwn);
  return published ? { ...published, status: 'published', decidedAt: published.createdAt } : null;
}

/** A learner's one review of a course. Others read it once it has passed as a 'course review'. */
export const courseReviewRoutes = routes({
  'GET /courses/{id}/reviews/mine': ({ account, params }, world) => ownReviewOf(world, account.id, params.id),

  'POST /courses/{id}/reviews': ({ account, params, body: { rating, body: text } }, world) => {
    // A rejected review counts too, so it can't be replaced by a new one. An unknown course
    // already throws inside ownReviewOf.
    if (ownReviewOf(world, account.id, params.id))
      throw refuse(409, 'COURSE_REVIEW_EXISTS', '已经评价过这门课程');
    if (!world.learning.entitlementOf(account.id, params.id)) {
      throw refuse(403, 'COURSE_ENTITLEMENT_REQUIRED', '开始学习后才能评价');
    }
    const body = textOf(text);
    if (!isSafeInteger(rating, 1, 5) || !body) throw refuse(400, 'VALIDATION_ERROR', '请填写评分和评价');
    const review: CourseReview = {
      id: randomUUID(),
      courseId: params.id,
      userId: account.id,
      nickname: account.nickname,
      rating,
      body,
      createdAt: world.timestamp(),
    };
    // The spread makes a separate object, which keeps status and decidedAt out of the review that
    // is published and answered.
    const own: OwnReview = { ...review, status: 'pending_review', decidedAt: null };
    world.submittedReviews.push(own);
    // The callback changes the stored object in place, which is how a later look at the learner's
    // own review sees the verdict.
    world.later.add('course review', (verdict) => {
      own.status = verdict === 'approved' ? 'published' : 'rejected';
      own.decidedAt = world.timestamp();
      if (verdict === 'approved') world.learning.reviews.unshift(review);
    });
    return review;
  },
});
