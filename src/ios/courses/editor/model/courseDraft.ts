import { ensure } from '../../../../core/ensure';
import {
  EDIT_VERSION,
  isEditableCourseStatus,
  type LessonType,
  type ManagedCourse,
} from '../../../../courses/authoring/managedCourse';

/** What editing reads of a course. The server's course and the frozen copy of it both serve. */
export type EditedCourse = Omit<ManagedCourse, 'saleStatus' | 'updatedAt' | 'lessonCount'>;

export interface CourseDraftLesson {
  /** Unique among a draft's chapters and lessons. That of a saved one is its id. */
  key: string;
  id?: string;
  title: string;
  type: LessonType;
  durationSeconds: number;
  preview: boolean;
  published: boolean;
  sortOrder: number;
  articleBody: string | null;
  contentUrl: string | null;
  downloadAllowed: boolean;
}

export interface CourseDraftChapter {
  key: string;
  id?: string;
  title: string;
  lessons: CourseDraftLesson[];
}

type Status = { status: string };
type Lessons = { lessons: readonly { published: boolean }[] };

/** What learners already have is read-only and keeps its place. */
export const fixedLesson = ({ status }: Status, { published }: { published: boolean }): boolean =>
  status === 'published' && published;

export const fixedChapter = (course: Status, { lessons }: Lessons): boolean =>
  lessons.some((lesson) => fixedLesson(course, lesson));
export { fixedChapter as lockedChapterTitle };

/** Removing anything shifts all that follows it. */
export const canRemoveChapter = (course: Status, chapters: readonly Lessons[], index: number): boolean =>
  !chapters.slice(index).some((chapter) => fixedChapter(course, chapter));

export const canRemoveLesson = (course: Status, { lessons }: Lessons, index: number): boolean =>
  !fixedChapter(course, { lessons: lessons.slice(index) });

export const LESSON_WORDS = { article: '图文', video: '视频', audio: '音频', file: '文件' };

export const newLesson = (key: string, type: LessonType): CourseDraftLesson => ({
  key,
  title: `新${LESSON_WORDS[type]}课时`,
  type,
  durationSeconds: type === 'video' ? 0 : 600,
  preview: false,
  published: false,
  sortOrder: 0,
  articleBody: type === 'article' ? '' : null,
  contentUrl: null,
  downloadAllowed: false,
});
export const newArticle = (key: string) => newLesson(key, 'article');
export { newLesson as newMediaLesson };

export function requireEditVersion({ editVersion }: Pick<EditedCourse, 'editVersion'>): string {
  ensure(
    typeof editVersion === 'string' && EDIT_VERSION.test(editVersion),
    '服务器未提供安全编辑版本，暂不能修改课程',
  );
  return editVersion;
}

const inOrder = <T extends { sortOrder: number }>(items: T[]) =>
  [...items].sort((a, b) => a.sortOrder - b.sortOrder);

/** A saved course as chapters to edit. A save renumbers everything, so only plain articles may be out of step. */
export function courseDraft(course: EditedCourse): CourseDraftChapter[] {
  requireEditVersion(course);
  ensure(isEditableCourseStatus(course.status), '当前课程状态不允许编辑，请返回查看');
  const mayShift = (lesson: { type: string; published: boolean }) =>
    lesson.type === 'article' && !fixedLesson(course, lesson);

  return inOrder(course.chapters).map(({ id, title, sortOrder, lessons }, position) => {
    ensure(sortOrder === position || lessons.every(mayShift), '章节顺序不连续，无法安全保留原媒体位置');
    return {
      key: id,
      id,
      title,
      lessons: inOrder(lessons).map(({ chapterId: _, ...lesson }, place) => {
        ensure(lesson.sortOrder === place || mayShift(lesson), '课时顺序不连续，无法安全保留原媒体位置');
        const { contentUrl, articleBody, downloadAllowed } = lesson;
        ensure(
          contentUrl !== undefined && articleBody !== undefined && downloadAllowed !== undefined,
          '课时资料不完整，为避免丢失原字段，已停止编辑',
        );
        return { ...lesson, contentUrl, articleBody, downloadAllowed, key: lesson.id };
      }),
    };
  });
}
