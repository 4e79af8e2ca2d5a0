import { useEffect, useState } from 'react';

import type { Operation, RunningOperation } from '../../../core/currentness/createOperations';
import { useOperation } from '../../../core/currentness/useOperation';
import { isConfirmed } from '../../../core/isConfirmed';
import { createAndroidSecureUuid } from '../../../core/secureIds';
import { useAndroidPendingChanges } from '../../../navigation/useAndroidPendingChanges';
import { useLatest } from '../../../navigation/useLatest';
import { merchantPorts, type MerchantSession } from '../../merchantPorts';
import type { MerchantPage } from '../../records/merchantPage';
import type { MerchantRefund, MerchantRefundDecisionInput } from '../../records/merchantRefund';
import {
  createOwnerRefundRecoveryClient,
  type OwnerRefundPendingSummary,
} from './createOwnerRefundRecoveryClient';
import { type DecisionDraft, NO_DECISION } from './OwnerDecisionForm';
import { OwnerRefundFailure, ownerRefundSentence } from './ownerRefundFailure';
import type { OwnerRefundReceipt } from './ownerRefundReceipt';
import { ownerRefundSwitches } from './ownerRefundRelease';
import type { OwnerRefundReview } from './ownerRefundReview';
import type { OwnerRefundPorts } from './ownerRefundScope';
import { decisionQuestion } from './ownerRefundTexts';

interface Shown {
  queue: MerchantPage<MerchantRefund> | null;
  pending: OwnerRefundPendingSummary | null;
  review: OwnerRefundReview | null;
  receipt: OwnerRefundReceipt | null;
  /** The refund that is open, also while it's being read. */
  openId: string;
}

const NOTHING: Shown = { queue: null, pending: null, review: null, receipt: null, openId: '' };

/**
 * What the reviewer sees and can do. What was read goes when the app leaves; what was typed stays, and with it the open
 * refund is opened again on return. Both go with the right.
 */
export function useOwnerRefundReview(session: MerchantSession, ports?: OwnerRefundPorts) {
  const [page, setPage] = useState(1);
  const [shown, setShown] = useState(NOTHING);
  const [drafts, setDrafts] = useState<Record<string, DecisionDraft>>({});
  const operation = useOperation([], {
    sentenceFor: (error) => ownerRefundSentence(error, '原审核结果暂时无法核实，请稍后再试'),
    onLeave: () => setShown(({ openId }) => ({ ...NOTHING, openId })),
  });
  const { run, stop, askAndRun, say, busy, message, failed } = operation;
  const isCurrent = () => operation.isCurrent() && (ports?.isCurrent() ?? true);
  const switches = ownerRefundSwitches(ports);
  /** As far as is known, it waits for a decision, and this phone has recorded none. */
  function mayWait(refundId: string): boolean {
    const { pending, review, queue } = shown;
    if (pending?.refundId === refundId && !pending.rejected) return false;
    if (review?.refund.id === refundId) return review.refund.status === 'owner_review';
    return !queue || queue.total > queue.items.length || queue.items.some(({ id }) => id === refundId);
  }
  const hasText = Object.entries(drafts).some(
    ([id, { value, reason }]) => (value !== '' || reason !== '') && mayWait(id),
  );
  useAndroidPendingChanges('management', hasText, () => setDrafts({}));
  const draft = (shown.review && drafts[shown.review.refund.id]) ?? NO_DECISION;
  const mayDecide = switches.writesEnabled && (!shown.pending || shown.pending.rejected);

  function show(next: Partial<Shown>): void {
    if (isCurrent()) setShown((before) => ({ ...before, ...next }));
  }

  const setDraft = (refundId: string, next: DecisionDraft) =>
    setDrafts((typed) => ({ ...typed, [refundId]: next }));

  // The client is made for each use, so that an id which it refuses ends in a sentence.
  const client = () =>
    createOwnerRefundRecoveryClient({
      ...merchantPorts(session, isCurrent),
      uuid: createAndroidSecureUuid,
      ...ports,
      isCurrent,
      onAccessDenied() {
        show(NOTHING);
        setDrafts({});
      },
    });

  /** After a conflict the refund has to be opened again. */
  const closingOnConflict =
    (action: Operation): Operation =>
    (running) =>
      action(running).catch((error: unknown) => {
        if (error instanceof OwnerRefundFailure && error.kind === 'conflict')
          show({ review: null, openId: '' });
        throw error;
      });
  const act = (action: Operation) => void run(closingOnConflict(action));

  async function read(refundId: string, signal: AbortSignal): Promise<void> {
    show({ review: null, openId: refundId });
    try {
      show({ review: await client().review(refundId, signal) });
    } catch (error) {
      show({ openId: '' });
      throw error;
    }
  }

  const load = () =>
    act(async ({ signal }) => {
      const pending = await client().pending();
      show({ pending, queue: await client().queue(page, signal) });
      if (hasText && shown.openId && !shown.review) await read(shown.openId, signal);
    });
  const latestLoad = useLatest(load);
  useEffect(() => {
    latestLoad.current();
    return stop;
  }, [latestLoad, stop, page]);

  const open = (refundId: string) =>
    act(async ({ signal }) => {
      show({ receipt: null });
      await read(refundId, signal);
    });

  async function resultView(receipt: OwnerRefundReceipt, { signal }: RunningOperation): Promise<void> {
    show({ receipt, pending: null });
    setDraft(receipt.refundId, NO_DECISION);
    await read(receipt.refundId, signal);
  }

  const lookUp = () =>
    act(async (running) => {
      const answer = await client().recover(running.signal);
      switch (answer?.status) {
        case 'completed':
          return resultView(answer.receipt, running);
        case 'rejected':
          show({ review: null, receipt: null, openId: '' });
          show({ pending: await client().pending() });
          return '本次审核请求未执行，不是退款申请已被拒绝。请重新核对并确认。';
        case 'pending':
          return '原审核仍在处理中，请稍后再查；不会重新提交。';
        default:
          return '暂未查到原审核结果，原请求仍保留；不能据此重新提交。';
      }
    });

  function decide(input: MerchantRefundDecisionInput): void {
    const { review } = shown;
    if (!review || !mayDecide || busy) return;
    let question: string;
    try {
      question = decisionQuestion(review, client().confirmation(review, input));
    } catch (error) {
      return say(ownerRefundSentence(error, '请填写有效的审核金额和理由'), { failed });
    }
    void askAndRun(
      () => isConfirmed('确认退款审核', question, { text: '确认提交' }, '返回核对'),
      closingOnConflict(async (running) => {
        try {
          await resultView(await client().submit(review, input, true, running.signal), running);
        } finally {
          if (running.isCurrent()) show({ pending: await client().pending() });
        }
      }),
    );
  }

  const edit = (changes: Partial<DecisionDraft>) =>
    shown.review && setDraft(shown.review.refund.id, { ...draft, ...changes });
  const actions = { setPage, load, open, lookUp, edit, decide };
  return { ...shown, ...switches, ...actions, draft, page, busy, message, failed, mayDecide, isCurrent };
}
export type OwnerRefundDesk = ReturnType<typeof useOwnerRefundReview>;
