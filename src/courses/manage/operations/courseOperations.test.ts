/*
 * Drives the course operations client against a simulated course and checks what reaches the
 * server as well as what the caller gets back. The tests follow one write through its stages:
 * refused before sending, sent and confirmed, or sent with an outcome that stays open. In the last
 * case the client must stay shut for writes until a load succeeds. The end of the file feeds the
 * record reader directly, without a client.
 */
import { expect, test } from 'vitest';

import { testReader } from '../../../core/testing/replies';
import { unguardedRequest } from '../../../core/testing/unguardedRequest';
import { runningCourse } from '../../testing/runningCourse';
import type { CourseOperation } from './courseOperation';
import { readCourseOperations } from './courseOperationsRecord';
import { createCourseOperationsClient } from './createCourseOperationsClient';

const BLOCK = 'POST /courses/{id}/learners/{userId}/block';
const SALE = 'PATCH /courses/{id}/sale-status';
const offSale: CourseOperation = { kind: 'sale', from: 'on_sale', to: 'off_sale' };

/**
 * Without an argument the client may not submit a delivery, which is what the first refusal in the
 * table below relies on.
 */
async function open(mayDeliver = false) {
  const scene = await runningCourse();
  const { context, course, world, log } = scene;
  const client = createCourseOperationsClient(
    { ...context, request: unguardedRequest },
    course.communityId,
    course.id,
    mayDeliver,
  );
  // Reads are left out because the client reads rights and the record around every write, so the
  // whole log would never be empty.
  const writes = () => log.filter(({ method }) => method !== 'GET');
  return { ...scene, client, writes, learnerId: world.accounts.zhou.id };
}

test('each operation reaches the server and answers the course as it then stands', async () => {
  const { client, learnerId, world, course, sent } = await open(true);
  // Asks the simulated world itself, so a block is proved by its effect on zhou's lesson and not
  // by the client's own answer.
  const mayLearn = () =>
    world.learning.mayOpen(course, course.chapters[1]!.lessons[0]!, world.accounts.zhou, world.now());
  expect((await client.change(offSale)).course.saleStatus).toBe('off_sale');
  await client.change({ kind: 'block', learnerId, reason: '  转发课件 ' });
  // The reason goes out trimmed: two leading spaces and one trailing space are gone from the body.
  expect([sent(BLOCK)[0]?.body, mayLearn()]).toEqual([{ reason: '转发课件' }, false]);
  await client.change({ kind: 'unblock', learnerId });
  expect(mayLearn()).toBe(true);
  expect((await client.change({ kind: 'delivery' })).course.status).toBe('delivery_submitted');
  // The first delivery moved the course to delivery_submitted, so a second one fails with a
  // definite sentence instead of an open outcome.
  await expect(client.change({ kind: 'delivery' })).rejects.toThrow('当前课程不处于可提交交付状态');
});

// Each row fails before the write. For example, ' 吵 ' is one character once trimmed, below the
// minimum of 2, and the last row expects off_sale while the course is on_sale.
test.each<[string, (learnerId: string) => CourseOperation]>([
  ['当前构建未获准提交交付结算', () => ({ kind: 'delivery' })],
  ['限制学员须填写2至500字的原因', (learnerId) => ({ kind: 'block', learnerId, reason: ' 吵 ' })],
  ['内容标识无效，请重新进入', () => ({ kind: 'unblock', learnerId: '../x' })],
  ['学员状态已变化，请刷新后重新确认', (learnerId) => ({ kind: 'unblock', learnerId })],
  ['课程状态已变化，请刷新后重新确认上下架', () => ({ kind: 'sale', from: 'off_sale', to: 'on_sale' })],
])('nothing is sent and nothing is in doubt after "%s"', async (sentence, operationOn) => {
  const { client, learnerId, writes } = await open();
  await expect(client.change(operationOn(learnerId))).rejects.toThrow(sentence);
  expect([writes(), client.isUncertain()]).toEqual([[], false]);
});

test.each([
  ['is lost', { lost: 'after' }],
  ['is a 409', { refuse: 409 }],
  ['is empty', { answer: '' }],
  ['shows the old state', { change: 'saleStatus', to: 'on_sale' }],
  ['is about another community', { change: 'communityId', to: 'other' }],
] as const)('when the reply %s, no write goes out until the course has been read', async (_, fault) => {
  const { client, faults, writes } = await open();
  faults.once(SALE, fault);
  await expect(client.change(offSale)).rejects.toThrow('操作结果尚未确认，请刷新原记录；不会自动重复提交');
  // The load fails at the rights check, so it proves nothing about the sale. The doubt must
  // survive it, and the next change is still refused.
  faults.once('GET /account/access-context', { change: 'currentCommunity.capabilities', to: [] });
  await expect(client.load()).rejects.toThrow('当前账号或社群权限已变化，已停止课程操作');
  await expect(client.change(offSale)).rejects.toThrow('原操作结果未知，请先刷新核对后重新确认');
  expect(writes()).toHaveLength(1);
  await client.load();
  expect(client.isUncertain()).toBe(false);
});

test('a reply that says "done" counts only if the read after it agrees, and nothing runs beside a write', async () => {
  const { client, faults, course, sent } = await open();
  const answer = faults.hold(SALE);
  const changing = client.change(offSale);
  // Waits until the server has applied the write while its reply is held back, so the client is
  // certainly busy for the two calls that follow.
  await expect.poll(() => course.saleStatus).toBe('off_sale');
  await expect(client.change(offSale)).rejects.toThrow('正在处理原操作，请勿重复提交');
  await expect(client.load()).rejects.toThrow('操作尚未结束，请勿并行刷新');
  // The held reply still says off_sale, but the read that follows it will find on_sale. The change
  // must then end as unconfirmed, without a second write.
  course.saleStatus = 'on_sale';
  answer();
  await expect(changing).rejects.toThrow('操作结果尚未确认');
  expect(sent(SALE)).toHaveLength(1);
});

const course = { id: 'c', communityId: 'm', status: 'published', saleStatus: 'on_sale' };
const learner = { userId: 'u', nickname: '周一宁', progressPercent: 40, blocked: true, blockReason: '转发' };
// The second reply has no counts and a learner without fields; neither is a ground for refusal.
testReader(
  'course operations',
  (reply) => readCourseOperations(reply, 'c', 'm'),
  { course, activeLearnerCount: 1, completedLearnerCount: 0, completionPercent: 0, learners: [learner] },
  { course, learners: [{}] },
);
