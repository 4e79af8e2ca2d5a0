import { nativeEntityId } from '../../../core/ids';
import { isSafeInteger } from '../../../core/json';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import { is } from '../../../core/shape';
import { idFieldsOf } from '../courseContentPayload';
import { courseEditVersion, isUnpublishedDraft, lessonsOf, type ManagedCourse } from '../managedCourse';
import {
  type CourseContentPayload,
  type LessonPayload,
  MAX_CHAPTERS,
  MAX_LESSONS_IN_CHAPTER,
} from '../payloadTypes';
import { unconfirmedCourse } from '../readManagedCourse';
import { sameChapters } from '../samePayload';

/** The form of a free course that has only articles. What is new has no id, or an empty one. */
export interface ArticleCourseDraft {
  title: string;
  description: string;
  category: string;
  chapters: { id?: string; title: string; lessons: ArticleLessonDraft[] }[];
}

interface ArticleLessonDraft {
  id?: string;
  title: string;
  articleBody: string;
  durationSeconds: number;
  preview: boolean;
}

export function articleDraft(course: ManagedCourse): ArticleCourseDraft {
  const hasOnlyArticles = lessonsOf(course).every(({ type, published }) => type === 'article' && !published);
  if (course.priceMinor !== 0 || !isUnpublishedDraft(course) || !hasOnlyArticles) {
    throw new NonpaymentInputError('此入口仅编辑未发布的免费图文草稿；其他课程保留原内容');
  }
  return {
    title: course.title,
    description: course.description,
    category: course.category,
    chapters: course.chapters.map((chapter) => ({
      id: nativeEntityId(chapter.id),
      title: chapter.title,
      lessons: chapter.lessons.map(({ id, title, articleBody, durationSeconds, preview }) => ({
        id: nativeEntityId(id),
        title,
        articleBody: articleBody ?? '',
        durationSeconds,
        preview,
      })),
    })),
  };
}

export function articleDraftPayload(course: ManagedCourse, draft: ArticleCourseDraft): CourseContentPayload {
  // Only a course that this form can show may be saved from it.
  articleDraft(course);
  const editVersion = courseEditVersion(course, unconfirmedCourse);
  if (draft.chapters.length > MAX_CHAPTERS) throw new NonpaymentInputError('最多50章');
  const idFields = idFieldsOf(course, '章节或课时标识重复或已变化，请刷新');

  function lessonPayload(lesson: ArticleLessonDraft): LessonPayload {
    const { durationSeconds, preview } = lesson;
    if (!isSafeInteger(durationSeconds, 0, 86_400) || typeof preview !== 'boolean') {
      throw new NonpaymentInputError('课时参数无效');
    }
    return {
      ...idFields.ofLesson(lesson),
      title: trimmed(lesson.title, 1, 160),
      type: 'article',
      articleBody: trimmed(lesson.articleBody, 0, 100_000),
      durationSeconds,
      preview,
      downloadAllowed: false,
    };
  }

  return {
    ...(editVersion && { expectedEditVersion: editVersion }),
    title: trimmed(draft.title, 2, 160),
    description: trimmed(draft.description, 1, 10_000),
    category: trimmed(draft.category, 1, 80),
    priceMinor: 0,
    status: 'draft',
    ...(course.coverUrl && { coverUrl: course.coverUrl }),
    ...(course.validityDays && { validityDays: course.validityDays }),
    ...(course.deliveryDueAt && { deliveryDueAt: course.deliveryDueAt }),
    plannedLessonCount: Math.max(course.plannedLessonCount, lessonsOf(draft).length, 1),
    chapters: draft.chapters.map(({ id, title, lessons }) => {
      if (lessons.length === 0 || lessons.length > MAX_LESSONS_IN_CHAPTER) {
        throw new NonpaymentInputError('每章须包含1至100节');
      }
      return {
        ...idFields.ofChapter({ id }),
        title: trimmed(title, 1, 160),
        lessons: lessons.map(lessonPayload),
      };
    }),
  };
}

/** Refuses a course that doesn't hold the texts and the outline that were sent. */
export function requireArticlesSaved(course: ManagedCourse, sent: CourseContentPayload): void {
  const held = articleDraftPayload(course, articleDraft(course));
  const hasTexts = (['title', 'description', 'category'] as const).every((name) => held[name] === sent[name]);
  if (!hasTexts || !sameChapters(held, sent)) {
    throw new NonpaymentInputError('保存结果还没确认，请重新加载草稿查看，先不要重复提交');
  }
}

const trimmed = (typed: string, min: number, max: number): string =>
  is.text(min, max).require(typed.trim(), refusal('请检查标题、分类和正文长度'));
