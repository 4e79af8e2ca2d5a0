import { ensure } from '../../../../core/ensure';
import { isRecord, recordOf, recordsIn } from '../../../../core/json';
import { is } from '../../../../core/shape';
import { MAX_CHAPTERS, MAX_LESSONS_IN_CHAPTER } from '../../../../courses/authoring/payloadTypes';
import { courseDraft, type CourseDraftChapter } from '../model/courseDraft';
import type { CourseMetadataFields } from '../model/courseMetadata';
import { courseCoverDraft, type CourseCoverFile } from './courseCoverDraft';
import { type CourseEditBase, courseEditBase } from './courseEditBase';
import { draftLesson, isUnsavedLesson, metadataOf } from './draftShapes';

/** The full course form as the device slot keeps it. Without a target, the course doesn't exist yet. */
export interface CourseEditableDraft {
  editor: 'full-course';
  targetId: string | null;
  base: CourseEditBase | null;
  metadata: CourseMetadataFields;
  chapters: CourseDraftChapter[];
  coverFile?: CourseCoverFile | null;
}

const isName = (value: unknown): value is string => is.text(1, 200).read(value) !== null;

function readChapters(chapters: unknown, isNewCourse: boolean): CourseDraftChapter[] {
  const keys = new Set<string>();
  function newKey(key: unknown): string {
    ensure(isName(key) && !keys.has(key), '课程章节编号无法确认');
    keys.add(key);
    return key;
  }

  return recordsIn(chapters).map(({ key: given, id, title, lessons }) => {
    const key = newKey(given);
    ensure(
      typeof title === 'string' &&
        Array.isArray(lessons) &&
        lessons.length <= MAX_LESSONS_IN_CHAPTER &&
        (id === undefined || (typeof id === 'string' && !isNewCourse)),
      '章节草稿无法读取',
    );
    return {
      key,
      ...(id ? { id } : null),
      title,
      lessons: recordsIn(lessons).map((stored) => {
        newKey(stored.key);
        const lesson = draftLesson.read(stored);
        ensure(
          lesson && Number.isFinite(stored.sortOrder) && (!isNewCourse || isUnsavedLesson(lesson)),
          '课时草稿无法读取',
        );
        return lesson;
      }),
    };
  });
}

/** The result has its fields in one order, so two of them can be compared as JSON text. */
export function validateCourseEditable(candidate: unknown): CourseEditableDraft {
  const value = recordOf(candidate);
  const { editor, targetId, chapters } = value;
  ensure(editor === 'full-course' && (targetId === null || isName(targetId)), '课程草稿类型无法确认');
  ensure(
    targetId === null ? value.base === null : isRecord(value.base) && value.base.id === targetId,
    '课程草稿与原课程不匹配',
  );
  const base = targetId === null ? null : courseEditBase(value.base);
  if (base) courseDraft(base);
  const metadata = metadataOf(is.text(0, 50_000)).read(value.metadata);
  ensure(metadata && Array.isArray(chapters) && chapters.length <= MAX_CHAPTERS, '课程草稿无法读取');
  return {
    editor,
    targetId,
    base,
    metadata,
    chapters: readChapters(chapters, base === null),
    ...('coverFile' in value ? { coverFile: courseCoverDraft(value.coverFile) } : null),
  };
}
