/*
 * Defines what a valid page of course learners is and reads a reply into it. The reader checks its
 * own arguments first, then the page's identity and counts, and at last the learners, so a page
 * that doesn't fit the request is refused before its entries are looked at. Learners out of order
 * get a different sentence from incomplete data, because refreshing the page may settle it.
 */
import { areDistinct } from '../../../core/areDistinct';
import { isIsoDateTime } from '../../../core/dateTime';
import { nativeEntityId } from '../../../core/ids';
import { isSafeInteger } from '../../../core/json';
import { refusal } from '../../../core/messages/inputErrors';
import { itemCountOf, pagesOf } from '../../../core/paging/checkedPage';
import { type Checked, is } from '../../../core/shape';

export const LAST_ROSTER_PAGE = 100_000;

export const ENTITLEMENT_SOURCE_LABELS = {
  standalone_purchase: '单独购买',
  community_benefit: '社群权益',
  redemption: '兑换码',
  trial: '试看',
  admin_grant: '管理员授予',
};

const incomplete = refusal('学员信息暂不完整，请刷新后重试。');
const disordered = refusal('学员顺序或记录重复，请刷新当前页');

/**
 * Two refusals are possible: a value that isn't filled text is incomplete data, while text that is
 * no valid id brings nativeEntityId's own sentence.
 */
const entityId = is.readBy((value) => nativeEntityId(is.filled(1000).require(value, incomplete)));
const timestamp = is.text(1, 80).where(isIsoDateTime);
/**
 * Fractions such as 1.5 are fine. NaN fails because both comparisons are false, and Infinity
 * exceeds the upper limit.
 */
const isSeconds = (value: unknown): value is number =>
  typeof value === 'number' && value >= 0 && value <= Number.MAX_SAFE_INTEGER;

/**
 * The userId may be any string at this point; learnerOf compares it with the learner's id, which
 * is the stricter test.
 */
const reviewOf = (courseId: string) =>
  is.record({
    courseId: is.equal(courseId),
    userId: is.string,
    id: entityId,
    nickname: is.filled(1000),
    rating: is.integer(1, 5),
    body: is.text(0, 10_000),
    createdAt: timestamp,
  });

/**
 * Besides the fields, three relations must hold: no entitlement source twice, no more lessons
 * completed than exist, and a review, if there is one, written by this learner about this course.
 */
const learnerOf = (courseId: string) =>
  is
    .record({
      userId: entityId,
      publicId: is.filled(100),
      nickname: is.filled(1000),
      entitlementSources: is.list(is.keyOf(ENTITLEMENT_SOURCE_LABELS), 0, 5).where(areDistinct),
      entitlementStartsAt: timestamp,
      entitlementExpiresAt: is.nullable(timestamp),
      accessActive: is.boolean,
      lessonCount: is.integer(0),
      completedLessons: is.integer(0),
      progressPercent: is.integer(0, 100),
      accumulatedSeconds: isSeconds,
      suspiciousEventCount: is.integer(0),
      lastLearnedAt: is.nullable(timestamp),
      review: is.nullable(reviewOf(courseId)),
      blocked: is.boolean,
      blockReason: is.nullable(is.text(0, 10_000)),
      blockedAt: is.nullable(timestamp),
    })
    .where(({ completedLessons, lessonCount }) => completedLessons <= lessonCount)
    .where(({ review, userId }) => review === null || review.userId === userId);

export type CourseLearner = Checked<typeof learnerOf>;
export type CourseLearnerPage = ReturnType<typeof readAndroidCourseLearnerPage>;

export function requireRosterPaging(page: number, pageSize: number): void {
  // Pages run from 1 to 100000 and sizes from 1 to 100; fractions are refused too.
  if (!isSafeInteger(page, 1, LAST_ROSTER_PAGE) || !isSafeInteger(pageSize, 1, 100)) throw incomplete();
}

/** Strictly ascending ids also rule out a learner who is there twice. */
function isAscending(learners: CourseLearner[]): boolean {
  // Lower case makes two spellings of one id equal, and equal ids fail the strict comparison. The
  // first id is compared with '', which any filled id exceeds.
  const ids = learners.map(({ userId }) => userId.toLowerCase());
  return ids.every((id, index) => id > (ids[index - 1] ?? ''));
}

/** The whole page or nothing. A page behind the end is answered with the last one. */
export function readAndroidCourseLearnerPage(
  reply: unknown,
  courseId: string,
  communityId: string,
  askedPage: number,
  pageSize: number,
) {
  // The caller's own ids are checked as well, so a malformed one throws before the reply is read.
  const identity = {
    courseId: is.equal(nativeEntityId(courseId)),
    communityId: is.equal(nativeEntityId(communityId)),
  };
  requireRosterPaging(askedPage, pageSize);
  // Counts must agree with each other and with the request. With total 23, size 10 and page 7
  // asked for, the reply must say pageCount 3, page 3 and hold 3 items. An empty roster still has
  // to report one page.
  const counted = is
    .record({
      ...identity,
      items: Array.isArray,
      total: is.integer(0),
      pageCount: is.integer(1),
      page: is.integer(1),
      pageSize: is.equal(pageSize),
    })
    .where(({ pageCount, total }) => pageCount === pagesOf(total, pageSize))
    .where(({ page, pageCount }) => page === Math.min(askedPage, pageCount))
    .where((read) => read.items.length === itemCountOf(read))
    .require(reply, incomplete);
  const items = is
    .list(learnerOf(courseId))
    .where(isAscending, disordered)
    .require(counted.items, incomplete);
  // The checked learners replace the raw items, which so far were merely known to be an array of
  // the right length.
  return { ...counted, items };
}
