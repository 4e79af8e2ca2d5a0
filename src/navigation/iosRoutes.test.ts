/*
 * Checks that a purchase entry is read back as its course, that near misses such as 'C|purchase|x'
 * stay plain course ids, and that unusable ids are refused.
 */
import { expect, test } from 'vitest';

import { iosCoursePurchaseEntry, readIOSCourseDetailEntry } from './iosRoutes';

test.each([
  [iosCoursePurchaseEntry('C'), 'C', true],
  ['C', 'C', false],
  ['C|purchase|x', 'C|purchase|x', false],
  ['|purchase', '|purchase', false],
])('the course entry %s', (entityId, courseId, purchaseRequested) => {
  expect(readIOSCourseDetailEntry(entityId)).toEqual({ courseId, purchaseRequested });
});

test.each(['', 'C|L'])('%j is no course to buy', (id) => {
  expect(() => iosCoursePurchaseEntry(id)).toThrow('课程购买入口尚未确认');
});
