import { createLatestRequest } from '../../core/currentness/createLatestRequest';
import type { Operation, OperationState } from '../../core/currentness/createOperations';
import { createPageWork } from '../../core/currentness/createPageWork';
import { isConfirmed } from '../../core/isConfirmed';
import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import type { DiamondWallet } from '../../wallet/account/diamondWallet';
import type { PaidPostClient } from '../../wallet/paidPosts/createAndroidPaidPostClient';
import { paidPostErrorMessage } from '../../wallet/paidPosts/paidPostErrorMessage';
import type { PaidPostUnlockResult, PendingPaidPost } from './createPendingPaidPost';
import {
  paidPostConditions,
  type PaidPostFacts,
  paidPostOutcomeMessage,
  type PaidPostState,
} from './paidPostConditions';

export interface PaidPostUnlockPorts {
  client: Pick<PaidPostClient, 'capabilities'>;
  wallet: (signal?: AbortSignal) => Promise<DiamondWallet>;
  recovery: PendingPaidPost;
  /** Reads the post again. It may fail. */
  onRefresh: () => unknown;
  /** Opens the diamond account. */
  onRecharge?: () => void;
}

export interface PaidPostUnlockInputs extends PaidPostUnlockPorts, PaidPostFacts {
  /** The page reads the post again by itself when the member comes back. */
  pageRereads: boolean;
}

type Step = () => Promise<PaidPostUnlockResult>;

export type PaidPostUnlock = ReturnType<typeof createPaidPostUnlock>;

/** The unlocking of one offer. `inputs` answers what the page says now. */
export function createPaidPostUnlock(inputs: () => PaidPostUnlockInputs) {
  const { client, recovery } = inputs();
  const unread = { capabilities: null, wallet: null, accountLoading: true, accountError: '' };
  const accountRead = createLatestRequest();
  /** A receipt that was seen once outweighs every later failure or missing receipt. */
  let settled: 'paid' | 'revoked' | null = null;
  let hasBegun = false;
  /** What ran as the app left may have changed the post after the page has read it again. */
  let wasCutOff = false;

  const page = createPageWork<Omit<PaidPostState, keyof OperationState>>(
    { ...unread, outcome: null, attempt: null },
    {
      sentenceFor: (failure) =>
        settled ? paidPostOutcomeMessage(settled, true) : paidPostErrorMessage(failure),
      begin() {
        if (!hasBegun) readAccount();
        void page.run(
          settle(recovery.recover, {
            refreshes: hasBegun,
            rereadsPost: wasCutOff || !hasBegun || !inputs().pageRereads,
          }),
        );
        hasBegun = true;
      },
      end({ busy }) {
        wasCutOff = busy;
        accountRead.abort();
      },
      finishesAway: true,
    },
  );
  const { change, isShown } = page;

  async function refreshAccount(): Promise<void> {
    if (!isShown()) return;
    const signal = accountRead.begin();
    change(unread);
    try {
      const [capabilities, wallet] = await Promise.all([
        client.capabilities(inputs().offer.communityId, signal),
        inputs().wallet(signal),
      ]);
      if (!signal.aborted) change({ capabilities, wallet, accountLoading: false });
    } catch (failure) {
      if (signal.aborted) return;
      change({ accountError: mobileErrorMessage(failure, '账户读取失败'), accountLoading: false });
      throw failure;
    }
  }

  const readAccount = () => void refreshAccount().catch(() => undefined);

  async function failsToRefresh(rereadsPost: boolean): Promise<boolean> {
    const readPost = async () => rereadsPost && inputs().onRefresh();
    const reads = await Promise.allSettled([readPost(), refreshAccount()]);
    return reads.some(({ status }) => status === 'rejected');
  }

  const settle =
    (step: Step, { refreshes, rereadsPost } = { refreshes: false, rereadsPost: true }): Operation =>
    async ({ isCurrent }) => {
      try {
        const { state, original = null } = await step();
        if (!isCurrent()) return;
        if (state === 'paid' || state === 'revoked') settled = state;
        const outcome = settled ?? state;
        change({ outcome, attempt: settled ? null : original });
        const refreshFailed = (refreshes || settled !== null) && (await failsToRefresh(rereadsPost));
        return paidPostOutcomeMessage(outcome, refreshFailed);
      } catch (failure) {
        if (isCurrent()) change({ outcome: settled ?? 'pending' });
        throw failure;
      }
    };

  async function ask(right: 'mayPay' | 'mayContinue', title: string, text: string, step: Step) {
    const isAllowed = () => paidPostConditions(page.state(), inputs())[right];
    if (!isAllowed()) return;
    await page.askAndRun(
      async () => (await isConfirmed(title, text, { text: '确认' })) && isAllowed(),
      settle(step),
    );
  }

  return {
    ...page.view,
    readAccount,
    query: () => page.run(settle(recovery.recover)),

    pay(): Promise<void> {
      const { offerId, diamondAmount } = inputs().offer;
      const text = `使用 ${diamondAmount} 钻解锁本篇图文？付款结果以订单核验为准；内容尚未刷新不等于付款失败，请查询原支付记录，不要再次支付。`;
      return ask('mayPay', '确认钻石支付', text, () => recovery.begin(offerId, diamondAmount));
    },

    async continueOriginal(): Promise<void> {
      const { attempt } = page.state();
      if (!attempt) return;
      const text = `会先查询原记录；若尚未完成，将使用原记录继续尝试扣除 ${attempt.diamondAmount} 钻，不创建新订单。如只想查看结果，请选择“查询原支付记录”。`;
      await ask('mayContinue', '继续原支付', text, recovery.retryOriginal);
    },

    recharge(): void {
      if (!isShown() || page.state().busy) return;
      page.stop();
      inputs().onRecharge?.();
    },
  };
}
