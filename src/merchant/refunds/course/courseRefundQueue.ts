/*
 * Checks one page of the request queue against the question that was asked. Community, status and
 * page size must match, the counts must agree with the page asked for, and no id may appear twice.
 * A reply that breaks a rule is refused as a whole with `recordError`. An empty queue still has
 * one page, since `page` and `pageCount` start at 1.
 */
import { haveDistinctIds } from '../../../core/areDistinct';
import { isDateTime } from '../../../core/dateTime';
import { isUuidText } from '../../../core/ids';
import { followsPolicy } from '../../../core/paging/checkedPage';
import { type Checked, is } from '../../../core/shape';
import { type CourseRefundStatus, diamondCount } from '../../../courses/refund/refundRequest';
import { longText, recordError } from './courseRefundReview';

/**
 * Goes into the query and is demanded of the reply, so both change together.
 */
export const QUEUE_PAGE_SIZE = 10;

/**
 * Built for the status asked for: a single rejected item in a pending page makes the whole page
 * fail.
 */
const itemOf = (status: CourseRefundStatus) =>
  is.record({
    kind: is.equal('course_diamond_refund_request'),
    id: isUuidText,
    courseId: isUuidText,
    courseTitle: longText,
    requestedDiamonds: diamondCount,
    status: is.equal(status),
    createdAt: isDateTime,
  });
export type CourseRefundQueueItem = Checked<typeof itemOf>;

/** A page behind the end comes back as the last one. */
export const readCourseRefundQueue = (
  reply: unknown,
  asked: { communityId: string; status: CourseRefundStatus; page: number },
) =>
  is
    .record({
      kind: is.equal('course_diamond_refund_queue'),
      communityId: is.equal(asked.communityId),
      medium: is.equal('diamond'),
      status: is.equal(asked.status),
      items: is.list(itemOf(asked.status)),
      total: is.integer(0),
      page: is.integer(1),
      pageSize: is.equal(QUEUE_PAGE_SIZE),
      pageCount: is.integer(1),
    })
    .where(
      (queue) => followsPolicy(queue, asked.page, QUEUE_PAGE_SIZE, 'clamp') && haveDistinctIds(queue.items),
    )
    .require(reply, recordError);
export type CourseRefundQueuePage = ReturnType<typeof readCourseRefundQueue>;
