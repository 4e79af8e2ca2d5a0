/*
 * Checks course reviews as they come in, be it a draft as typed, the answer to a submission or the
 * learner's review as read back. A draft keeps its rating as text and may be incomplete;
 * `courseReviewPayload` turns it into the stricter form with a number. Records in replies have to
 * match the given reviewer, and `readCourseOwnReview` adds status and decision time to what
 * `readPostedReview` accepts.
 */
import { isIsoDateTime } from '../../core/dateTime';
import { nativeEntityId } from '../../core/ids';
import { isRecord, type JsonRecord } from '../../core/json';
import { labelFor } from '../../core/labels';
import { NonpaymentInputError, refusal } from '../../core/messages/inputErrors';
import { type Checked, is } from '../../core/shape';
import { isFilledText } from '../../core/text';

export const MAX_REVIEW_LENGTH = 2000;

const STATUS_LABELS = {
  pending_review: '已提交，等待审核',
  published: '已发布',
  rejected: '审核未通过',
  hidden: '暂不公开展示',
};

export const courseOwnReviewLabel = (status: unknown): string =>
  labelFor(STATUS_LABELS, status, '评价状态待确认');

function reviewRecord(value: unknown): JsonRecord {
  if (!isRecord(value)) throw new NonpaymentInputError('评价信息暂不完整，请重新读取');
  return value;
}

/** A review as it's typed. */
export const reviewDraft = is.exact({ rating: is.text(0, 2), body: is.text(0, MAX_REVIEW_LENGTH) });
export type CourseReviewDraft = Checked<typeof reviewDraft>;

export const emptyCourseReviewDraft = (): CourseReviewDraft => ({ rating: '5', body: '' });

export const readReviewDraft = (value: unknown): CourseReviewDraft =>
  reviewDraft.require(reviewRecord(value), refusal('评价草稿无法读取，请保留原内容并稍后重试'));

export interface CourseReviewPayload {
  rating: number;
  body: string;
}

export function courseReviewPayload(draft: CourseReviewDraft): CourseReviewPayload {
  const { rating, body } = readReviewDraft(draft);
  // A draft may hold '' or '10' as its rating, but only a single digit from 1 to 5 gets past here.
  // Rating '4' with body ' good ' becomes 4 and 'good'; the length limit was applied before the
  // trimming.
  if (!/^[1-5]$/.test(rating) || !isFilledText(body)) {
    throw new NonpaymentInputError('请选择1至5分，并填写不超过2000字的评价');
  }
  return { rating: Number(rating), body: body.trim() };
}

export interface Reviewer {
  accountId: string;
  courseId: string;
}

/**
 * Built anew for each reviewer, because the expected ids are part of the shape: a record of
 * another account or course is refused.
 */
const contentOf = ({ accountId, courseId }: Reviewer) =>
  is.record({
    id: is.string,
    courseId: is.equal(courseId),
    userId: is.equal(accountId),
    nickname: is.string,
    rating: is.integer(1, 5),
    body: is.filled(MAX_REVIEW_LENGTH),
  });

const untimed = refusal('评价时间暂不完整，请重新读取');

/** The answer to a submission, which doesn't say what became of it. */
export function readPostedReview(reply: unknown, reviewer: Reviewer) {
  const record = reviewRecord(reply);
  const content = contentOf(reviewer).require(record, refusal('评价记录归属或内容不一致，请重新读取'));
  nativeEntityId(content.id);
  return { ...content, createdAt: is.either(isIsoDateTime).require(record.createdAt, untimed) };
}

export type CourseOwnReview = ReturnType<typeof readPostedReview> & {
  status: keyof typeof STATUS_LABELS;
  decidedAt: string | null;
};

/** The learner's own review; null when the server says that there is none. */
export function readCourseOwnReview(reply: unknown, reviewer: Reviewer): CourseOwnReview | null {
  if (reply === null) return null;
  const record = reviewRecord(reply);
  // Read before the content, so an unknown status gets its own message even if the rest doesn't
  // fit either.
  const status = is.keyOf(STATUS_LABELS).require(record.status, refusal('评价状态暂无法确认，请稍后重试'));
  const posted = readPostedReview(record, reviewer);
  return { ...posted, status, decidedAt: is.nullable(isIsoDateTime).require(record.decidedAt, untimed) };
}
