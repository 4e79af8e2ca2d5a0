/*
 * Checks both course list readers on well-formed replies, then the ways in which a page can
 * contradict itself or the request.
 */
import { expect, test } from 'vitest';

import { testReader } from '../../core/testing/replies';
import { readCoursePage } from './readCoursePage';
import { readOperatedCourses } from './readOperatedCourses';

const ID = '3f2b8a10-5c4d-4e6f-8a7b-9c0d1e2f3a4b';
const counts = { priceMinor: 1990, lessonCount: 3, learnerCount: 8 };
const course = { id: ID, communityId: ID, title: '慢读', status: 'draft', saleStatus: 'on_sale', ...counts };
const page = { items: [course], total: 1, page: 1, pageSize: 20 };
const readPage = (reply: unknown) => readCoursePage(reply, ID, 1, 20);

testReader('a page of managed courses', readPage, page);
testReader('the courses of a community', readOperatedCourses, [
  { ...course, settlementReadiness: 'observing' },
]);

// Each change breaks one rule: items missing from a first page, a repeated id, a foreign
// community, and page 2 where page 1 was asked for.
test.each([
  { items: [], total: 3 },
  { items: [course, course], total: 2 },
  { items: [{ ...course, communityId: 'another' }] },
  { page: 2 },
])('a page with %j is refused', (changes) => {
  expect(() => readPage({ ...page, ...changes })).toThrow('课程列表暂不完整，请重新加载');
});
