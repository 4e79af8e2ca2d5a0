/*
 * Tests the learner page at two levels: the reader on handmade replies, and the client on a
 * simulated course. The reader cases start from a valid learner and break one thing at a time, so
 * the expected sentence points to the rule that failed. The client cases cover a page beyond the
 * end, refused requests and a right lost in mid-request.
 */
import { expect, test, vi } from 'vitest';

import { testReader } from '../../../core/testing/replies';
import { runningCourse } from '../../testing/runningCourse';
import { readAndroidCourseLearnerPage } from './courseLearnerPage';
import { createCourseLearnerPageClient } from './createCourseLearnerPageClient';

/**
 * Repeats one digit to fill the first group, so ids sort by that digit: id('a') comes before
 * id('b').
 */
const id = (digit: string) => `${digit.repeat(8)}-0000-4000-8000-000000000000`;
const [courseId, communityId, at] = [id('1'), id('2'), '2026-03-01T08:00:00Z'];
/**
 * Carries the same userId and courseId as the learner below, since a review that belongs to
 * someone else is refused.
 */
const review = { id: id('3'), courseId, userId: id('a'), nickname: '周', rating: 5, body: '', createdAt: at };
/**
 * Sits on the edges of what is allowed: fractional seconds, an empty blockReason and an empty
 * review body must all pass.
 */
const learner = {
  userId: id('a'),
  publicId: 'ZTV1',
  nickname: '周',
  entitlementSources: ['trial'],
  entitlementStartsAt: at,
  entitlementExpiresAt: at,
  accessActive: true,
  lessonCount: 3,
  completedLessons: 1,
  progressPercent: 33,
  accumulatedSeconds: 1.5,
  suspiciousEventCount: 0,
  lastLearnedAt: at,
  review,
  blocked: true,
  blockReason: '',
  blockedAt: at,
};
/**
 * The nullable fields are all null here, though blocked stays true: a block without reason or time
 * is still a valid record.
 */
const bare = {
  ...learner,
  entitlementExpiresAt: null,
  lastLearnedAt: null,
  review: null,
  blockReason: null,
  blockedAt: null,
};
/**
 * Total follows from the items, so a case that changes a learner doesn't upset the counts as well.
 */
const pageOf = (...items: object[]) => ({
  courseId,
  communityId,
  items,
  total: items.length,
  page: 1,
  pageSize: 10,
  pageCount: 1,
});
const read = (reply: unknown) => readAndroidCourseLearnerPage(reply, courseId, communityId, 1, 10);

testReader('a page of learners', read, pageOf(learner), pageOf(bare));

const INCOMPLETE = '学员信息暂不完整，请刷新后重试。';
const DISORDERED = '学员顺序或记录重复，请刷新当前页';

// The id cases build on bare because its review is null; with a review, a changed userId would
// break the ownership rule first. In the last row id('A') and id('a') are equal in lower case, so
// the order isn't strictly ascending.
test.each([
  ['another size', { ...pageOf(learner), pageSize: 20 }, INCOMPLETE],
  ['another course', { ...pageOf(bare), courseId: id('9') }, INCOMPLETE],
  ['too few learners', { ...pageOf(learner), total: 2 }, INCOMPLETE],
  ['a source twice', pageOf({ ...learner, entitlementSources: ['trial', 'trial'] }), INCOMPLETE],
  ['no review key', pageOf({ ...learner, review: undefined }), INCOMPLETE],
  ["someone else's review", pageOf({ ...learner, userId: id('b') }), INCOMPLETE],
  ['more lessons done than there are', pageOf({ ...learner, completedLessons: 4 }), INCOMPLETE],
  ['an odd id', pageOf({ ...bare, userId: 'u1' }), '内容标识无效，请重新进入'],
  ['descending ids', pageOf({ ...bare, userId: id('b') }, bare), DISORDERED],
  ['one id in two cases', pageOf({ ...bare, userId: id('A') }, bare), DISORDERED],
])('a page with %s is refused', (_, reply, sentence) => {
  expect(() => read(reply)).toThrow(sentence);
});

test('a page behind the end is the last one', async () => {
  const { context } = await runningCourse();
  // With 23 learners at 10 a page, page 7 doesn't exist. The answer is page 3, which holds the
  // remaining 3.
  const { items, ...counts } = await createCourseLearnerPageClient(context).page(7);
  expect(counts).toMatchObject({ page: 3, pageCount: 3, total: 23 });
  expect(items).toHaveLength(3);
});

// 401 and 403 share a sentence, but 401 alone reports the session as expired.
test.each([
  [401, '登录或课程管理权限已变化，请重新进入', 1],
  [403, '登录或课程管理权限已变化，请重新进入', 0],
  [409, '学员列表已变化，请刷新当前页', 0],
])('status %i has its sentence', async (status, sentence, signOuts) => {
  const { context, faults } = await runningCourse();
  const onSessionExpired = vi.fn();
  faults.once('GET /courses/{id}/learners/page', { refuse: status });
  await expect(createCourseLearnerPageClient({ ...context, onSessionExpired }).page()).rejects.toThrow(
    sentence,
  );
  expect(onSessionExpired).toHaveBeenCalledTimes(signOuts);
});

test('a right that is lost while the page is on its way hides the page', async () => {
  const { context, faults, sent } = await runningCourse();
  const answer = faults.hold('GET /courses/{id}/learners/page');
  const page = createCourseLearnerPageClient(context).page();
  // Waits until the page request is out, so the changed rights meet the check after it and not the
  // one before.
  await expect.poll(() => sent('GET /courses/{id}/learners/page')).toHaveLength(1);
  faults.once('GET /account/access-context', { change: 'currentCommunity.capabilities', to: [] });
  answer();
  await expect(page).rejects.toThrow('课程管理身份已变化，请返回原社群核对');
});
