import { useEffect, useState } from 'react';

import type { Operation, RunningOperation } from '../../../../core/currentness/createOperations';
import { useOperation } from '../../../../core/currentness/useOperation';
import { ensure } from '../../../../core/ensure';
import { isConfirmed } from '../../../../core/isConfirmed';
import { isSameJsonText } from '../../../../core/json';
import { userFacingError } from '../../../../core/messages/userFacing';
import { useLatest } from '../../../../navigation/useLatest';
import { useIOSRouteFocus, useIOSUnsavedChanges } from '../../../../ui/ios/routeContext';
import { cashMoneyValue, requireCashUnits } from '../../../finance/cashUnits';
import type { OwnerQueueRefund } from '../ownerQueueRefund';
import type { DecisionInput, HeldEdits } from '../refundDecision';
import { findMerchantRefund } from '../refundQueue';
import type { FinanceScope } from '../../financeScope';
import { newRefundDecision, type RefundDecisionDraft, refundDecisionStore } from './refundDecisionStore';
import { refundDecisionBody, submitMerchantRefund } from './submitMerchantRefund';

export interface RefundFormProps extends HeldEdits {
  scope: FinanceScope;
  /** The refund as it was listed. */
  original: OwnerQueueRefund;
  enabled: boolean;
  onDone: () => void;
}

function questionAbout(draft: RefundDecisionDraft): string {
  const { approvedMinor } = refundDecisionBody(draft);
  return approvedMinor === undefined
    ? '拒绝此申请，用户仍可申请平台复核。'
    : `同意 ${cashMoneyValue(approvedMinor, draft.original)}。不表示退款已经到账。`;
}

/** The draft of one refund. Another scope or refund needs another form. */
export function useRefundDraft({ scope, original, enabled, onDone, edits, setEdits }: RefundFormProps) {
  const [saved, setSaved] = useState<RefundDecisionDraft | null>(null);
  const { run, askAndRun, say, isCurrent, active, busy, message, failed } = useOperation([], {
    active: useIOSRouteFocus().focused,
    sentenceFor: (error) => userFacingError(error, '原审核结果尚未确认，请保留资料并查询，不要重复提交'),
  });
  const kept = saved ?? newRefundDecision(original);
  const draft = kept.pending ? kept : { ...kept, ...edits };
  const isUnsaved = saved !== null && !isSameJsonText(draft, saved);
  useIOSUnsavedChanges(isUnsaved);

  const store = () => refundDecisionStore(scope, original.id);

  function adopt(running: RunningOperation, stored: RefundDecisionDraft | null): void {
    if (stored && running.isCurrent()) setSaved(stored);
  }

  async function persist(running: RunningOperation, next: RefundDecisionDraft): Promise<void> {
    ensure(running.isCurrent(), '审核已停止，请核对原记录');
    await store().write(next);
    // Another refund may be open by now, with edits of its own.
    if (!running.isCurrent()) return;
    setEdits({});
    setSaved(next);
  }

  const load: Operation = async (running) =>
    adopt(running, (await store().read()) ?? newRefundDecision(original));
  const latest = useLatest({ draft, load });
  useEffect(() => void run(latest.current.load), [run, latest]);

  /** The last message stays until the next one replaces it. */
  const task =
    (operation: Operation): Operation =>
    (running) => {
      say(message, { failed });
      return operation(running);
    };

  async function confirm(): Promise<boolean> {
    let question: string;
    try {
      question = questionAbout(draft);
    } catch (error) {
      say(userFacingError(error, '请核对审核金额和理由'), { failed: true });
      return false;
    }
    const isYes = await isConfirmed('确认原申请的审核决定？', question, { text: '确认' });
    return isYes && isSameJsonText(latest.current.draft, draft);
  }

  const save = task(async (running) => {
    requireCashUnits(draft.original);
    await persist(running, draft);
    return '资料已保存到本机，尚未提交审核决定。';
  });

  const prepareAgain = task(async (running) => {
    requireCashUnits(original);
    await persist(running, newRefundDecision(original));
  });

  const submit = task(async (running) => {
    const keep = (next: RefundDecisionDraft) => persist(running, next);
    await submitMerchantRefund(scope, draft, running.signal, running.isCurrent, keep, enabled);
    return '已收到审核回执；后续退款、分账和权益处理请以平台原记录为准。';
  });

  const lookUp = task(async (running) => {
    adopt(running, await store().read());
    return (await findMerchantRefund(scope, original.id, running.signal, running.isCurrent))
      ? '原申请仍在待办；这不能证明前次提交失败，请勿重复审核。'
      : '原申请已不在当前待办；这不代表审核或退款成功，请保留资料联系支持核对。';
  });

  async function leave(): Promise<void> {
    if (!isUnsaved) return onDone();
    const warning = '可以取消返回并保存资料；直接返回将放弃本次未保存的修改。';
    const isYes = await isConfirmed('审核资料尚未保存', warning, {
      text: '放弃未保存修改',
      style: 'destructive',
    });
    if (isYes && isCurrent()) onDone();
  }

  return {
    draft,
    message,
    failed,
    isOff: saved === null || busy || !active,
    edit: (changes: Partial<DecisionInput>) => setEdits((before) => ({ ...before, ...changes })),
    save: () => void run(save),
    prepareAgain: () => void run(prepareAgain),
    submit: () => void askAndRun(confirm, submit),
    lookUp: () => void run(lookUp),
    leave: () => void leave(),
  };
}
