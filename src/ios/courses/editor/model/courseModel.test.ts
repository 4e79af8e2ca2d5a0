/*
 * Takes the course model through reading a saved course, building a request from edits and
 * checking what is read back, and also covers creating a course. Most cases are rows of a table
 * that hold a piece of the expected message, which shows which check refused the input. Moving a
 * check ahead of another in the model can therefore break a case even when the input is still
 * refused.
 */
import { describe, expect, test } from 'vitest';

import { moveItem } from '../../../../core/lists';
import type { CourseEditBase } from '../drafts/courseEditBase';
import { savedLesson, smallCourse } from '../testing/smallCourse';
import { assertSavedCourse } from './assertSavedCourse';
import { courseDraft, type CourseDraftChapter, newArticle, newLesson } from './courseDraft';
import { courseMetadata, metadataPayload } from './courseMetadata';
import { courseUpdate } from './courseUpdate';
import { createArticleCourse } from './createArticleCourse';

const draft = smallCourse();
const published = smallCourse({ status: 'published' });
/**
 * The course has a single chapter at position 0, so any other sortOrder puts it out of step.
 */
const withLessons = (lessons: ReturnType<typeof savedLesson>[], sortOrder = 0) =>
  smallCourse({ chapters: [{ id: 'h1', title: '开篇', sortOrder, lessons }] });
/**
 * newArticle starts with an empty body, which the checks refuse; one character is enough to pass.
 */
const written = (key: string) => ({ ...newArticle(key), articleBody: '文' });
/**
 * Without an id the chapter counts as new, whatever lessons are put in it.
 */
const newChapter = (...lessons: CourseDraftChapter['lessons']) => ({ key: 'new', title: '新', lessons });

describe('reading a course', () => {
  test.each([
    [smallCourse({ editVersion: 'A'.repeat(64) }), '安全编辑版本'],
    [smallCourse({ status: 'pending_review' }), '状态不允许编辑'],
    [withLessons([savedLesson('l', 0, { type: 'audio' })], 3), '章节顺序不连续'],
    [withLessons([savedLesson('l', 2, { type: 'file' })]), '课时顺序不连续'],
    [withLessons([savedLesson('l', 0, { contentUrl: undefined })]), '课时资料不完整'],
  ])('case %# is refused', (course, sentence) => {
    expect(() => courseDraft(course)).toThrow(sentence);
  });

  // The chapter stands at 3 instead of 0 and its lessons at 7 and 2. Sorting puts a (2) before b
  // (7), and the gaps don't matter for articles that may shift.
  test('articles may be out of step, and come in their order', () => {
    const [chapter] = courseDraft(withLessons([savedLesson('b', 7), savedLesson('a', 2)], 3));
    expect(chapter!.lessons.map(({ key }) => key)).toEqual(['a', 'b']);
  });
});

describe('the basic data', () => {
  // Lays the typed fields over the form text of the course, so nothing else differs from what is
  // saved. The 2 is the lesson count, which is why a plan of 1 is refused below.
  const payloadOf = (typed: object, course = draft) =>
    metadataPayload({ ...courseMetadata(course), ...typed }, course, 2);

  test.each([
    [{ price: '0.5' }, { priceMinor: 50 }],
    [{ price: '1000000' }, { priceMinor: 100_000_000 }],
    [
      { validityDays: '007', title: ' 读诗 ' },
      { validityDays: 7, title: '读诗' },
    ],
    [{ deliveryDueAt: '2026-12-01T18:00:00Z' }, { deliveryDueAt: '2026-12-01T18:00:00Z' }],
  ])('%j is sent as %j', (typed, sent) => expect(payloadOf(typed)).toMatchObject(sent));

  // Rows without a course use the draft. The last row gets past the comparison of locked fields,
  // because the plan is exempt from it, and covers the 2 lessons; it fails only because the saved
  // plan is higher.
  test.each<[object, string, CourseEditBase?]>([
    [{ title: ' 诗 ' }, '请填写课程名称'],
    [{ price: '01' }, '请输入有效价格'],
    [{ price: '1000000.01' }, '价格超过允许范围'],
    [{ validityDays: '3651' }, '有效期须为'],
    [{ plannedLessonCount: '1' }, '计划课时须覆盖'],
    [{ deliveryDueAt: '2026-12-01' }, 'ISO 日期'],
    [{ deliveryDueAt: '2026-12-01T18:00' }, '必须包含时区'],
    [{ coverUrl: 'http://a.example/b.png' }, '不接受任意外部链接'],
    [{ price: '10' }, '基本信息和价格不可修改', published],
    [{ plannedLessonCount: '2' }, '不可减少计划数', published],
  ])('%j is refused', (typed, sentence, course) => expect(() => payloadOf(typed, course)).toThrow(sentence));
});

describe('an update', () => {
  type Edit = (chapter: CourseDraftChapter, chapters: CourseDraftChapter[]) => unknown;
  // The edit changes its argument in place. courseDraft builds new chapters, lessons and arrays on
  // each call, so the courses shared by the cases stay as they are. With null for the fields, the
  // basic data comes from the course itself.
  function update(course: CourseEditBase, edit: Edit) {
    const chapters = courseDraft(course);
    edit(chapters[0]!, chapters);
    return courseUpdate(course, chapters, null, 'published');
  }

  // Putting a new chapter in front counts as moving, since the published lesson is no longer in
  // chapter 0. A lesson moved to a new chapter isn't found there, and pushing the same chapter
  // twice fails on its second match.
  test.each<[string, CourseEditBase, Edit]>([
    ['不可覆盖或移动', published, (one) => (one.lessons = moveItem(one.lessons, 0, 1))],
    ['不可覆盖或移动', published, (one) => (one.lessons[0]!.preview = true)],
    ['不可覆盖或移动', published, (_, all) => all.unshift(newChapter(written('n')))],
    ['不可删除', published, (one) => one.lessons.shift()],
    ['章节标题不可修改', published, (one) => (one.title = '别的')],
    ['请先在草稿中完成媒体上传', published, (one) => (one.lessons[1]!.published = true)],
    ['课时已变化', draft, (one, all) => all.push(newChapter(one.lessons.pop()!))],
    ['课程章节已变化', draft, (one, all) => all.push(one)],
    ['类型不能直接变更', draft, (one) => (one.lessons[1]!.type = 'file')],
    ['名称或时长无效', draft, (one) => (one.lessons[0]!.durationSeconds = -1)],
    [
      '私有上传结果',
      draft,
      (one) => (one.lessons[1]!.contentUrl = 'oss://communities/c2/courses/lesson_media/a'),
    ],
    ['请先保存草稿', draft, (one) => one.lessons.push({ ...newLesson('n', 'file'), contentUrl: 'x' })],
    ['正文须为', draft, (one) => one.lessons.push(newArticle('n'))],
    ['至少需要一个课时', draft, (_, all) => all.pop()],
  ])('%s, case %#', (sentence, course, edit) => expect(() => update(course, edit)).toThrow(sentence));

  // Both articles go behind the published lesson, so it keeps its place. The plan becomes the
  // larger of the saved plan and the new number of lessons.
  test('a published course can grow at its end, and its plan with it', () => {
    const grown = update(published, (one) => one.lessons.push(written('m'), written('n')));
    expect(grown.plannedLessonCount).toBe(4);
  });

  // A null sentence means that the change must be accepted: the due time is the same moment
  // written in another zone.
  test.each<[string | null, (saved: CourseEditBase) => unknown]>([
    [null, (saved) => (saved.deliveryDueAt = '2026-12-01T10:00:00.000Z')],
    ['课程保存目标状态', (saved) => (saved.coverUrl = 'https://a.example/b.png')],
    ['章节数量', (saved) => saved.chapters.pop()],
    ['章节保存结果', (saved) => saved.chapters[0]!.lessons.pop()],
    ['课时保存目标状态', (saved) => (saved.chapters[0]!.lessons[0]!.articleBody = '别的')],
    ['课时发布状态', (saved) => (saved.chapters[0]!.lessons[1]!.published = true)],
  ])('what is read back: %s', (sentence, change) => {
    // The deep copy keeps the change out of `before`, from which the request is built. That
    // request has the default status of draft, so the second lesson, unpublished before, must not
    // come back published.
    const before = smallCourse({ status: 'published', deliveryDueAt: '2026-12-01T18:00:00+08:00' });
    const saved = structuredClone(before);
    change(saved);
    const check = expect(() => assertSavedCourse(courseUpdate(before, courseDraft(before)), saved, before));
    if (sentence) check.toThrow(sentence);
    else check.not.toThrow();
  });
});

// The second row has a body, so only its id can be the reason. The third has no id, and fails on
// its empty body.
test.each([
  [[newChapter()], '每章需要'],
  [[newChapter({ ...written('n'), id: 'l1' })], '只支持未发布课时'],
  [[newChapter(newArticle('n'))], '请完整填写'],
])('a new course is refused, case %#', (chapters, sentence) => {
  expect(() => createArticleCourse({ title: '读诗', description: '读', price: '0' }, chapters)).toThrow(
    sentence,
  );
});
