/*
 * Buys a post with diamonds and reads the record of such a purchase. Before it sends the debit,
 * `purchase` fetches the offer and then the community's capabilities, and compares them with what
 * the caller expects to pay. Replies go through the readers of `paidPostReplies`, and the context
 * says whether the session is current and debits are allowed.
 */
import { isTransactionKey, paidPostUuid } from '../../core/ids';
import { createScopedPaidPostRequest, type ClientContext } from '../../core/request/scopedRequest';
import {
  paidPostAmount,
  type PaidPostCapabilities,
  type PaidPostReceipt,
  paidPostRecord,
  readPaidPostCapabilities,
  readPaidPostOffer,
  readPaidPostReceipt,
} from './paidPostReplies';

export interface PaidPostContext extends ClientContext {
  /** Whether diamonds may be taken at this moment. */
  canDebit: () => boolean;
}

export type PaidPostClient = ReturnType<typeof createAndroidPaidPostClient>;

/** Buys posts with diamonds. Its caller keeps a journal and lets one purchase of a post run at a time. */
export function createAndroidPaidPostClient(context: PaidPostContext) {
  const { token, isCurrent, canDebit } = context;
  const request = createScopedPaidPostRequest(context);
  const read = (path: string, signal?: AbortSignal) => request(path, { signal }, token);
  const purchasePath = (postId: string) => `/posts/${paidPostUuid(postId)}/diamond-purchase`;

  // Returns the raw reply and doesn't check the id: the public method does so first, and
  // `purchase` passes one that the offer reader has checked.
  const capabilities = (communityId: string, signal?: AbortSignal) =>
    read(`/posts/paid-capabilities?communityId=${communityId}`, signal);

  return {
    async capabilities(communityId: string, signal?: AbortSignal): Promise<PaidPostCapabilities> {
      return readPaidPostCapabilities(await capabilities(paidPostUuid(communityId), signal));
    },

    async receipt(postId: string, offerId: string): Promise<PaidPostReceipt | null> {
      const path = `${purchasePath(postId)}?offerId=${paidPostUuid(offerId)}`;
      return readPaidPostReceipt(await read(path), postId, offerId);
    },

    /** Takes the diamonds once for each key. After a failure only `receipt` knows whether they were taken. */
    async purchase(
      postId: string,
      offerId: string,
      idempotencyKey: string,
      diamondAmount: number,
    ): Promise<PaidPostReceipt> {
      // These checks need no network, so a refusal here means that nothing was sent.
      if (!token || !isCurrent()) throw new Error('登录状态已变化，请重新进入内容');
      if (!canDebit()) throw new Error('当前内部包仅核对报价，真实扣钻未开放');
      if (!isTransactionKey(idempotencyKey)) throw new Error('这次购买记录有误，请返回原订单查看');
      paidPostAmount(diamondAmount);
      // Built before the first request because it checks `postId`, which the next path uses as it
      // is.
      const path = purchasePath(postId);

      // A post without a paid part gives null, which fails the first comparison below.
      const offer = readPaidPostOffer(await read(`/posts/${postId}`));
      if (
        offer?.postId !== postId ||
        offer.offerId !== offerId ||
        offer.diamondAmount !== diamondAmount ||
        offer.unlocked
      ) {
        throw new Error('内容报价或授权已变化，请刷新后查询原记录');
      }
      const { diamondPaymentsEnabled } = paidPostRecord(await capabilities(offer.communityId));
      // `canDebit` is asked again because two requests were awaited since the first check.
      if (diamondPaymentsEnabled !== true || !canDebit()) {
        throw new Error('这项内容暂不支持钻石支付，请选择页面提供的其他方式');
      }

      const body = JSON.stringify({ offerId, idempotencyKey });
      // No retries: an attempt with an unknown outcome must not be repeated automatically.
      const reply = await request(path, { method: 'POST', retryCount: 0, body }, token);
      const receipt = readPaidPostReceipt(reply, postId, offerId);
      // A null receipt fails here too, as undefined differs from the amount.
      if (receipt?.diamondAmount !== diamondAmount) {
        throw new Error('未取得一致的付费图文回执，请查询原记录');
      }
      return receipt;
    },
  };
}
