import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import type { NonpaymentScope } from '../../../core/request/scopedRequest';
import type { TextStorage } from '../../../core/session/sessionStorage';
import { verifyCourseUploadUrl } from '../../../core/uploadUrl';
import type { CourseFileKind } from '../../media/courseFileRules';
import { courseContentDraft } from '../courseContentDraft';
import { isObjectUnder, isVideoReference } from '../courseMediaReference';
import { isEditableCourseStatus, lessonsOf, type ManagedCourse, publishedIds } from '../managedCourse';
import { createCourseContentEditor } from './createCourseContentEditor';

export const editableMediaDraft = ({ status }: ManagedCourse): boolean => isEditableCourseStatus(status);

function createMemoryStorage(): TextStorage {
  const texts = new Map<string, string>();
  return {
    read: async (key) => texts.get(key) ?? null,
    write: async (key, text) => void texts.set(key, text),
    remove: async (key) => void texts.delete(key),
  };
}

/** Puts one uploaded file into a course, by an ordinary save of the content with only that changed. */
export function createCourseMediaMutationClient(
  context: NonpaymentScope,
  communityId: string,
  courseId: string,
  storage = createMemoryStorage(),
  videoDurationEnabled?: boolean,
) {
  const editor = createCourseContentEditor(context, communityId, courseId, storage, videoDurationEnabled);

  function draftWith(course: ManagedCourse, kind: CourseFileKind, lessonId: string, reference: string) {
    const draft = courseContentDraft(course);
    if (kind === 'cover') {
      if (course.status === 'published') throw new NonpaymentInputError('已发布课程封面不能改写');
      verifyCourseUploadUrl(reference);
      return { ...draft, coverUrl: reference };
    }
    const lesson = lessonsOf(draft).find(({ id }) => id === lessonId);
    const isOpen = lesson?.type === kind && !publishedIds(course).has(lessonId);
    if (!isOpen || (kind === 'video' && !isVideoReference(reference))) {
      throw new NonpaymentInputError('课件与原课时不匹配，或已发布课时不能改写');
    }
    const folder = kind === 'file' ? 'lesson_file' : 'lesson_media';
    if (
      kind !== 'video' &&
      !isObjectUnder(`oss://communities/${communityId}/courses/${folder}/`, reference)
    ) {
      throw new NonpaymentInputError('私有课件引用不属于当前社群');
    }
    lesson.contentUrl = reference;
    return draft;
  }

  return {
    async saveReference(course: ManagedCourse, kind: CourseFileKind, lessonId: string, reference: string) {
      const saved = await editor.save(course, draftWith(course, kind, lessonId, reference));
      if (saved.stage === 'pending' || saved.inputUnsaved) {
        throw new NonpaymentInputError('课件保存结果还没确认，请刷新课程查看，先不要重复提交');
      }
      return saved.course;
    },
  };
}
