/*
 * Drives the App Store panel for yearly plans: it starts, continues and queries a purchase and
 * turns each result or failure into a sentence for the user. Actions run one way: a client is made
 * for a plan, the action runs, its error becomes a message, and the phone's record is looked up
 * again. Starting a purchase never reports success, since only a query of the order can tell
 * whether it was paid and took effect. Results that arrive after the operation has stopped being
 * current are dropped.
 */
import { useEffect, useState } from 'react';

import type { RunningOperation } from '../../../core/currentness/createOperations';
import { useOperation } from '../../../core/currentness/useOperation';
import { useScoped } from '../../../core/currentness/useScoped';
import { isConfirmed } from '../../../core/isConfirmed';
import { userFacingError } from '../../../core/messages/userFacing';
import { useReading } from '../../../core/useReading';
import { useLatest } from '../../../navigation/useLatest';
import { useOptionalStorePurchases } from '../../store/useStorePurchases';
import type { PlanPanelProps } from '../PanelScope';
import { CommunityPlanPurchaseError } from './CommunityPlanPurchaseError';
import { createIOSCommunityPlanPurchase } from './createIOSCommunityPlanPurchase';
import { planStorePort } from './planStorePort';
import type { PlanPurchaseOutcome } from './recoverPlanPurchase';
import { iosCommunityPlanPurchaseEnabled } from './releaseGate';

/**
 * Keyed by the outcome's status type, so a new status doesn't compile until it has a sentence
 * here.
 */
const OUTCOMES: Record<PlanPurchaseOutcome['status'], string> = {
  none: '暂未找到需要继续核对的购买记录。查询不会发起付款。',
  not_found: '暂未找到这次购买的订单，请稍后查询或联系客服。购买记录会保留，勿重复付款。',
  pending: '这次购买的付款结果尚未确认，请稍后再查，勿重复付款。',
  activation_pending: '付款已确认，当前方案状态仍需核对。请刷新查看实际生效结果。',
  active: '年度方案已生效，请查看当前版本和有效期。',
  refunded: '这次购买显示已退款，方案及使用权限请以更新后的结果为准。',
  needs_review: '这次购买有部分退款，请联系客服核对方案状态，暂不能再次购买。',
  closed: '这次购买已关闭，购买记录会保留。如需再次购买，请联系客服核对。',
};

const STARTED = '已发起 App Store 购买流程，尚不能确认是否付款或生效。请查询购买与生效状态，勿重复付款。';

/**
 * Tries the most specific source first: the purchase's own errors already carry a sentence, a
 * cancelled purchase is known only by its message text, and the rest get wording for a payment
 * whose result is unknown.
 */
function sentenceFor(error: unknown): string {
  if (error instanceof CommunityPlanPurchaseError) return error.message;
  if (error instanceof Error && error.message === 'COMMUNITY_PLAN_PURCHASE_CANCELLED') {
    return '已取消前往 App Store，未发起这次付款。购买记录会保留，请使用下方可用入口继续这次购买或查询；不会自动付款。';
  }
  return userFacingError(error, '购买结果暂未确认，请先查询购买记录，勿重复付款。', {
    operation: 'write',
    payment: true,
  });
}

const confirm = () =>
  isConfirmed(
    '查看年度方案价格',
    '继续后会生成购买记录并读取 App Store 价格，此时不会付款。只有在 Apple 系统窗口确认后才会发起付款。取消后如已生成记录，仍需先核对这次购买的结果。',
    { text: '继续查看价格' },
  );

/** What the App Store's panel holds and does. */
export function useAnnualPlanPurchase({
  token,
  accountId,
  communityId,
  workspace,
  owner,
  onRefresh,
}: PlanPanelProps) {
  const store = useOptionalStorePurchases();
  // The connected store must belong to the account shown in the panel. A missing store, or one of
  // another account, leaves purchases off.
  const enabled =
    iosCommunityPlanPurchaseEnabled() && owner && store?.ownerUserId === accountId && store.connected;
  const latest = useLatest({ store, enabled, onRefresh });
  const { isCurrent, busy, message, run, say } = useOperation([], { sentenceFor, active: owner });
  /** Null while it isn't known whether this phone holds a record. */
  const [hasLocal, setHasLocal] = useState<boolean | null>(null);

  // A client takes the enabled value at the moment it is made, but gets the store through a
  // function, so the port can reach the latest one.
  const { flow, readHasLocal } = useScoped([isCurrent], () => {
    const clientFor = (planId = workspace.currentPlan.id) =>
      createIOSCommunityPlanPurchase({
        scope: { token, accountId, communityId, planId },
        enabled: latest.current.enabled,
        current: isCurrent,
        store: planStorePort(() => latest.current.store, isCurrent),
      });
    const exists = async () => (await clientFor().readLocal()) !== null;
    // A failed read becomes null and not false, so the panel doesn't claim there is no record when
    // it merely couldn't look.
    return { flow: clientFor, readHasLocal: () => exists().catch(() => null) };
  });

  useEffect(() => {
    if (!owner) return;
    void readHasLocal().then((known) => {
      if (!isCurrent()) return;
      setHasLocal(known);
      if (known === null) say('购买记录暂时无法读取，请稍后重试；当前不会发起付款。');
    });
  }, [owner, readHasLocal, isCurrent, say]);

  const { value: continuablePlanId } = useReading([store?.pending], {
    paused: !enabled || busy,
    async read(signal) {
      // The first client reads the record, and a second one made for the record's own plan asks
      // whether it can be continued. The value is that plan's id, or something falsy when there is
      // no record or it can't go on.
      const record = await flow().readLocal();
      return record && (await flow(record.planId).readContinuable(signal)) && record.planId;
    },
    failure: () => '',
  });

  /** Whatever became of the action, the panel then looks whether there is a record. */
  const act = (action: (running: RunningOperation) => Promise<void>) =>
    void run(async (running) => {
      // The error is caught here, inside the operation, so the record is looked up after a failure
      // as well: a purchase that was cancelled or broke off may already have left one.
      await action(running).catch((error: unknown) => say(sentenceFor(error)));
      if (!running.isCurrent()) return;
      const known = await readHasLocal();
      if (running.isCurrent()) setHasLocal(known);
    });

  return {
    enabled,
    busy,
    message,
    hasLocal,
    continuablePlanId,
    hasPendingPayment: Boolean(store?.pending),

    purchase: (planId: string) =>
      act(async (running) => {
        const client = flow(planId);
        // The operation may have stopped being current while the dialog was open, so that is
        // checked again before anything is started.
        if (!(await confirm()) || !running.isCurrent()) return;
        await client.purchase(running.signal);
        say(STARTED);
      }),

    continuePurchase: (planId: string) =>
      act(async ({ signal }) => {
        await flow(planId).continuePurchase(signal);
        say(STARTED);
      }),

    query: (withStore: boolean) =>
      act(async (running) => {
        const { status } = await flow().recover(running.signal, withStore);
        if (!running.isCurrent()) return;
        say(OUTCOMES[status]);
        // The refresh runs after every answered query, even one that found no record, and isn't
        // awaited, so a slow refresh doesn't hold up the action.
        void latest.current.onRefresh();
      }),
  };
}
