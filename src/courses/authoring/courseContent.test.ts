import { expect, onTestFinished, test, vi } from 'vitest';

import {
  type CourseContentDraft,
  courseContentDraft,
  type LessonDraft,
  newChapterDraft,
  newLessonDraft,
} from './courseContentDraft';
import { courseContentPayload } from './courseContentPayload';
import { courseDeadlineDisplay, courseDeadlineInput } from './courseDeadline';
import { courseMediaReference } from './courseMediaReference';
import { coursePriceDisplay, coursePriceInput } from './coursePrice';
import type { ManagedCourse, ManagedLesson } from './managedCourse';
import { samePayload } from './samePayload';
import { assertAndroidVideoDurationContract, savedAndroidVideoDuration } from './videoDurationContract';

const id = (digit: number) => `0000000${digit}-0000-4000-8000-000000000000`;
const common = { chapterId: id(2), preview: false, sortOrder: 0 };
const video: ManagedLesson = {
  ...common,
  id: id(3),
  title: '开场',
  type: 'video',
  durationSeconds: 124.01,
  published: true,
  contentUrl: 'vod://a',
};
const article: ManagedLesson = {
  ...common,
  id: id(4),
  title: '讲义',
  type: 'article',
  durationSeconds: 0,
  published: false,
  articleBody: null,
};
const published: ManagedCourse = {
  id: id(0),
  communityId: id(1),
  status: 'published',
  saleStatus: 'on_sale',
  updatedAt: '2026-01-01T00:00:00Z',
  editVersion: 'a'.repeat(64),
  title: '慢读',
  description: '一首诗',
  category: '文学',
  priceMinor: 1250,
  deliveryDueAt: '2026-12-31T04:00:00.123Z',
  plannedLessonCount: 4,
  lessonCount: 2,
  chapters: [{ id: id(2), title: '第一章', sortOrder: 0, lessons: [video, article] }],
};
const unpublished: ManagedCourse = { ...published, status: 'draft' };

const untouched = courseContentDraft(published);
const [videoDraft, articleDraft] = untouched.chapters[0]!.lessons as [LessonDraft, LessonDraft];
const withLessons = (...lessons: LessonDraft[]) => ({ chapters: [{ ...untouched.chapters[0]!, lessons }] });
const payloadOf = (course: ManagedCourse, change: Partial<CourseContentDraft> = {}) =>
  courseContentPayload(course, { ...untouched, ...change });

test('a payload leaves out what is empty, new or the server’s own', () => {
  const flags = { preview: false, downloadAllowed: false };
  const added = { ...newLessonDraft(), articleBody: ' 正文 ' };
  expect(
    payloadOf(published, { validityDays: ' ', plannedLessonCount: '005', ...withLessons(videoDraft, added) }),
  ).toStrictEqual({
    expectedEditVersion: published.editVersion,
    title: '慢读',
    description: '一首诗',
    category: '文学',
    priceMinor: 1250,
    deliveryDueAt: '2026-12-31T04:00:00.123Z',
    plannedLessonCount: 5,
    status: 'draft',
    chapters: [
      {
        id: id(2),
        title: '第一章',
        lessons: [
          { id: id(3), title: '开场', type: 'video', ...flags, contentUrl: 'vod://a' },
          { title: '新图文课时', type: 'article', durationSeconds: 0, ...flags, articleBody: '正文' },
        ],
      },
    ],
  });
});

const FROZEN = '已发布章节和课时不可修改、删除或移动，只能追加内容';

test.each<[string, ManagedCourse, Partial<CourseContentDraft>]>([
  ['当前课程状态不允许编辑，请先查看课程状态', { ...published, status: 'archived' }, {}],
  ['课程信息已变化，请重新加载', { ...unpublished, editVersion: null }, {}],
  ['暂时无法核对已发布课程，请重新加载后再编辑', { ...published, editVersion: undefined }, {}],
  [
    '课程编辑版本尚未确认，不能改价；当前输入仍保留',
    { ...unpublished, editVersion: undefined },
    { price: '1' },
  ],
  ['已发布课程价格保持锁定，不能通过内容编辑改价', published, { price: '1', title: '' }],
  ['须填写范围内整数', unpublished, { validityDays: ' 30' }],
  ['须填写范围内整数', unpublished, withLessons({ ...articleDraft, durationSeconds: '86401' })],
  ['最多50章', unpublished, { chapters: Array.from({ length: 51 }, newChapterDraft) }],
  ['请检查课程、章节标题与内容长度', unpublished, { title: ' 慢 ' }],
  ['每章须包含1至100节', unpublished, withLessons()],
  ['章节或课时已变化，请重新加载', unpublished, withLessons(articleDraft, articleDraft)],
  ['章节或课时已变化，请重新加载', unpublished, withLessons({ ...articleDraft, id: id(9) })],
  ['当前课时数不能超过计划总课时数', unpublished, { plannedLessonCount: '1' }],
  ['已发布课程保留原资料，只能追加未发布课时和增加计划课时数', published, { category: '诗歌' }],
  ['已发布课程计划课时数不能减少', published, { plannedLessonCount: '3' }],
  [FROZEN, published, withLessons(articleDraft, videoDraft)],
  [FROZEN, published, withLessons({ ...videoDraft, contentUrl: 'vod://b' })],
  [FROZEN, published, { chapters: [newChapterDraft(), ...untouched.chapters] }],
  [FROZEN, published, { chapters: [] }],
])('%s (%#)', (sentence, course, change) => {
  expect(() => payloadOf(course, change)).toThrow(sentence);
});

test('the server holds what was sent if it has only added ids', () => {
  const held = payloadOf({ ...unpublished, editVersion: 'b'.repeat(64) });
  const isHeld = (change: Partial<CourseContentDraft>) => samePayload(held, payloadOf(unpublished, change));
  expect(isHeld(withLessons(videoDraft, { ...articleDraft, id: undefined }))).toBe(true);
  expect(isHeld(withLessons(articleDraft, videoDraft))).toBe(false);
  expect(isHeld(withLessons(videoDraft))).toBe(false);
  expect(isHeld(withLessons(videoDraft, { ...articleDraft, articleBody: '新' }))).toBe(false);
  expect(isHeld({ validityDays: '30' })).toBe(false);
});

test('prices', () => {
  expect([' 12.5 ', '1000000.00'].map(coursePriceInput)).toEqual([1250, 100_000_000]);
  expect([0, 7, 123_456].map(coursePriceDisplay)).toEqual(['0.00', '0.07', '1234.56']);
  for (const text of ['1000000.01', '01', '1.234', '-1', ''])
    expect(() => coursePriceInput(text)).toThrow('最多两位小数');
});

test('deadlines are typed and shown in the phone’s time', () => {
  vi.stubEnv('TZ', 'America/New_York');
  onTestFinished(() => void vi.unstubAllEnvs());
  // A Chinese keyboard writes the wide colon.
  for (const text of ['2028-02-29 10:00', '2028-02-29 10：00'])
    expect(courseDeadlineInput(text)).toBe('2028-02-29T15:00:00.000Z');
  expect(courseDeadlineInput('2026-12-31T12:00:00+08:00')).toBe('2026-12-31T04:00:00.000Z');
  expect(['2026-12-31T04:00:59Z', '2026-1'].map(courseDeadlineDisplay)).toEqual([
    '2026-12-30 23:00',
    '2026-1',
  ]);
  for (const text of ['2026-02-29 10:00', '2026-03-08 02:30', '2026-12-31 12:00:00', '0050-01-01 00:00']) {
    expect(() => courseDeadlineInput(text)).toThrow('请填写有效交付时间');
  }
});

test('a course points only to what is public or its community’s own', () => {
  for (const text of ['', 'https://cdn.example/a.png', 'vod://a-1', 'oss://communities/c/讲义/a.pdf']) {
    expect(courseMediaReference(text, 'c')).toBe(text);
  }
  for (const text of [
    'vod://',
    'oss://communities/d/a',
    'oss://communities/c/../d/a',
    'oss://communities/c/a b',
    'oss://communities/c/a?b',
  ]) {
    expect(() => courseMediaReference(text, 'c')).toThrow('课件不属于当前社群，或暂时无法使用');
  }
  expect(() => courseMediaReference('https://127.0.0.1/a', 'c')).toThrow('上传授权地址不安全');
});

test('a video shows its saved length until it is replaced, and needs the duration service', () => {
  expect(savedAndroidVideoDuration({ ...videoDraft }, published)).toBe('2分5秒');
  expect(savedAndroidVideoDuration({ ...videoDraft, contentUrl: 'vod://b' }, published)).toBe('时长识别中');
  expect(() => assertAndroidVideoDurationContract(untouched, false)).toThrow('视频时长服务尚未就绪');
  expect(() => assertAndroidVideoDurationContract(withLessons(articleDraft), false)).not.toThrow();
  expect(() => assertAndroidVideoDurationContract(published)).not.toThrow();
});
