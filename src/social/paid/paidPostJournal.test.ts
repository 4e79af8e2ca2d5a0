/*
 * Checks that the journal debits a post once, even when requests are lost, records are damaged or
 * the app is killed. The journal is opened through the same function that assembles the real
 * clients, with a sandbox for a server and a memory store for the phone's storage. Tests compare
 * the stored text, the requests sent and the purchases made, since the returned state alone
 * wouldn't reveal a second debit.
 */
import { beforeEach, expect, test } from 'vitest';

import { uuid } from '../../core/ids';
import { securePaymentStorage } from '../../core/session/sessionStorage';
import { type Life, surviveCrashes } from '../../core/testing/crashes';
import { postOnSale } from '../../core/testing/postOnSale';
import { connectSandbox } from '../../core/testing/sandbox';
import { createMemoryStore, setSecureStore } from '../../platform/secureStore.node';
import { openPaidPost, type PaidPostReader } from './openPaidPost';

const PURCHASE = 'POST /posts/{id}/diamond-purchase';
const always = () => true;

beforeEach(() => setSecureStore(createMemoryStore()));

async function openJournal(change: Partial<PaidPostReader> = {}) {
  const sandbox = connectSandbox();
  const { id: postId, paid } = postOnSale(sandbox).post;
  const accountId = sandbox.world.accounts.lin.id;
  // Both guards are open by default, and the change is spread over them, so a test can close just
  // one.
  const reader = { accountId, postId, token: await sandbox.signIn(), isCurrent: always, isEnabled: always };
  const { journal } = openPaidPost({ ...reader, ...change });
  const { offerId, diamondAmount } = paid!;
  return {
    ...sandbox,
    journal,
    key: `ztv_paid_post_v1_${accountId}_${postId}`,
    record: { version: 1, accountId, postId, offerId, diamondAmount, idempotencyKey: 'earlier' },
    begin: () => journal.begin(offerId, diamondAmount),
  };
}

test('a purchase that was lost is only asked for, until the member sends it again with its key', async () => {
  const { journal, begin, faults, sent, record, key } = await openJournal();
  faults.once(PURCHASE, { lost: 'before' });
  await expect(begin()).rejects.toThrow();
  const original = { offerId: record.offerId, diamondAmount: record.diamondAmount };
  // Another offer and an amount of 1 are passed on purpose. The record wins, and the original
  // terms come back.
  expect(await journal.begin(uuid(), 1)).toEqual({ state: 'pending', receipt: null, original });
  expect(await journal.retryOriginal()).toMatchObject({ state: 'paid' });
  // The first retry was paid, so this one finds the receipt and sends nothing.
  expect(await journal.retryOriginal()).toMatchObject({ state: 'paid' });
  const [first, ...others] = sent(PURCHASE).map((request) => request.key);
  // Exactly two requests went out, the lost one and the first retry, and both carried the same
  // key.
  expect(others).toEqual([first]);
  // Compares text, so the order of the fields counts too. The retries must have left the record as
  // begin wrote it.
  expect(await securePaymentStorage.read(key)).toBe(JSON.stringify({ ...record, idempotencyKey: first }));
});

// For null the stored text is a lone brace, which isn't JSON. The other rows are valid JSON with
// one field that breaks the shape.
test.each([null, { version: 2 }, { accountId: 'other' }, { offerId: 'x' }, { diamondAmount: 0 }])(
  'a record with %j blocks the debit and stays as it is',
  async (damage) => {
    const { begin, log, record, key } = await openJournal();
    const text = damage ? JSON.stringify({ ...record, ...damage }) : '{';
    await securePaymentStorage.write(key, text);
    await expect(begin()).rejects.toThrow('原记录损坏，请联系支持；不会创建新扣款');
    expect([await securePaymentStorage.read(key), log]).toEqual([text, []]);
  },
);

// The first change is caught by the debit check and the second by the session check before it;
// both come ahead of the write.
test.each([
  [{ isEnabled: () => false }, '当前内部包真实扣钻未开放'],
  [{ isCurrent: () => false }, '登录状态已变化'],
])('what may not be paid leaves no record', async (change, sentence) => {
  const { begin, key } = await openJournal(change);
  await expect(begin()).rejects.toThrow(sentence);
  expect(await securePaymentStorage.read(key)).toBeNull();
});

test('a second operation is refused, and so is a receipt for another amount', async () => {
  const { journal, begin, world } = await openJournal();
  // Not awaited, so the second call meets the lock while this one is running.
  const first = begin();
  await expect(begin()).rejects.toThrow('原记录正在处理中');
  await first;
  // The server's receipt now says one diamond more than the journal.
  world.postPurchases[0]!.diamondAmount += 1;
  await expect(journal.recover()).rejects.toThrow('回执与原记录不匹配');
});

async function journalOf({ sandbox, account, token }: Life) {
  // Imported at the time of the call, so each life uses the module instance that is current then.
  const fresh = await import('./openPaidPost');
  const postId = postOnSale(sandbox).post.id;
  return fresh.openPaidPost({ accountId: account.id, token, postId, isCurrent: always, isEnabled: always })
    .journal;
}

/**
 * A revoked purchase counts as nothing, since it gives no access, while a pending one is kept
 * apart because its result is unknown.
 */
const FOUND = { idle: 'nothing', pending: 'pending', paid: 'done', revoked: 'nothing' } as const;

test(
  'killed anywhere, a post costs its diamonds once',
  () =>
    surviveCrashes({
      async write(life) {
        const { offerId, diamondAmount } = postOnSale(life.sandbox).post.paid!;
        const journal = await journalOf(life);
        const { state } = await journal.begin(offerId, diamondAmount);
        // After a crash, begin may only find the earlier record without a receipt; the retry then
        // finishes that purchase with its own key.
        if (state === 'pending') await journal.retryOriginal();
      },
      // Looks through recover, which never sends a purchase, so checking after a crash can't add
      // to the count.
      restart: async (life) => FOUND[(await (await journalOf(life)).recover()).state],
      effects: ({ world }) => world.postPurchases.length,
    }),
  30_000,
);
