import { areDistinct } from '../../../core/areDistinct';
import { isDateTime } from '../../../core/dateTime';
import { isUuidText, nativeEntityId } from '../../../core/ids';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import { type Checked, is } from '../../../core/shape';
import { isFilledText } from '../../../core/text';
import { courseEditVersion, EDIT_VERSION, lessonsOf, type ManagedCourse } from '../managedCourse';

const snapshot = is.exact({
  updatedAt: isDateTime,
  editVersion: is.nullable(is.matching(EDIT_VERSION)),
  lessonIds: is.list(isUuidText, 1).where(areDistinct),
});

/** A publication that has begun, with the course as its author confirmed it. */
export const publicationJournalOf = (accountId: string, communityId: string, courseId: string) =>
  is.exact({
    version: is.equal(1),
    accountId: is.equal(accountId),
    communityId: is.equal(communityId),
    courseId: is.equal(courseId),
    expected: snapshot,
  });

export type CoursePublicationJournal = Checked<typeof publicationJournalOf>;

export const notAFreeDraft = refusal('此入口仅发布当前社群已保存的免费课程草稿');

/** Refuses a course that isn't free, or has a lesson with nothing in it. */
export function publicationSnapshot(course: ManagedCourse): Checked<typeof snapshot> {
  if (course.priceMinor !== 0 || !isDateTime(course.updatedAt)) throw notAFreeDraft();
  const editVersion = courseEditVersion(course, refusal('课程版本无法确认，请重新加载'));
  const lessonIds = lessonsOf(course).map(({ id, type, articleBody, contentUrl }) => {
    if (!isFilledText(type === 'article' ? articleBody : contentUrl)) {
      throw new NonpaymentInputError('请先补齐每节课的正文或课件并保存');
    }
    return nativeEntityId(id);
  });
  if (lessonIds.length === 0 || !areDistinct(lessonIds)) {
    throw new NonpaymentInputError('请先保存至少一个完整课时，且课时不能重复');
  }
  return { updatedAt: course.updatedAt, editVersion: editVersion ?? null, lessonIds: lessonIds.sort() };
}
