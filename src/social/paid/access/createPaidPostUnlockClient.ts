import { checkedBy } from '../../../core/currentness/checkedBy';
import { ensure, fault } from '../../../core/ensure';
import { isTransactionKey } from '../../../core/ids';
import { recordOf } from '../../../core/json';
import type { Send } from '../../../core/request/scopedRequest';
import { type Checked, is } from '../../../core/shape';
import { isFilledText } from '../../../core/text';

export const UNCONFIRMED = '购买结果还没确认，请查询原订单，先不要重复付款';

export interface UnlockClientOptions {
  accountId: string;
  current: () => boolean;
  /** Whether diamonds may be taken now. */
  enabled: () => boolean;
  request: Send;
  newKey: () => string;
  readPending: () => Promise<string | null>;
  /** Null deletes the record. */
  savePending: (text: string | null) => Promise<void>;
}

export interface PaidPostQuote {
  postId: string;
  offerId: string;
  diamondAmount: number;
  availableDiamonds: number;
  unlocked: boolean;
}

const pendingOf = (accountId: string, postId: string, offerId: string) =>
  is.record({
    accountId: is.equal(accountId),
    postId: is.equal(postId),
    offerId: is.equal(offerId),
    diamondAmount: is.optional(is.integer(1)),
    idempotencyKey: isTransactionKey,
  });
export type PaidPostUnlockRecord = Checked<typeof pendingOf>;

const postWith = (postId: string, offerId: string) =>
  is.record({
    id: is.equal(postId),
    communityId: isFilledText,
    paidContent: is.record({
      offerId: is.equal(offerId),
      diamondAmount: is.integer(1),
      unlocked: is.boolean,
    }),
  });

const receiptFor = ({ postId, offerId, diamondAmount }: PaidPostUnlockRecord) =>
  is.record({
    status: is.equal('paid'),
    postId: is.equal(postId),
    offerId: is.equal(offerId),
    diamondAmount: is.integer(1).where((paid) => paid === (diamondAmount ?? paid)),
  });

const pathOf = (postId: string) => `/posts/${encodeURIComponent(postId)}`;

/** Unlocks a post with diamonds. Only the receipt and the post itself prove it, never the purchase's reply. */
export function createPaidPostUnlockClient(options: UnlockClientOptions) {
  const { accountId, current, enabled, newKey, readPending, savePending } = options;
  const mismatch = fault('原购买记录不匹配，未发起新的扣钻');
  let isBusy = false;

  const checked = checkedBy(() => ensure(current(), '账号或页面已变化，请重新打开内容'));
  const get = (path: string) => checked(() => options.request(path));

  function requireEnabled(): void {
    if (!enabled()) throw new Error('当前构建不发起正式扣钻');
  }

  async function alone<T>(operation: () => Promise<T>): Promise<T> {
    if (isBusy) throw new Error('正在核对原购买，请勿重复提交');
    isBusy = true;
    return operation().finally(() => (isBusy = false));
  }

  async function quote(postId: string, offerId: string): Promise<PaidPostQuote> {
    const changed = fault('内容或价格已变化，请刷新后重试');
    const { communityId, paidContent } = postWith(postId, offerId).require(
      await get(pathOf(postId)),
      changed,
    );
    if (paidContent.unlocked) return { postId, ...paidContent, availableDiamonds: 0 };
    const [capabilities, wallet] = await Promise.all([
      get(`/posts/paid-capabilities?communityId=${encodeURIComponent(communityId)}`),
      get('/me/diamonds'),
    ]);
    if (recordOf(capabilities).diamondPaymentsEnabled !== true) throw new Error('当前内容尚未开放钻石解锁');
    const { availableDiamonds } = is
      .record({
        userId: is.equal(accountId),
        accountRestricted: is.equal(false),
        availableDiamonds: is.integer(0),
      })
      .require(wallet, fault('钻石账户暂不可用'));
    return { postId, ...paidContent, availableDiamonds };
  }

  async function prove(record: PaidPostUnlockRecord): Promise<void> {
    const { postId, offerId } = record;
    const reply = await get(`${pathOf(postId)}/diamond-purchase?offerId=${encodeURIComponent(offerId)}`);
    const receipt = receiptFor(record).require(reply, fault(UNCONFIRMED));
    postWith(postId, offerId)
      .where(({ paidContent }) => paidContent.unlocked && paidContent.diamondAmount === receipt.diamondAmount)
      .require(await get(pathOf(postId)), fault('购买已确认，内容权益正在同步，请查询原购买，不要再次付款'));
    await checked(() => savePending(null));
  }

  /** False when nothing is on record. */
  async function provePending(postId: string, offerId: string): Promise<boolean> {
    const text = await checked(readPending);
    if (text === null) return false;
    await prove(pendingOf(accountId, postId, offerId).require(JSON.parse(text), mismatch));
    return true;
  }

  async function confirm({ postId, offerId, diamondAmount }: PaidPostQuote): Promise<void> {
    if (await provePending(postId, offerId)) return;
    requireEnabled();
    const now = await quote(postId, offerId);
    if (now.unlocked) return;
    if (now.diamondAmount !== diamondAmount) throw new Error('价格已变化，请重新确认');
    if (now.availableDiamonds < diamondAmount) throw new Error('钻石余额不足，请先充值');

    const idempotencyKey = `paid-post-${newKey()}`;
    const written = { accountId, postId, offerId, diamondAmount, idempotencyKey };
    const record = pendingOf(accountId, postId, offerId).require(written, mismatch);
    await checked(() => savePending(JSON.stringify(record)));
    requireEnabled();
    const purchase = { method: 'POST', body: JSON.stringify({ offerId, idempotencyKey }) };
    await checked(() => options.request(`${pathOf(postId)}/diamond-purchase`, purchase).catch(() => null));
    await prove(record);
  }

  return {
    quote,
    confirm: (confirmed: PaidPostQuote) => alone(() => confirm(confirmed)),
    recover: (postId: string, offerId: string) => alone(() => provePending(postId, offerId)),
    hasPending: async () => (await checked(readPending)) !== null,
  };
}
