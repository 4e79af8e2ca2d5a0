import { expect, test } from 'vitest';

import { createSandbox } from '../../../../sandbox/sandbox';
import { managedCourseView } from '../../../../sandbox/world/courses';
import { type CourseContentDraft, courseContentDraft, newLessonDraft } from '../courseContentDraft';
import { courseDraftPreview, courseLessonPreviewDetails } from './courseDraftPreview';

const course = managedCourseView(createSandbox().world.courses.titled('慢读一首诗'));

test.each<[Partial<CourseContentDraft>, string]>([
  [{}, '¥0.00'],
  [{ price: '1' }, '价格待核对'],
  [{ validityDays: '030' }, '30 天'],
  [{ validityDays: ' 30' }, '有效天数待核对'],
  [{ deliveryDueAt: '2026-12-31 12:00 ' }, '2026-12-31 12:00（设备本地时间）'],
  [{ deliveryDueAt: '2026-02-30 12:00' }, '时间待核对'],
  [{ plannedLessonCount: '5001' }, '已编辑 8 节 · 计划数待核对'],
  [{ coverUrl: 'oss://communities/a/b.png' }, '封面：已关联私有封面，预览地址待提供'],
  [{ coverUrl: 'https://127.0.0.1/a.png' }, '封面：地址待核对'],
])('a published course with %j shows %s', (changes, shown) => {
  const { details, coverUri, coverNotice } = courseDraftPreview(course, {
    ...courseContentDraft(course),
    ...changes,
  });
  expect([coverUri ?? coverNotice, ...details.map(({ value }) => value)]).toContain(shown);
});

test.each([
  ['125', '2分5秒'],
  ['86401', '待核对'],
  ['', '待核对'],
])('a lesson of "%s" seconds lasts %s', (durationSeconds, shown) => {
  expect(courseLessonPreviewDetails({ ...newLessonDraft('audio'), durationSeconds }, null)[0]?.value).toBe(
    shown,
  );
});
