import { expect, test, vi } from 'vitest';

import { apiRequest } from '../../core/api';
import { UserInputError } from '../../core/messages/inputErrors';
import { testReader } from '../../core/testing/replies';
import { connectSandbox } from '../../core/testing/sandbox';
import { createAndroidMyCoursesClient } from './createAndroidMyCoursesClient';
import { androidMyCourseAction, readAndroidMyCourse } from './myCourse';

const id = '0b8f2c1e-7a53-4d0e-9c65-2f1d3a4b5c6d';
const communityId = '7d1e4a90-3b2c-4f58-8a61-9e0c5b7d2f34';
const item = {
  course: { id, communityId, title: 'a', description: '' },
  entitlement: {
    id: communityId,
    courseId: id,
    source: 'standalone_purchase',
    active: true,
    accessAllowed: false,
    accessReason: '社群成员关系已失效',
    startsAt: '2026-05-01T08:00:00Z',
    expiresAt: null,
    progressPercent: 0,
  },
  learningCount: 2,
  lastLearnedAt: '2026-05-02T08:00:00Z',
  hasUpdates: false,
};
const ending = { ...item.entitlement, expiresAt: '2026-06-01T08:00:00Z' };
testReader('a course of a learner', readAndroidMyCourse, item, {
  ...item,
  entitlement: ending,
  lastLearnedAt: null,
});

test.each([
  [{ accessAllowed: true }, '继续学习', id],
  [{}, '查看所属社群', communityId],
  [{ source: 'trial' }, '核对课程权益', id],
  [{ accessReason: '课程权益已到期' }, '核对课程权益', id],
])('an entitlement with %o leads on by %s', (change, title, target) => {
  const course = readAndroidMyCourse({ ...item, entitlement: { ...item.entitlement, ...change } });
  expect(androidMyCourseAction(course)).toMatchObject({ title, id: target });
});

async function open() {
  const sandbox = connectSandbox();
  const onSessionExpired = vi.fn();
  const context = { token: await sandbox.signIn(), request: apiRequest, isCurrent: () => true };
  const client = createAndroidMyCoursesClient({ ...context, onSessionExpired });
  return { ...sandbox, client, onSessionExpired };
}

test('a learner reads their courses page by page, and hears of an expired session', async () => {
  const { client, faults, onSessionExpired } = await open();
  const pages = [await client.page(1, 2), await client.page(2, 2)];
  expect(pages.flatMap(({ items }) => items)).toContainEqual(
    expect.objectContaining({ title: '阳台种菜第一年', learningCount: 5 }),
  );
  faults.once('GET /me/courses/page', { refuse: 401 });
  await expect(client.page(1, 2)).rejects.toMatchObject({ status: 401 });
  expect(onSessionExpired).toHaveBeenCalledOnce();
});

test.each([
  ['items.0.entitlement', null, '课程权益尚未确认，请稍后刷新核对'],
  ['items.0.entitlement.courseId', id, '课程权益尚未确认，请稍后刷新核对'],
  ['items.0.entitlement.active', false, '课程记录暂不完整，请重新加载'],
  ['page', 2, '课程列表暂时不完整，请重新加载'],
])('a page whose %s is %s is refused', async (change, to, sentence) => {
  const { client, faults } = await open();
  faults.once('GET /me/courses/page', { change, to });
  await expect(client.page(1, 10)).rejects.toStrictEqual(new UserInputError(sentence));
});
