/*
 * Builds the request that replaces a course's content, once the edited chapters have been checked
 * against the saved ones. courseUpdate reads the saved course as a draft, checkChapters pairs
 * edited chapters and lessons with saved ones by id, and checkLesson judges each lesson with its
 * pair. Lessons already published in a published course must stay unchanged at the same indexes.
 * The edit version the work is based on goes along in the request.
 */
import { ensure } from '../../../../core/ensure';
import { isSameJsonText } from '../../../../core/json';
import { lessonsOf } from '../../../../courses/authoring/managedCourse';
import { MAX_CHAPTERS } from '../../../../courses/authoring/payloadTypes';
import {
  courseDraft,
  type CourseDraftChapter,
  type CourseDraftLesson,
  type EditedCourse,
  fixedLesson,
  lockedChapterTitle,
  requireEditVersion,
} from './courseDraft';
import { courseMetadata, type CourseMetadataFields, metadataPayload } from './courseMetadata';
import { chapterFields, hasItsBody, hasTitleAndDuration, isWholeChapter, lessonFields } from './lessonFields';

export type CourseSaveStatus = 'draft' | 'published';
export type CourseContentPayload = ReturnType<typeof courseUpdate>;

/**
 * The prefix holds the course's own community id, so a file uploaded for another community is
 * refused. Audio shares the lesson_media folder; only videos use a vod reference.
 */
function isOwnUpload({ communityId }: EditedCourse, type: string, reference: string): boolean {
  if (type === 'video') return /^vod:\/\/[\w-]+$/.test(reference);
  const purpose = type === 'file' ? 'lesson_file' : 'lesson_media';
  return reference.startsWith(`oss://communities/${communityId}/courses/${purpose}/`);
}

function checkLesson(
  course: EditedCourse,
  lesson: CourseDraftLesson,
  saved: CourseDraftLesson | undefined,
  isInPlace: boolean,
): void {
  const { type, contentUrl } = lesson;
  ensure(!saved || saved.type === type, '既有课时类型不能直接变更，请新增对应类型课时');
  ensure(hasTitleAndDuration(lesson), '课时名称或时长无效');
  ensure(saved || contentUrl === null, '新媒体课时请先保存草稿，再上传文件');
  // This looks at the edited lesson's own published flag, so marking a video without a file as
  // published is refused in a published course.
  ensure(
    type === 'article' || !fixedLesson(course, lesson) || contentUrl,
    '请先在草稿中完成媒体上传与处理，再发布课时',
  );
  ensure(
    contentUrl === null || contentUrl === saved?.contentUrl || isOwnUpload(course, type, contentUrl),
    '新课件必须使用当前社群私有上传结果',
  );
  if (saved && fixedLesson(course, saved)) {
    // Only what a request would carry is compared. The key, the sortOrder and a video's length
    // aren't in lessonFields, so a difference in them doesn't count as a change.
    ensure(
      isInPlace && isSameJsonText(lessonFields(lesson), lessonFields(saved)),
      '既有媒体及已发布课时必须原位保留，不可覆盖或移动',
    );
  }
  ensure(hasItsBody(lesson), '图文课时正文须为 1 至 100000 字');
}

function checkChapters(course: EditedCourse, source: CourseDraftChapter[], chapters: CourseDraftChapter[]) {
  // Holds the saved objects themselves, not ids. The last check looks up the same objects, so
  // `source` must not be copied along the way.
  const seen = new Set<object>();
  /** The saved one that an edited one stands for; none for a new one. */
  function match<T extends { id?: string }>({ id }: T, among: T[], changed: string): T | undefined {
    if (!id) return undefined;
    const saved = among.find((item) => item.id === id);
    // Fails for an id that isn't among the candidates, and for one that was already used by an
    // earlier item.
    ensure(saved && !seen.has(saved), changed);
    seen.add(saved);
    return saved;
  }

  ensure(chapters.length <= MAX_CHAPTERS, '最多 50 个章节');
  chapters.forEach((chapter, position) => {
    ensure(isWholeChapter(chapter), '章节名称须为 1 至 160 字，每章需要 1 至 100 个课时');
    const origin = match(chapter, source, '课程章节已变化，请重新打开课程');
    if (origin && lockedChapterTitle(course, origin)) {
      ensure(chapter.title === origin.title, '已发布章节标题不可修改');
    }
    chapter.lessons.forEach((lesson, place) => {
      // The search covers only the chapter's own saved lessons, so a saved lesson can't move to
      // another chapter, nor into a new one.
      const saved = match(lesson, origin?.lessons ?? [], '课时已变化，请重新打开课程');
      checkLesson(course, lesson, saved, source[position]?.lessons[place] === saved);
    });
  });
  // The loop above sees only what is still there. A fixed lesson that was removed, alone or with
  // its chapter, shows up here as never matched.
  ensure(
    lessonsOf({ chapters: source }).every((lesson) => !fixedLesson(course, lesson) || seen.has(lesson)),
    '既有媒体及已发布课时必须原位保留，不可删除',
  );
}

/** The request that replaces a course's content. With "published" it also publishes every lesson. */
export function courseUpdate(
  course: EditedCourse,
  chapters: CourseDraftChapter[],
  fields?: CourseMetadataFields | null,
  status: CourseSaveStatus = 'draft',
) {
  checkChapters(course, courseDraft(course), chapters);
  const count = lessonsOf({ chapters }).length;
  ensure(status !== 'published' || count > 0, '课程发布前至少需要一个课时');
  // Used only when no fields are given: a plan of 3 with 4 lessons becomes 4. Given fields keep
  // their own count, which metadataPayload refuses if it is too low.
  const plannedLessonCount = Math.max(course.plannedLessonCount, count);
  return {
    ...metadataPayload(fields ?? courseMetadata({ ...course, plannedLessonCount }), course, count),
    status,
    expectedEditVersion: requireEditVersion(course),
    chapters: chapters.map(chapterFields),
  };
}
