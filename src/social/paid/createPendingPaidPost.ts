/*
 * Buys one post for one account, keeping a single stored record of the debit. Each operation takes
 * a lock on the storage key, reads the journal, and then asks the gateway for a receipt or sends
 * the purchase. A new purchase is stored before it is sent, so a lost answer leaves a record that
 * can be looked up or sent again on the same terms. Replies of both kinds go through one function
 * that compares them with the journal and turns them into a state.
 */
import { isStorageId, isTransactionKey, paidPostUuid } from '../../core/ids';
import { exclusive } from '../../core/journal/exclusive';
import { createTypedRecord } from '../../core/journal/journalRecord';
import { isSafeInteger } from '../../core/json';
import type { TextStorage } from '../../core/session/sessionStorage';
import { type Checked, is } from '../../core/shape';
import type { PaidPostClient } from '../../wallet/paidPosts/createAndroidPaidPostClient';
import type { PaidPostReceipt } from '../../wallet/paidPosts/paidPostReplies';

/**
 * The ids are fixed when the shape is built, so a stored record that names another account or post
 * counts as damaged. So does one with an amount of 0.
 */
const journalOf = (accountId: string, postId: string) =>
  is.record({
    version: is.equal(1),
    accountId: is.equal(accountId),
    postId: is.equal(postId),
    offerId: is.readBy(paidPostUuid),
    diamondAmount: is.integer(1),
    idempotencyKey: isTransactionKey,
  });

/** The one debit of an account for a post. It's written before the request leaves, and never removed. */
export type PaidPostJournal = Checked<typeof journalOf>;

export type PaidPostAttempt = Pick<PaidPostJournal, 'offerId' | 'diamondAmount'>;

export type PaidPostUnlockResult =
  | { state: 'idle'; receipt: null; original?: undefined }
  | { state: 'pending'; receipt: null; original: PaidPostAttempt }
  | { state: 'paid' | 'revoked'; receipt: PaidPostReceipt; original?: undefined };

export interface PendingPaidPostOptions {
  accountId: string;
  postId: string;
  storage: TextStorage;
  gateway: Pick<PaidPostClient, 'receipt' | 'purchase'>;
  newKey: () => string;
  isCurrent: () => boolean;
  canDebit: () => boolean;
}

export type PendingPaidPost = ReturnType<typeof createPendingPaidPost>;

/** Unlocks a post with diamonds. Once there is a record, only its receipt is asked for, or its request sent again. */
export function createPendingPaidPost(options: PendingPaidPostOptions) {
  const { accountId, postId, storage, gateway, newKey, isCurrent, canDebit } = options;
  if (!isStorageId(accountId)) throw new Error('账户标识无效');
  const key = `ztv_paid_post_v1_${accountId}_${paidPostUuid(postId)}`;
  const record = createTypedRecord({
    storage,
    key,
    check,
    shape: journalOf(accountId, postId),
    damaged: (cause) => new Error('原记录损坏，请联系支持；不会创建新扣款', { cause }),
    unsaved: null,
  });

  // Runs before the journal is read and again after each reply, as the session can change during
  // an await.
  function check(): void {
    if (!isCurrent()) throw new Error('登录状态已变化');
  }

  function checkDebit(): void {
    check();
    if (!canDebit()) throw new Error('当前内部包真实扣钻未开放');
  }

  // A missing receipt is not a failure: the purchase stays pending, and its recorded terms go back
  // to the caller. A receipt has to match those terms exactly, so 301 diamonds against a recorded
  // 300 throws.
  function settle(journal: PaidPostJournal, receipt: PaidPostReceipt | null): PaidPostUnlockResult {
    check();
    const { offerId, diamondAmount } = journal;
    if (!receipt) return { state: 'pending', receipt, original: { offerId, diamondAmount } };
    if (receipt.postId !== postId || receipt.offerId !== offerId || receipt.diamondAmount !== diamondAmount) {
      throw new Error('回执与原记录不匹配');
    }
    return { state: receipt.status, receipt };
  }

  const query = async (journal: PaidPostJournal) =>
    settle(journal, await gateway.receipt(postId, journal.offerId));

  // Takes the key from the journal and never makes one, so that a repeated request is recognisable
  // as the same purchase.
  async function submit(journal: PaidPostJournal): Promise<PaidPostUnlockResult> {
    checkDebit();
    const { offerId, idempotencyKey, diamondAmount } = journal;
    return settle(journal, await gateway.purchase(postId, offerId, idempotencyKey, diamondAmount));
  }

  async function withJournal(operation: (journal: PaidPostJournal | null) => Promise<PaidPostUnlockResult>) {
    check();
    const busy = () => new Error('原记录正在处理中');
    // The lock is held from the read until the reply is settled. A second call meanwhile is
    // refused, or both could find no record and each make a key.
    return exclusive({ storage, space: 'paid post', key }, busy, async () => operation(await record.read()));
  }

  const idle = { state: 'idle', receipt: null } as const;

  return {
    /** Never sends a purchase. */
    recover: () => withJournal(async (journal) => (journal ? query(journal) : idle)),

    begin: (offerId: string, diamondAmount: number) =>
      withJournal(async (earlier) => {
        // An existing record wins over the arguments. After a lost purchase, begin with another
        // offer or amount only asks about the recorded one.
        if (earlier) return query(earlier);
        checkDebit();
        paidPostUuid(offerId);
        const idempotencyKey = newKey();
        // Checked before the write, because a record with a bad key or amount would be refused on
        // each later read and block the post.
        if (!isTransactionKey(idempotencyKey) || !isSafeInteger(diamondAmount, 1)) {
          throw new Error('这次钻石支付暂时无法确认，请查看原订单，先不要重复支付');
        }
        return submit(
          await record.write({ version: 1, accountId, postId, offerId, diamondAmount, idempotencyKey }),
        );
      }),

    /** Sends the recorded purchase again, with its own key, unless the server has a receipt for it. */
    retryOriginal: () =>
      withJournal(async (journal) => {
        if (!journal) return idle;
        // Asking first means that a paid or revoked purchase is not sent again; only a missing
        // receipt leads to submit.
        const result = await query(journal);
        return result.state === 'pending' ? submit(journal) : result;
      }),
  };
}
