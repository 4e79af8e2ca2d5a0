import { isStorageId, isUuidText, nativeEntityId } from '../../core/ids';
import { parseJsonRecord } from '../../core/json';
import { NonpaymentInputError, refusal } from '../../core/messages/inputErrors';
import type { TextStorage } from '../../core/session/sessionStorage';
import { type Checked, is } from '../../core/shape';
import { reviewDraft, type Reviewer } from './ownReview';

const recordOf = ({ accountId, courseId }: Reviewer) =>
  is
    .exact({
      version: is.equal(1),
      accountId: is.equal(accountId),
      courseId: is.equal(courseId),
      // A review is pending from just before it's sent until a read of the server shows it.
      phase: is.oneOf(['draft', 'pending', 'acknowledged']),
      draft: reviewDraft,
      postId: is.nullable(isUuidText),
    })
    .where(({ phase, postId }) => phase === 'pending' || (phase === 'draft') === (postId === null));
export type CourseReviewRecord = Checked<typeof recordOf>;
export type ReviewProgress = Pick<CourseReviewRecord, 'phase' | 'draft' | 'postId'>;

export function courseOwnReviewStorageKey(accountId: string, courseId: string): string {
  if (!isStorageId(accountId)) throw new NonpaymentInputError('账号信息无效，请重新登录');
  return `course-review.v1.${accountId}.${nativeEntityId(courseId)}`;
}

/** One learner's review of one course on this phone. It's never removed. */
export function createReviewJournal(storage: TextStorage, reviewer: Reviewer, check: () => void) {
  const { accountId, courseId } = reviewer;
  const key = courseOwnReviewStorageKey(accountId, courseId);
  return {
    key,

    async read(): Promise<CourseReviewRecord | null> {
      check();
      const text = await storage.read(key).catch(() => {
        throw new NonpaymentInputError('本机评价记录读取失败，请稍后重试');
      });
      check();
      if (text === null) return null;
      const damaged = refusal('本机评价记录无法核对，原内容已保留，请不要重复提交');
      return recordOf(reviewer).require(parseJsonRecord(text), damaged);
    },

    /** Also writes for a caller who is gone: a review that never left has to become a draft again. */
    async write({ phase, draft, postId }: ReviewProgress): Promise<CourseReviewRecord> {
      const record: CourseReviewRecord = { version: 1, accountId, courseId, phase, draft, postId };
      await storage.write(key, JSON.stringify(record)).catch(() => {
        throw new NonpaymentInputError('本机评价未能保存，请保留输入后重试');
      });
      return record;
    },
  };
}
