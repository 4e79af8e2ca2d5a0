/*
 * Turns an operations reply into a typed record, provided that the course id and community id are
 * the expected ones. Everything else is converted leniently, entry by entry, so a gap in the shown
 * data can't block an operation.
 */
import { recordOf } from '../../../core/json';
import { refusal } from '../../../core/messages/inputErrors';
import { type Checked, is } from '../../../core/shape';
import { textOf } from '../../../core/text';

// Only whose course it is decides. A field that is merely shown never refuses the record.
const text = is.readBy(textOf);
/**
 * Null stands for "no usable number": 40 stays 40, while '40', NaN or a missing value become null
 * and not 0.
 */
const figure = is.readBy((value) => (typeof value === 'number' && Number.isFinite(value) ? value : null));

const learner = is.record({
  userId: text,
  nickname: text,
  progressPercent: figure,
  blocked: is.readBy(Boolean),
  blockReason: text,
});

const operationsOf = (courseId: string, communityId: string) =>
  is.record({
    course: is.record({
      id: is.equal(courseId),
      communityId: is.equal(communityId),
      status: text,
      saleStatus: text,
    }),
    activeLearnerCount: figure,
    completedLearnerCount: figure,
    completionPercent: figure,
    learners: is.list(is.readBy((entry) => learner.require(recordOf(entry), mismatch))),
  });

export type CourseOperationsRecord = Checked<typeof operationsOf>;
export type OperatedLearner = Checked<typeof learner>;

/**
 * Used by operationsOf above its declaration, which works because that code first runs when a
 * reply is read.
 */
const mismatch = refusal('课程运营数据与当前社群不匹配');

export const readCourseOperations = (reply: unknown, courseId: string, communityId: string) =>
  operationsOf(courseId, communityId).require(reply, mismatch);
