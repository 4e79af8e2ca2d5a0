/*
 * Runs the refund client against a sandbox server and an in-memory store, then looks at the
 * requests sent and the text stored. The scenarios cover repeated submits, conflicts, lost
 * requests, altered receipts, damaged records and crashes. Most build a fresh `scene`, disturb it
 * through `faults`, the server's data or the stored values, and check what the client refuses or
 * sends. The end of the file feeds hand-made replies to the two readers.
 */
import { expect, test } from 'vitest';

import { type Life, surviveCrashes } from '../../../core/testing/crashes';
import { testReader } from '../../../core/testing/replies';
import { connectSandbox } from '../../../core/testing/sandbox';
import { createMemoryStore, setSecureStore, type StoredValues } from '../../../platform/secureStore.node';
import { courseRefundScene, DECIDE } from '../../testing/courseRefundReviews';
import { readCourseRefundQueue } from './courseRefundQueue';
import { readCourseRefundReview } from './courseRefundReview';
import { openCourseRefundManagement } from './openCourseRefundManagement';

const open = { current: () => true, readEnabled: () => true, writeEnabled: () => true };
/**
 * The spaces around the reason are deliberate: the first test expects the server to receive it
 * trimmed.
 */
const approval = { decision: 'approve', approvedDiamonds: 300, reason: ' 情况属实 ' } as const;
const rejection = { decision: 'reject', reason: '已学完' } as const;

/**
 * `values` is the map behind the store, so a test can read or damage records directly. `review` is
 * read once here and becomes outdated when a test changes `request` afterwards.
 */
async function scene() {
  const values: StoredValues = new Map();
  setSecureStore(createMemoryStore(values));
  const sandbox = connectSandbox();
  const made = courseRefundScene(sandbox.world);
  const client = openCourseRefundManagement({ ...made.session, ...open });
  return { ...sandbox, ...made, values, client, review: await client.review(made.request.id) };
}
type Scene = Awaited<ReturnType<typeof scene>>;

test('a second decision waits for the first and is refused; one on another request archives it', async () => {
  const { client, review, addRequest, values, sent } = await scene();
  // Not awaited, so the second submit is called while the first is still running. It has to wait,
  // then finds a record for the same request and is refused.
  const first = client.submit(review, approval, true);
  await expect(client.submit(review, approval, true)).rejects.toThrow(
    '已有原审核记录，请先查询原操作，不要重复提交',
  );
  expect((await first).request).toMatchObject({ approvedDiamonds: 300, decisionReason: '情况属实' });

  // One decision has been made, so the map holds a single text: the confirmed record, which must
  // reappear unchanged in the history.
  const [confirmed] = values.values();
  await client.submit(await client.review(addRequest().id), rejection, true);
  expect([...values].find(([key]) => key.includes('.history.'))?.[1]).toBe(confirmed);
  // The last part of the path is the request key, and two decisions must have used two of them.
  expect(new Set(sent(DECIDE).map(({ path }) => path.split('/').at(-1))).size).toBe(2);
});

test('after a conflict only a new confirmation goes out, under the same key', async () => {
  const { client, review, faults, request, values, sent } = await scene();
  faults.once(DECIDE, { refuse: 409 });
  await expect(client.submit(review, approval, true)).rejects.toMatchObject({ status: 409 });
  // The lookup finds nothing, and the conflict phase then stops the retry before anything is
  // posted.
  await expect(client.retryOriginal(true)).rejects.toThrow('原审核版本已变化，请重新核对后确认');
  // Changes the refundable amount on the server, so the review read at the start no longer equals
  // a fresh one.
  request.purchase.refundedDiamonds += 1;
  await expect(client.reconfirm(review, rejection, true)).rejects.toThrow(
    '审核条件再次变化，请重新读取后核对',
  );

  // The decision may change from approval to rejection here, because a reconfirmation builds a new
  // body from the fresh review.
  await client.reconfirm((await client.prepareReconfirmation()).result, rejection, true);
  expect(await client.pending()).toMatchObject({ phase: 'confirmed', attempt: 1, body: rejection });
  // The archive ends in `.0`, the number of the refused attempt, while the live record has moved
  // on to 1.
  expect([...values].find(([key]) => /\.attempt\.\w+\.0$/.test(key))?.[1]).toContain('"phase":"conflict"');
  // Equal paths show that both sends carried the same request key.
  const [before, after] = sent(DECIDE);
  expect(after?.path).toBe(before?.path);
});

// Lost after taking effect, the decision is found by the lookup and one send is enough. Lost
// before, the lookup finds nothing and the same decision goes out a second time.
test.each([
  ['after', 1],
  ['before', 2],
] as const)('a retry of a request lost %s it took effect makes %i in all', async (lost, sends) => {
  const { client, review, faults, request, sent } = await scene();
  faults.once(DECIDE, { lost });
  await expect(client.submit(review, approval, true)).rejects.toMatchObject({ kind: 'network' });
  await client.retryOriginal(true);
  // 300 and not 600: the diamonds were returned once in either case.
  expect(request.purchase.refundedDiamonds).toBe(300);
  expect(sent(DECIDE)).toHaveLength(sends);
  expect(new Set(sent(DECIDE).map(({ path, body }) => path + JSON.stringify(body))).size).toBe(1);
});

// The server did act here, but its receipt does not prove this decision, so `terminal` throws
// before the result is stored.
test.each([
  ['request.decisionReason', '别的理由', '审核回执与原操作不一致，请保留原记录'],
  ['remainingDiamonds', 99_999, '回执的可退钻数与原审核不一致'],
])('a receipt with another %s leaves the record pending', async (change, to, sentence) => {
  const { client, review, faults } = await scene();
  faults.once(DECIDE, { change, to });
  await expect(client.submit(review, approval, true)).rejects.toThrow(sentence);
  expect((await client.pending())?.phase).toBe('pending');
});

// An amount of 0 fails the input check, 1001 and 300 out of 299 exceed the limit, and revision 2
// counts as already decided. The last two cases show up on asking the server: a purchase changed
// since the review was read, and a session that belongs to another account.
test.each<[string, approvedDiamonds: number, arrange?: (scene: Scene) => unknown]>([
  ['课程退钻记录无法确认，请保留原审核记录', 0],
  ['批准数量超过当前申请或可退钻数，请重新核对', 1001],
  ['批准数量超过当前申请或可退钻数，请重新核对', 300, ({ review }) => (review.remainingDiamonds = 299)],
  ['此申请已处理，请查询原审核结果', 300, ({ review }) => (review.revision = 2)],
  [
    '申请、可退钻数或审核权限已变化，请重新查看后确认',
    300,
    ({ request }) => (request.purchase.refundedDiamonds = 1),
  ],
  [
    '当前账号未确认，请重新登录后查询',
    300,
    ({ faults }) => faults.once('GET /auth/me', { change: 'id', to: 'other' }),
  ],
])('%s: %i diamonds are neither recorded nor sent', async (sentence, approvedDiamonds, arrange) => {
  const made = await scene();
  arrange?.(made);
  await expect(made.client.submit(made.review, { ...approval, approvedDiamonds }, true)).rejects.toThrow(
    sentence,
  );
  // Checks both sides, since a record left behind would block the next submit.
  expect([made.sent('POST'), made.values.size]).toEqual([[], 0]);
});

test('a record whose body is in another order blocks and stays', async () => {
  const { client, review, values } = await scene();
  await client.submit(review, rejection, true);
  const [key, text] = [...values][0]!;
  // Swaps two fields without changing a value. The reader compares the body as text, so order
  // alone makes the record unreadable.
  const damaged = text!.replace(
    '"reason":"已学完","decision":"reject"',
    '"decision":"reject","reason":"已学完"',
  );
  values.set(key, damaged);
  await expect(client.recover()).rejects.toThrow('课程退钻记录无法确认，请保留原审核记录');
  expect(values.get(key)).toBe(damaged);
});

/**
 * The import runs when a life starts, not when this module loads.
 */
async function clientIn({ sandbox }: Life) {
  const { session, request } = courseRefundScene(sandbox.world);
  const { openCourseRefundManagement: openAfresh } = await import('./openCourseRefundManagement');
  return { client: openAfresh({ ...session, ...open }), request };
}

test('a decision survives a crash anywhere', () =>
  surviveCrashes({
    async write(life) {
      const { client, request } = await clientIn(life);
      await client.submit(await client.review(request.id), approval, true);
    },
    // Tells apart the three states a crash may leave: no record, a record the server does not
    // know, and a proved result.
    async restart(life) {
      const answer = await (await clientIn(life)).client.recover();
      if (!answer) return 'nothing';
      return answer.result ? 'done' : 'pending';
    },
    // The server refuses a second decision, so count the keys that were tried.
    effects: ({ world, sent }) =>
      world.courseRefundDecisions.size && new Set(sent(DECIDE).map(({ path }) => path)).size,
  }));

/**
 * One id stands for the request, course, community and purchase, as the readers check its form and
 * not what it refers to.
 */
const id = '0b8f2c1e-7a53-4d0e-9c65-2f1d3a4b5c61';
const item = {
  kind: 'course_diamond_refund_request',
  id,
  courseId: id,
  requestedDiamonds: 3,
  status: 'pending',
  createdAt: '2026-05-01T08:00:00Z',
};
const undecided = {
  approvedDiamonds: null,
  decisionReason: null,
  decidedAt: null,
  executedAt: null,
  refund: null,
};
/**
 * The numbers fit together: 21 requests at 10 a page make 3 pages, and the third holds the 1 item
 * listed.
 */
const queue = {
  kind: 'course_diamond_refund_queue',
  communityId: id,
  medium: 'diamond',
  status: 'pending',
  items: [{ ...item, courseTitle: '种菜' }],
  total: 21,
  page: 3,
  pageSize: 10,
  pageCount: 3,
};
/**
 * Asks for page 5 of 3, so the reply's page 3 is accepted as the last one.
 */
const readFifthPage = (reply: unknown) =>
  readCourseRefundQueue(reply, { communityId: id, status: 'pending', page: 5 });

testReader('the queue of requests', readFifthPage, queue);
testReader('a request under review', (reply) => readCourseRefundReview(reply, id), {
  request: { ...item, ...undecided, courseDiamondPurchaseId: id, reason: '买错了' },
  expectedVersion: 'a'.repeat(64),
  revision: 1,
  authorizationVersion: 1,
  remainingDiamonds: 9,
});

// Each change breaks the sums: page 5 lies behind the end, 22 requests would leave 2 items on page
// 3, and 21 do not fill a fourth page.
test.each([{ page: 5 }, { total: 22 }, { pageCount: 4 }])('a last page with %j is refused', (wrong) => {
  expect(() => readFifthPage({ ...queue, ...wrong })).toThrow('课程退钻记录无法确认，请保留原审核记录');
});
