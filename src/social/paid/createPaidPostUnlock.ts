import { createViewState } from '../../core/createViewState';
import { createLatestRequest } from '../../core/currentness/createLatestRequest';
import { isConfirmed } from '../../core/isConfirmed';
import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import { appLifecycle } from '../../platform/appLifecycle';
import { isInForeground } from '../../platform/foreground';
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

type Operation = () => Promise<PaidPostUnlockResult>;

export type PaidPostUnlock = ReturnType<typeof createPaidPostUnlock>;

/** The unlocking of one offer. `inputs` answers what the page says now. */
export function createPaidPostUnlock(inputs: () => PaidPostUnlockInputs) {
  const { client, recovery } = inputs();
  const unread = { capabilities: null, wallet: null, accountLoading: true, accountError: '' };
  const { getSnapshot, subscribe, change } = createViewState<PaidPostState>({
    ...unread,
    outcome: null,
    attempt: null,
    message: '',
    busy: false,
  });
  const accountRead = createLatestRequest();
  let isOpen = false;
  /** Counts the app's comings and goings. What began in an earlier stay isn't shown. */
  let stay = 0;
  /** Only the yes to the latest question counts. */
  let question = 0;
  /** A receipt that was seen once outweighs every later failure or missing receipt. */
  let settled: 'paid' | 'revoked' | null = null;

  const isInFront = () => isOpen && isInForeground();
  const isFree = () => isInFront() && !getSnapshot().busy;

  function endStay(): void {
    stay += 1;
    question += 1;
    accountRead.abort();
  }

  async function refreshAccount(): Promise<void> {
    if (!isInFront()) return;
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

  async function run(operation: Operation, { refreshes = false, rereadsPost = true } = {}): Promise<void> {
    if (!isFree()) return;
    const mine = stay;
    change({ busy: true, message: '' });
    try {
      const { state, original = null } = await operation();
      if (mine !== stay) return;
      if (state === 'paid' || state === 'revoked') settled = state;
      const outcome = settled ?? state;
      change({ outcome, attempt: settled ? null : original });
      const refreshFailed = (refreshes || settled !== null) && (await failsToRefresh(rereadsPost));
      if (mine === stay) change({ message: paidPostOutcomeMessage(outcome, refreshFailed) });
    } catch (failure) {
      if (mine !== stay) return;
      const message = settled ? paidPostOutcomeMessage(settled, true) : paidPostErrorMessage(failure);
      change({ outcome: settled ?? 'pending', message });
    } finally {
      change({ busy: false });
      if (mine !== stay) void run(recovery.recover, { refreshes: true });
    }
  }

  async function ask(right: 'mayPay' | 'mayContinue', title: string, text: string, operation: Operation) {
    const isAllowed = () => isFree() && paidPostConditions(getSnapshot(), inputs())[right];
    if (!isAllowed()) return;
    const mine = ++question;
    const isYes = await isConfirmed(title, text, { text: '确认' });
    if (!isYes || mine !== question || !isAllowed()) return;
    question += 1;
    await run(operation);
  }

  return {
    getSnapshot,
    subscribe,
    readAccount,
    query: () => run(recovery.recover),

    pay(): Promise<void> {
      const { offerId, diamondAmount } = inputs().offer;
      const text = `使用 ${diamondAmount} 钻解锁本篇图文？付款结果以订单核验为准；内容尚未刷新不等于付款失败，请查询原支付记录，不要再次支付。`;
      return ask('mayPay', '确认钻石支付', text, () => recovery.begin(offerId, diamondAmount));
    },

    async continueOriginal(): Promise<void> {
      const { attempt } = getSnapshot();
      if (!attempt) return;
      const text = `会先查询原记录；若尚未完成，将使用原记录继续尝试扣除 ${attempt.diamondAmount} 钻，不创建新订单。如只想查看结果，请选择“查询原支付记录”。`;
      await ask('mayContinue', '继续原支付', text, recovery.retryOriginal);
    },

    recharge(): void {
      if (!isFree()) return;
      question += 1;
      inputs().onRecharge?.();
    },

    open() {
      isOpen = true;
      readAccount();
      void run(recovery.recover);
      let wasInFront = isInForeground();
      const stop = appLifecycle.onState((state) => {
        const inFront = state === 'active';
        if (inFront !== wasInFront) endStay();
        wasInFront = inFront;
        void run(recovery.recover, { refreshes: true, rereadsPost: !inputs().pageRereads });
      });
      return () => {
        isOpen = false;
        endStay();
        stop();
      };
    },
  };
}
