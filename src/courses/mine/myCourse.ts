import { isIsoDateTime } from '../../core/dateTime';
import { isRecord, recordOf } from '../../core/json';
import { NonpaymentInputError, UserInputError } from '../../core/messages/inputErrors';
import { type Checked, is } from '../../core/shape';
import { readAndroidCatalogItem } from '../catalogue/catalogueItem';
import { type CourseEntitlement, readCourseDiamondEntitlement } from '../entitlement/courseEntitlement';

const learning = is.record({
  learningCount: is.integer(0),
  lastLearnedAt: is.nullable(isIsoDateTime),
  hasUpdates: is.boolean,
});

/** A course that a learner has or had, with how far they have come. */
export interface AndroidMyCourse extends Checked<typeof learning> {
  id: string;
  communityId: string;
  title: string;
  entitlement: CourseEntitlement;
}

export interface AndroidMyCourseAction {
  title: string;
  screen: 'courseDetail' | 'community';
  id: string;
}

/** Every refusal is a `UserInputError`. */
export function readAndroidMyCourse(item: unknown): AndroidMyCourse {
  try {
    return readMyCourse(item);
  } catch (refusal) {
    throw refusal instanceof NonpaymentInputError ? new UserInputError(refusal.message) : refusal;
  }
}

function readMyCourse(item: unknown): AndroidMyCourse {
  const { course, entitlement: given } = recordOf(item);
  const { id, communityId, title } = readAndroidCatalogItem(course, 'courses');
  if (!isRecord(given)) throw new UserInputError('课程权益尚未确认，请稍后刷新核对');
  const entitlement = readCourseDiamondEntitlement(given, id);
  const learnt = learning
    .where(() => entitlement.active || !entitlement.accessAllowed)
    .require(item, () => new UserInputError('课程记录暂不完整，请重新加载'));
  return { id, communityId, title, entitlement, ...learnt };
}

/** Where a learner goes on from a course of their list. */
export function androidMyCourseAction(course: AndroidMyCourse): AndroidMyCourseAction {
  const { id, communityId, entitlement } = course;
  if (entitlement.accessAllowed) return { title: '继续学习', screen: 'courseDetail', id };
  const needsMembership =
    entitlement.accessReason === '社群成员关系已失效' &&
    (entitlement.source === 'community_benefit' || entitlement.source === 'standalone_purchase');
  return needsMembership
    ? { title: '查看所属社群', screen: 'community', id: communityId }
    : { title: '核对课程权益', screen: 'courseDetail', id };
}
