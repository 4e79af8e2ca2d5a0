import { expect, test } from 'vitest';

import { apiRequest } from '../../core/api';
import { securePostDraftStorage as storage } from '../../core/session/sessionStorage';
import { type Life, surviveCrashes } from '../../core/testing/crashes';
import { testReader } from '../../core/testing/replies';
import { connectSandbox } from '../../core/testing/sandbox';
import { createMemoryStore, setSecureStore } from '../../platform/secureStore.node';
import { type CourseOwnReviewOptions, createCourseOwnReviewClient } from './createCourseOwnReviewClient';
import { courseReviewPayload, readCourseOwnReview } from './ownReview';

const POST = 'POST /courses/{id}/reviews';
const draft = { rating: '4', body: ' 讲得很细 ' };
const open = { readOwnEnabled: true, allowSubmit: true, isCurrent: () => true };

async function start() {
  setSecureStore(createMemoryStore());
  const sandbox = connectSandbox();
  const { accounts, courses } = sandbox.world;
  const reviewer = { accountId: accounts.lin.id, courseId: courses.titled('阳台种菜第一年').id };
  const token = await sandbox.signIn();
  const clientWith = (more?: Partial<CourseOwnReviewOptions>) =>
    createCourseOwnReviewClient({ ...reviewer, ...open, token, storage, request: apiRequest, ...more });
  const key = `course-review.v1.${reviewer.accountId}.${reviewer.courseId}`;
  const store = (more: object) =>
    storage.write(
      key,
      JSON.stringify({ version: 1, ...reviewer, phase: 'draft', draft, postId: null, ...more }),
    );
  return { ...sandbox, client: clientWith(), clientWith, store, stored: () => storage.read(key) };
}

const id = '0b8f2c1e-7a53-4d0e-9c65-2f1d3a4b5c6d';
const at = '2026-05-01T08:00:00Z';
const review = { id, courseId: 'c', userId: 'u', nickname: '', rating: 5, body: '好', createdAt: at };
const hidden = { ...review, status: 'hidden', decidedAt: at };
const read = (reply: unknown) => readCourseOwnReview(reply, { accountId: 'u', courseId: 'c' });
testReader('the own review', read, hidden, { ...hidden, decidedAt: null }, null);

test.each([
  [undefined, '评价信息暂不完整，请重新读取'],
  [{ ...hidden, status: 'gone', userId: 'other' }, '评价状态暂无法确认，请稍后重试'],
  [{ ...hidden, id: 'x', userId: 'other' }, '评价记录归属或内容不一致，请重新读取'],
  [{ ...hidden, id: 'x' }, '内容标识无效，请重新进入'],
  [{ ...review, status: 'hidden' }, '评价时间暂不完整，请重新读取'],
])('review %# is refused', (reply, sentence) => {
  expect(() => read(reply)).toThrow(sentence);
});

test.each([{ rating: '0' }, { rating: '6' }, { rating: '05' }, { body: ' ' }])('%o is no review', (wrong) => {
  expect(() => courseReviewPayload({ ...draft, ...wrong })).toThrow('请选择1至5分，并填写不超过2000字的评价');
});

test.each([{ more: 1 }, { version: 2 }, { phase: 'acknowledged' }, { postId: id }, { accountId: 'other' }])(
  'a record with %o blocks and stays',
  async (damage) => {
    const { client, store, stored } = await start();
    await store(damage);
    const before = await stored();
    for (const operation of [client.load, client.restoreLocal, client.saveDraft, client.submit]) {
      await expect(operation(draft)).rejects.toThrow('本机评价记录无法核对，原内容已保留，请不要重复提交');
    }
    expect(await stored()).toBe(before);
  },
);

test('a review whose reply was lost is settled by reading, and compared with what was sent', async () => {
  const { client, faults, sent, stored } = await start();
  faults.once(POST, { lost: 'after' });
  expect(await client.submit(draft)).toMatchObject({ kind: 'pending', draft });
  await expect(client.saveDraft(draft)).rejects.toThrow('原评价结果尚需核对，不能覆盖或重复提交');

  faults.once('GET /courses/{id}/reviews/mine', { change: 'body', to: '别的话' });
  expect(await client.load()).toMatchObject({ kind: 'conflict' });
  const { kind, receipt } = await client.submit({ rating: '1', body: '再发一次' });
  expect(kind).toBe('recorded');
  expect(JSON.parse((await stored())!)).toMatchObject({ phase: 'acknowledged', draft, postId: receipt!.id });
  faults.once('GET /courses/{id}/reviews/mine', { change: 'id', to: id });
  expect(await client.load()).toMatchObject({ kind: 'conflict' });
  expect(sent(POST).map(({ body }) => body)).toEqual([{ rating: 4, body: '讲得很细' }]);
});

test('a review that never left is a draft again', async () => {
  const { client, clientWith, sent } = await start();
  let isCurrent = true;
  const write = (key: string, text: string) => {
    if (text.includes('"pending"')) isCurrent = false;
    return storage.write(key, text);
  };
  const leaving = clientWith({ storage: { ...storage, write }, isCurrent: () => isCurrent });
  await expect(leaving.submit(draft)).rejects.toThrow('账号或课程已变化，请重新进入');
  expect(await client.load()).toMatchObject({ kind: 'empty', draft, maySubmit: true });
  expect(sent(POST)).toEqual([]);
});

test('nothing is sent while a switch is off or another operation runs', async () => {
  const { client, clientWith, sent } = await start();
  for (const off of [{ readOwnEnabled: false }, { allowSubmit: false }]) {
    await expect(clientWith(off).submit(draft)).rejects.toThrow('评价提交暂未开放，可先保存本机草稿');
  }
  const loading = client.load();
  await expect(clientWith().submit(draft)).rejects.toThrow('正在核对评价，请勿重复点击');
  await loading;
  expect(sent(POST)).toEqual([]);
});

async function clientOf({ sandbox, account, token }: Life) {
  return (await import('./createCourseOwnReviewClient')).createCourseOwnReviewClient({
    ...open,
    token,
    accountId: account.id,
    courseId: sandbox.world.courses.titled('阳台种菜第一年').id,
    storage: (await import('../../core/session/sessionStorage')).securePostDraftStorage,
    request: (await import('../../core/api')).apiRequest,
  });
}

test('a review survives a crash anywhere', () =>
  surviveCrashes({
    write: async (life) => (await clientOf(life)).submit(draft),
    async restart(life) {
      const { kind } = await (await clientOf(life)).load();
      if (kind === 'recorded') return 'done';
      return kind === 'empty' ? 'nothing' : 'pending';
    },
    // The server refuses a second review, so count what was tried once it has taken one.
    effects: ({ world, sent }) => (world.submittedReviews.length === 0 ? 0 : sent(POST).length),
  }));
