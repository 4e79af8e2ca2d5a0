/*
 * Drives the diamond purchase client against a sandbox server, through quote, debit, receipt,
 * refund and closure. `open` gives a test a new in-memory store, a signed-in buyer and a client;
 * the test then alters the server's world, the next reply or the stored text. What counts is the
 * sentence shown, the requests sent and the records left. The rule behind most cases is that an
 * unclear result keeps the record and leads to no second debit.
 */
import { expect, test } from 'vitest';

import type { Sandbox } from '../../../../sandbox/sandbox';
import { idOf } from '../../../../sandbox/ids';
import { apiRequest } from '../../../core/api';
import { serverNow } from '../../../core/serverClock';
import { type Life, surviveCrashes } from '../../../core/testing/crashes';
import { connectSandbox } from '../../../core/testing/sandbox';
import { unguardedRequest } from '../../../core/testing/unguardedRequest';
import { createMemoryStore, setSecureStore, type StoredValues } from '../../../platform/secureStore.node';
import { inspectCoursePurchase } from '../inspectCoursePurchase';
import { courseDiamondError, courseDiamondResult } from './courseDiamondMessages';
import { canResumeConfirmedCoursePurchase } from './courseDiamondSnapshot';
import type { CourseDiamondClient, CourseDiamondConfiguration } from './createCourseDiamondPurchase';
import { openCourseDiamondPurchase } from './openCourseDiamondPurchase';
import { scanCourseEntitlement } from './scanCourseEntitlement';

const DEBIT = 'POST /courses/{id}/diamond-purchase';

/**
 * Needs only the `world`, so that the crash test can build the same buyer from the sandbox of a
 * life.
 */
const buyerIn = ({ world }: Pick<Sandbox, 'world'>, token: string) => ({
  accountId: world.accounts.lin.id,
  token,
  course: world.courses.titled('第一卷胶片'),
  isCurrent: () => true,
});

/**
 * Confirms a new quote at once by its id, as a buyer would who accepts the first offer.
 */
const buy = async (client: CourseDiamondClient) => client.purchase((await client.quote()).quote.quoteId);

async function open(settings: Partial<CourseDiamondConfiguration> = {}) {
  const stored: StoredValues = new Map();
  // Set before the client opens. The test keeps `stored`, so it can read and alter the raw text
  // behind the client's back.
  setSecureStore(createMemoryStore(stored));
  const sandbox = connectSandbox();
  const buyer = buyerIn(sandbox, await sandbox.signIn());
  const client = openCourseDiamondPurchase(buyer, {
    request: unguardedRequest,
    resolutionEnabled: true,
    ...settings,
  });
  // Copies of closed requests are counted too, as their keys begin with the key of the record.
  const records = () => [...stored].filter(([key]) => key.startsWith('ztv_course_diamond_v1_'));
  return { ...sandbox, buyer, client, stored, records, wallet: sandbox.world.diamonds.of(buyer.accountId) };
}

test('a course is paid once, and a later lookup tells of its refund', async () => {
  const { client, buyer, wallet, world } = await open();
  const before = wallet.availableDiamonds;
  const paid = await buy(client);
  // The course costs 6900 diamonds, which is also why a balance of 6899 is refused further down.
  expect(paid.wallet?.availableDiamonds).toBe(before - 6900);
  expect(canResumeConfirmedCoursePurchase(paid, buyer.accountId, buyer.course.id)).toBe(true);
  expect(canResumeConfirmedCoursePurchase(paid, buyer.accountId, buyer.course.id, 0)).toBe(false);
  await expect(client.quote()).rejects.toThrow('请先核对原课程订单，不要重复购买。');
  // `restore` finds the record but doesn't answer `paid`; it takes `recover` to confirm the stage
  // with the server.
  expect((await client.restore()).stage).toBe('pending');

  // Changed on the server alone, so the client can learn of it only by a lookup. 900 of 6900 is a
  // partial refund, which leaves the course usable but ends the right to resume.
  world.coursePurchases.all[0]!.refundedDiamonds = 900;
  const refunded = await client.recover();
  expect(courseDiamondResult(refunded)).toBe('原支付已退回 900 钻；当前课程权益可用。');
  expect(canResumeConfirmedCoursePurchase(refunded, buyer.accountId, buyer.course.id)).toBe(false);
});

test('the app’s own requests let no quote leave', async () => {
  const { client, sent, records } = await open({ request: apiRequest });
  expect(await buy(client).catch(courseDiamondError)).toBe(
    '暂时无法确认结果，请查询原记录；不会自动重新扣钻。',
  );
  // Not even the quote was requested, and no record was written that would block a later purchase.
  expect([sent('POST'), records()]).toEqual([[], []]);
});

// Each setting alone must stop the purchase. The last one puts the clock an hour ahead (3,600,000
// ms), so that the new quote is already over.
test.each<[Partial<CourseDiamondConfiguration>, string]>([
  [{ contractEnabled: false }, '课程钻石购买尚未开放，当前不会扣钻。'],
  [{ canDebit: () => false }, '课程钻石购买尚未开放，当前不会扣钻。'],
  [{ distribution: 'google_play' }, '此发行渠道暂未开放课程钻石购买。'],
  [{ newKey: () => '' }, '暂时无法建立安全支付记录，请重新打开应用。'],
  [{ now: () => serverNow() + 3_600_000 }, '课程报价已过期，请重新获取。'],
])('with %o nothing is written or debited', async (settings, sentence) => {
  const { client, sent, records } = await open(settings);
  expect(await buy(client).catch(courseDiamondError)).toBe(sentence);
  // Looks for debits only, since some of these cases get as far as a quote.
  expect([sent(DEBIT), records()]).toEqual([[], []]);
});

test('a quote isn’t paid once the diamonds are gone, or it was cancelled', async () => {
  const { client, wallet, records } = await open();
  const { quoteId } = (await client.quote()).quote;
  // One diamond short: the quote still holds, but the balance is checked again when it's
  // confirmed.
  wallet.availableDiamonds = 6899;
  await expect(client.purchase(quoteId)).rejects.toThrow('当前可用钻石不足或账户受限，请先到钻石账户核对。');
  client.cancelQuote();
  await expect(client.purchase(quoteId)).rejects.toThrow('课程报价已过期或变化，请重新获取并确认。');
  expect(records()).toEqual([]);
});

test('a debit whose reply is wrong stays pending until its resolution finds the receipt', async () => {
  const { client, faults } = await open();
  // The debit reaches the server, but its receipt names 1 diamond and contradicts the quote. It
  // isn't kept, so the original stays without a receipt.
  faults.once(DEBIT, { change: 'diamondAmount', to: 1 });
  const { stage, original } = await buy(client);
  expect([stage, original?.receipt]).toEqual(['pending', null]);
  await expect(client.resolveOriginal(original!, false)).rejects.toThrow(
    '原请求处理能力尚未开放，请保留原记录。',
  );
  // The receipt is found while the course list is refused. The payment is then confirmed but the
  // access isn't, and the sentence must say both.
  faults.once('GET /me/courses/page', { refuse: 403 });
  const resolved = await client.resolveOriginal(original!, true);
  expect(courseDiamondResult(resolved)).toBe('已取得支付回执，当前课程权益尚未确认，请刷新核对。');
});

test('a debit that never arrived is closed, blocks nothing any more, and the course is bought under a new key', async () => {
  const { client, faults, buyer, records, sent } = await open();
  // The request is lost before the server sees it. A lookup that finds no receipt doesn't prove
  // that, so the stage stays `pending` until the original is closed.
  faults.once(DEBIT, { lost: 'before' });
  const { original } = await buy(client);
  expect((await client.recover()).stage).toBe('pending');
  expect((await inspectCoursePurchase(buyer)).state).toBe('diamond-original-to-reconcile');
  expect((await client.resolveOriginal(original!, true)).stage).toBe('closed');
  expect((await inspectCoursePurchase(buyer)).state).toBe('none');

  expect((await buy(client)).stage).toBe('paid');
  expect(sent(DEBIT).at(-1)?.body).not.toMatchObject({ operationKey: original?.operationKey });
  // The new request under the main key, and the copy of the closed one.
  expect(records()).toHaveLength(2);
});

test('a damaged record blocks both ways and stays to the byte', async () => {
  const { client, buyer, records, stored } = await open();
  await buy(client);
  const [key, text] = records()[0]!;
  // Still valid JSON, with one field too many: `{"version"…` becomes `{"more":1,"version"…`, which
  // the strict shape refuses.
  const damaged = text!.replace('{', '{"more":1,');
  stored.set(key, damaged);
  await expect(client.restore()).rejects.toThrow(
    '原课程支付记录无法读取，请保留记录并联系管理员，不要重新支付。',
  );
  await expect(client.recover()).rejects.toThrow('请先核对原课程订单，不要重复购买。');
  expect((await inspectCoursePurchase(buyer)).state).toBe('indeterminate');
  expect(stored.get(key)).toBe(damaged);
});

/**
 * The ids depend on page and index alone, so asking for the same page twice yields the same 50
 * courses.
 */
const fullPage = (page: number) =>
  Array.from({ length: 50 }, (_, i) => ({ course: { id: idOf(`${page} ${i}`) } }));

// The first list would take 21 pages of 50, which is too long for the scan. The second tells of
// 100 courses on page 1 and of 101 on page 2. The third brings the ids of page 1 again, and the
// last is empty although it counts one course.
test.each<[string, (page: number) => unknown, string]>([
  ['has no end', (page) => ({ items: fullPage(page), total: 1001 }), '请前往我的课程核对'],
  ['changes its total', (page) => ({ items: fullPage(page), total: 99 + page }), '请稍后刷新'],
  ['repeats a course', () => ({ items: fullPage(1), total: 100 }), '请稍后刷新'],
  ['ends early', () => ({ items: [], total: 1 }), '请稍后刷新'],
])('a course list that %s doesn’t prove that the course is missing', async (_, pageOf, sentence) => {
  let page = 0;
  const scan = scanCourseEntitlement(async () => pageOf(++page), { courseId: 'a', communityId: 'b' });
  await expect(scan).rejects.toThrow(`课程权益列表尚未核对完整，${sentence}。`);
});

async function openIn({ sandbox, token }: Life) {
  // Imported inside the life and not at the top, so that a restart isn't tied to the module
  // instances of the test itself.
  const { unguardedRequest: request } = await import('../../../core/testing/unguardedRequest');
  const fresh = await import('./openCourseDiamondPurchase');
  return fresh.openCourseDiamondPurchase(buyerIn(sandbox, token), { request });
}

test(
  'a debit survives a crash anywhere',
  () =>
    surviveCrashes({
      write: async (life) => buy(await openIn(life)),
      async restart(life) {
        const { stage } = await (await openIn(life)).recover();
        // Any stage but `idle` and `paid` counts as pending, so an unclear result isn't taken for
        // a finished one.
        return stage === 'idle' ? 'nothing' : stage === 'paid' ? 'done' : 'pending';
      },
      effects: ({ sent }) => sent(DEBIT).length,
    }),
  30_000,
);
