import { expect, test } from 'vitest';

import { testReader } from '../core/testing/replies';
import { readCourse, readCourseDirectory } from './course';
import { readCourseReview } from './detail/courseReview';
import { studiedLessons } from './detail/studiedLessons';
import { readCourseDiamondEntitlement } from './entitlement/courseEntitlement';
import { readOwnedCourseEntitlement } from './entitlement/ownedEntitlement';
import { formatAndroidVideoDuration } from './videoDuration';

const id = '0b8f2c1e-7a53-4d0e-9c65-2f1d3a4b5c6d';
const other = '7d1e4a90-3b2c-4f58-8a61-9e0c5b7d2f34';

const lesson = { id: other, title: 'a', type: 'video', durationSeconds: 5, preview: true, published: true };
const article = { ...lesson, type: 'article', articleBody: 'b' };
const course = { id, title: 'a', communityId: other, priceMinor: 0 };
const directory = [{ title: 'a', lessons: [article, lesson] }];
const readLessons = (reply: unknown) => readCourseDirectory(readCourse(reply, id));
testReader('a course', readLessons, { ...course, chapters: directory }, course);

const review = { id, nickname: 'a', rating: 5, body: '', createdAt: '2026-05-01T08:00:00Z' };
testReader('a review', readCourseReview, review, null);

const entitlement = {
  id: other,
  courseId: id,
  source: 'redemption',
  active: true,
  accessAllowed: true,
  accessReason: '',
  startsAt: '2026-05-01T08:00:00Z',
  expiresAt: '2026-06-01T08:00:00Z',
  progressPercent: 12.5,
};
const endless = { ...entitlement, expiresAt: null };
testReader('an entitlement', (reply) => readCourseDiamondEntitlement(reply, id), entitlement, endless);
testReader(
  'the entitlement among a learner’s courses',
  (reply) => readOwnedCourseEntitlement(reply, id),
  [{ course: { id }, entitlement }],
  [{ course: { id }, entitlement: endless }],
  [],
);

test('only lessons with something done in them count as studied', () => {
  const records = [
    null,
    { lessonId: 'a', positionSeconds: 0, completed: false },
    { lessonId: 'b', positionSeconds: 9 },
    { lessonId: 'c', positionSeconds: 0, completed: true },
    { completed: true },
  ];
  expect(studiedLessons(records)).toEqual(['b', 'c']);
});

test.each([
  ['active and open', {}, true],
  ['over', { active: false }, false],
  ['closed', { accessAllowed: false }, false],
])('a course whose entitlement is %s', (_, change, isOwned) => {
  const courses = [{ course: { id: id.toUpperCase() }, entitlement: { ...entitlement, ...change } }];
  expect(readOwnedCourseEntitlement(courses, id) !== null).toBe(isOwned);
});

test.each([
  [61.2, '1分2秒'],
  [0.4, '0分1秒'],
  [3600, '60分0秒'],
  [0, '时长识别中'],
  [Number.POSITIVE_INFINITY, '时长识别中'],
  ['60', '时长识别中'],
])('a video of %s seconds is %s long', (seconds, text) => {
  expect(formatAndroidVideoDuration(seconds)).toBe(text);
});
