/*
 * Tests what lies beneath the purchase: the strict and the loose readers side by side, the keyed
 * journal, and the context that is read before a course is bought. The fixtures build on each
 * other, from a quote of 100 diamonds to a receipt with 40 refunded and a closure of the same
 * request, so that a case states only the field it changes. The journal tests alter the raw text
 * in an in-memory store, and the later ones talk to a sandbox server.
 */
import { expect, test } from 'vitest';

import { apiRequest } from '../../../core/api';
import { type Life, surviveCrashes } from '../../../core/testing/crashes';
import { testReader } from '../../../core/testing/replies';
import { connectSandbox } from '../../../core/testing/sandbox';
import { createMemoryStore, setSecureStore, type StoredValues } from '../../../platform/secureStore.node';
import { CourseDiamondError, type CourseDiamondErrorKind } from './courseDiamondError';
import { courseDiamondJournal } from './courseDiamondJournal';
import { readCourseDiamondQuote, readCourseDiamondReceipt } from './courseDiamondReaders';
import type { CourseDiamondQuote, CourseDiamondReceipt } from './courseDiamondRecords';
import {
  validateCourseDiamondQuote,
  validateCourseDiamondReceipt,
  validateCourseDiamondResolution,
} from './courseDiamondValidators';
import { readCoursePurchase } from './readCoursePurchase';

/**
 * The ids differ only in their first group. They contain hex letters, so `toUpperCase` gives
 * another spelling of the same id.
 */
const uuidOf = (digit: string) => `${digit.repeat(8)}-7a53-4d0e-9c65-2f1d3a4b5c6d`;
const [accountId, courseId, quoteId, other] = [uuidOf('a'), uuidOf('b'), uuidOf('c'), uuidOf('d')];
const time = '2026-05-01T08:00:00.000Z';
/**
 * Ends far in the future, because `begin` compares it with the server's clock and not with a fixed
 * time.
 */
const quote: CourseDiamondQuote = {
  quoteId,
  courseId,
  title: 'a',
  currency: 'CNY',
  priceMinor: 100,
  diamondAmount: 100,
  validityDays: 30,
  createdAt: time,
  expiresAt: '2099-01-01T00:00:00Z',
};
/**
 * The status fits the count: 40 of 100 is neither nothing nor all.
 */
const receipt: CourseDiamondReceipt = {
  id: other,
  quoteId,
  courseId,
  status: 'partially_refunded',
  diamondAmount: 100,
  refundedDiamonds: 40,
  paidAt: time,
};
const request = { accountId, courseId, operationKey: 'key', quote, receipt: null };
/**
 * What a resolution repeats of its request. The account appears here as `buyerUserId`.
 */
const common = {
  protocol: 'course-diamond-original-key-v1',
  buyerUserId: accountId,
  courseId,
  quoteId,
  operationKey: 'key',
};
const closure = {
  ...common,
  outcome: 'key_closed',
  terminalId: other,
  finalizedAt: time,
  relatedReceipt: null,
};
/**
 * A closure may name a receipt that belongs to another quote, even with another amount, as long as
 * the course is the same.
 */
const related = { ...closure, relatedReceipt: { ...receipt, quoteId: other, diamondAmount: 50 } };
const found = { ...common, outcome: 'receipt_found', receipt };
const endless = { ...quote, validityDays: null };
const refusal = (kind: CourseDiamondErrorKind) => new CourseDiamondError(kind).message;

// The samples after each reader are valid replies, one for each form that it has to accept, such
// as a quote with and without an end of validity.
testReader('a quote', (reply) => readCourseDiamondQuote(reply, courseId), quote, endless);
testReader('a loose quote', (reply) => validateCourseDiamondQuote(reply, courseId, 0), quote, endless);
testReader('a receipt', (reply) => readCourseDiamondReceipt(reply, quote), receipt);
testReader('a loose receipt', (reply) => validateCourseDiamondReceipt(reply, quote), receipt);
testReader(
  'a resolution',
  (reply) => validateCourseDiamondResolution(reply, request),
  related,
  closure,
  found,
);

/**
 * Turns a refusal into `false`, so that both readers can be compared in one assertion.
 */
function passes(read: () => unknown): boolean {
  try {
    read();
    return true;
  } catch {
    return false;
  }
}

// Expected are the strict result and then the loose one. The strict reader wants a price of at
// least 1 and a title of at most 500 characters; the loose one takes a price of 0 and 1000
// characters, but not 1001. Both refuse a quote that ends at the moment it starts.
test.each([
  [{ priceMinor: 0 }, false, true],
  [{ title: 'a'.repeat(1000) }, false, true],
  [{ title: 'a'.repeat(1001) }, false, false],
  [{ courseId: other }, false, false],
  [{ createdAt: quote.expiresAt }, false, false],
])('quote %# passes the strict reader and the loose one as it should', (change, ...expected) => {
  const given = { ...quote, ...change };
  const strict = passes(() => readCourseDiamondQuote(given, courseId));
  expect([strict, passes(() => validateCourseDiamondQuote(given, courseId, 0))]).toEqual(expected);
});

// The held receipt has 40 of 100 refunded. A fall to 39 and an id in capitals pass only the loose
// reader. A count of 100 contradicts the status, 99 contradicts the quote's amount, and another id
// is another receipt, so both refuse these.
test.each([
  [{ refundedDiamonds: 41 }, true, true],
  [{ refundedDiamonds: 39 }, false, true],
  [{ quoteId: quoteId.toUpperCase() }, false, true],
  [{ refundedDiamonds: 100 }, false, false],
  [{ diamondAmount: 99 }, false, false],
  [{ id: accountId }, false, false],
])('a held receipt that comes again with %o: strict %s, loose %s', (change, ...expected) => {
  const given = { ...receipt, ...change };
  const strict = passes(() => readCourseDiamondReceipt(given, quote, receipt));
  expect([strict, passes(() => validateCourseDiamondReceipt(given, quote, receipt))]).toEqual(expected);
});

// Keys are compared with their letter case, an extra or undefined field is refused, and
// `finalizedAt` needs its milliseconds, which the times of a quote don't. The last case fails in
// the check of the receipt, hence its other kind.
test.each<[object, CourseDiamondErrorKind]>([
  [{ buyerUserId: other }, 'resolution'],
  [{ operationKey: 'KEY' }, 'resolution'],
  [{ more: 1 }, 'resolution'],
  [{ relatedReceipt: undefined }, 'resolution'],
  [{ finalizedAt: '2026-05-01T08:00:00Z' }, 'resolution'],
  [{ relatedReceipt: { ...receipt, courseId: other } }, 'receipt'],
])('a closure with %o is refused', (change, kind) => {
  expect(() => validateCourseDiamondResolution({ ...closure, ...change }, request)).toThrow(refusal(kind));
});

const always = () => true;

function openJournal() {
  const stored: StoredValues = new Map();
  setSecureStore(createMemoryStore(stored));
  return { stored, journal: courseDiamondJournal({ accountId, courseId }) };
}

test('the keyed journal holds one request, and a settled one for good', async () => {
  const { journal } = openJournal();
  // Both start before either is awaited. The queue lets the first one write before the second
  // reads; without it, both could find the storage empty.
  const [first, second] = [journal.begin(quote, always), journal.begin(quote, always)];
  await expect(second).rejects.toThrow(refusal('existing'));
  const record = await first;
  // Neither refused call may leave a trace, since the same record is acknowledged properly right
  // after.
  await expect(journal.acknowledge(record, receipt, () => false)).rejects.toThrow(refusal('retired'));
  await expect(journal.acknowledge({ ...record, operationKey: 'x' }, receipt)).rejects.toThrow(
    refusal('stored'),
  );
  await journal.acknowledge(record, receipt);
  expect(await journal.read()).toEqual({ ...record, receipt });
  const closing = { ...closure, operationKey: record.operationKey };
  // A receipt is final: the request can't be closed any more, and even another quote finds no
  // room.
  await expect(journal.close(record, closing, always)).rejects.toThrow(refusal('stored'));
  await expect(journal.begin({ ...quote, quoteId: other }, always)).rejects.toThrow(refusal('existing'));
});

test('a closed request needs its copy, and makes room only for another quote', async () => {
  const { journal, stored } = openJournal();
  const record = await journal.begin(quote, always);
  // The journal makes up the operation key itself, so the closure has to take it from the record.
  const closing = { ...closure, operationKey: record.operationKey };
  const closed = await journal.close(record, closing, always);
  expect(await journal.close(record, closing, always)).toEqual(closed);
  await expect(journal.close(record, { ...closing, terminalId: quoteId }, always)).rejects.toThrow(
    refusal('resolution'),
  );

  const [archiveKey = '', copy = null] = [...stored].find(([key]) => key.includes('_closed_')) ?? [];
  // A trailing space leaves the JSON the same but not the text, and that is enough to refuse the
  // record.
  stored.set(archiveKey, `${copy} `);
  await expect(journal.read()).rejects.toThrow(refusal('stored'));
  stored.set(archiveKey, copy);

  await expect(journal.begin(quote, always)).rejects.toThrow(refusal('existing'));
  // A quote not used before, with its start before its end, so only the server's clock can refuse
  // it.
  const expired = {
    ...quote,
    quoteId: other,
    createdAt: '2020-01-01T00:00:00Z',
    expiresAt: '2020-01-02T00:00:00Z',
  };
  await expect(journal.begin(expired, always)).rejects.toThrow(refusal('expired'));
  expect(await journal.begin({ ...quote, quoteId: other }, always)).not.toHaveProperty('closed');
  // The new request overwrites the main record and leaves the copy of the closed one as it was.
  expect(stored.get(archiveKey)).toBe(copy);
});

async function journalIn({ sandbox, account }: Life) {
  const { id } = sandbox.world.courses.titled('第一卷胶片');
  const fresh = await import('./courseDiamondJournal');
  return { id, journal: fresh.courseDiamondJournal({ accountId: account.id, courseId: id }) };
}

test('a debit behind the keyed journal survives a crash anywhere', () =>
  surviveCrashes({
    async write(life) {
      const { unguardedRequest } = await import('../../../core/testing/unguardedRequest');
      const { id, journal } = await journalIn(life);
      const post = (step: string, body: object) =>
        unguardedRequest(
          `/courses/${id}/${step}`,
          { method: 'POST', body: JSON.stringify(body) },
          life.token,
        );
      // The record is stored before the debit leaves and gets its receipt after. A crash in
      // between leaves a pending request whose key can still be looked up.
      const record = await journal.begin(await post('diamond-quote', {}), always);
      const debit = { quoteId: record.quote.quoteId, operationKey: record.operationKey };
      await journal.acknowledge(record, await post('diamond-purchase', debit));
    },
    async restart(life) {
      const record = await (await journalIn(life)).journal.read();
      // Judged by the stored record alone: without a receipt the debit may or may not have
      // happened, so it's `pending`.
      return record ? (record.receipt ? 'done' : 'pending') : 'nothing';
    },
    effects: ({ sent }) => sent('POST /courses/{id}/diamond-purchase').length,
  }));

async function openContext(title: string) {
  const { signIn, world, faults } = connectSandbox();
  const token = await signIn();
  const context = {
    accountId: world.accounts.lin.id,
    current: always,
    // The app's own request will do here, as the context only reads.
    request: (path: string) => apiRequest(path, {}, token),
  };
  return {
    world,
    faults,
    read: (orderId?: string) => readCoursePurchase(context, world.courses.titled(title).id, orderId),
  };
}

test('the context of a purchase knows whether the course is open, and refuses the order of another', async () => {
  expect(await (await openContext('第一卷胶片')).read()).toMatchObject({
    canLearn: false,
    entitlement: null,
  });
  const { read, world } = await openContext('阳台种菜第一年');
  expect(await read()).toMatchObject({ canLearn: true, course: { title: '阳台种菜第一年' }, order: null });
  // The order exists but belongs to another course, so it's refused and not shown as missing.
  await expect(read(world.pastOrders[3]?.id)).rejects.toThrow('原订单与当前课程不匹配，请从我的订单查看');
});

// One reply is altered per case. A path such as `0.entitlement.active` reaches into the first item
// of a list. The first case answers with another account than the one in the context, and each
// refusal names the part that couldn't be confirmed.
test.each([
  ['GET /auth/me', 'id', other, '登录身份未能确认，请重新登录'],
  ['GET /courses/{id}', 'priceMinor', -1, '课程价格尚未确认，请刷新后重试'],
  ['GET /me/courses', '0.entitlement.active', false, '课程权益尚未确认，请重新查询'],
  ['GET /me/diamonds', 'availableDiamonds', -1, '正式钻石余额尚未确认，请重新查询'],
  ['GET /me/diamonds', 'testDiamonds', 0, '正式钻石余额尚未确认，请重新查询'],
])('the context is refused when %s has %s %s', async (route, change, to, sentence) => {
  const { read, faults } = await openContext('慢读一首诗');
  faults.once(route, { change, to });
  await expect(read()).rejects.toThrow(sentence);
});
