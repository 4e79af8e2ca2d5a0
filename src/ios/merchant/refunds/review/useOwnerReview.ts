import { useEffect, useState } from 'react';

import type { Operation, RunningOperation } from '../../../../core/currentness/createOperations';
import { useOperation } from '../../../../core/currentness/useOperation';
import { hasEdits } from '../../../../core/edits';
import { isConfirmed } from '../../../../core/isConfirmed';
import { isAccessRefusal } from '../../../../core/request/apiError';
import type { RefreshHandle } from '../../../../merchant/refunds/course/CourseDiamondRefundReviewPanel';
import { useLatest } from '../../../../navigation/useLatest';
import { useIOSRouteFocus, useIOSUnsavedChanges } from '../../../../ui/ios/routeContext';
import { cashAmountInput } from '../../../finance/cashUnits';
import { refundDecisionStore } from '../draft/refundDecisionStore';
import type { DecisionInput, HeldEdits } from '../refundDecision';
import type { FinanceScope } from '../../financeScope';
import { lookupOwnerDecision, readOwnerReview, submitOwnerDecision } from './ownerDecisionClient';
import { type OwnerDecisionRecord, ownerDecisionStorage } from './ownerDecisionStorage';
import type { OwnerReviewSnapshot } from './ownerReview';
import {
  decisionSummary,
  failureSentence,
  lookupSentence,
  RECEIPT_CHECKED,
  UnreadableJournalError,
} from './reviewTexts';

export interface OwnerReviewProps extends HeldEdits {
  scope: FinanceScope;
  refundId: string;
  enabled?: boolean;
  onClose: () => void;
  onAccessDenied?: () => void;
  onRefreshChange?: (handle: RefreshHandle | null) => void;
}

interface Findings {
  snapshot: OwnerReviewSnapshot | null;
  record: OwnerDecisionRecord | null;
  /** A decision without a key was sent, and nothing can tell how it ended. */
  isLegacyBlocked: boolean;
  /** The refund was read after its decision was proven not applied. */
  mayReconfirm: boolean;
  needsReload: boolean;
}

const UNREAD: Findings = {
  snapshot: null,
  record: null,
  isLegacyBlocked: false,
  mayReconfirm: false,
  needsReload: false,
};

/** The review of one refund. Another scope or refund needs another one. */
export function useOwnerReview(props: OwnerReviewProps) {
  const { scope, refundId, edits, setEdits, enabled = false, onClose, onRefreshChange } = props;
  const [found, setFound] = useState(UNREAD);
  const { run, askAndRun, say, isCurrent, active, busy, message, failed } = useOperation([], {
    active: useIOSRouteFocus().focused,
    sentenceFor: failureSentence,
  });
  const { snapshot, record } = found;
  const amount = snapshot ? cashAmountInput(snapshot.refund.requestedMinor, snapshot.order) : '';
  const input: DecisionInput = { decision: 'approve', amount, reason: '', ...edits };
  useIOSUnsavedChanges(!record && hasEdits(edits));
  const readRecord = async () => ownerDecisionStorage(scope, refundId).read();

  function show(running: RunningOperation, changes: Partial<Findings>): void {
    if (running.isCurrent()) setFound((before) => ({ ...before, ...changes }));
  }

  /** A failure may have left a record behind, so the journal is read again. */
  const task =
    (operation: Operation): Operation =>
    (running) =>
      operation(running).catch(async (error: unknown) => {
        if (!running.isCurrent()) return;
        if (isAccessRefusal(error)) {
          setFound(UNREAD);
          props.onAccessDenied?.();
        } else {
          show(running, {
            record: await readRecord().catch(() => Promise.reject(new UnreadableJournalError())),
          });
        }
        throw error;
      });

  const load = task(async (running) => {
    try {
      const review = await readOwnerReview(scope, refundId, running.signal, running.isCurrent);
      const stored = await readRecord();
      const draft = await refundDecisionStore(scope, refundId).read();
      if (!running.isCurrent()) return;
      setFound({
        snapshot: review,
        record: stored,
        isLegacyBlocked: !stored && draft?.pending === true,
        mayReconfirm: Boolean(stored?.rejection),
        needsReload: false,
      });
    } catch (error) {
      show(running, { snapshot: null, needsReload: true });
      throw error;
    }
  });

  const inputs = JSON.stringify([snapshot, input, enabled]);
  const latest = useLatest({ inputs, load });
  const isUnchanged = () => isCurrent() && latest.current.inputs === inputs;

  useEffect(() => {
    setFound(UNREAD);
    void run(latest.current.load);
  }, [run, latest]);

  useEffect(() => {
    if (!active) return;
    onRefreshChange?.({ refresh: () => void run(latest.current.load), refreshing: busy });
    return () => onRefreshChange?.(null);
  }, [onRefreshChange, active, busy, run, latest]);

  function submit(): void {
    const summary = snapshot && decisionSummary(snapshot, input);
    if (!snapshot || !summary) return say('请核对原申请、同意金额和审核理由', { failed: true });
    const confirm = async () =>
      (await isConfirmed('确认原申请的审核决定？', summary, { text: '确认' })) && isUnchanged();
    const send = task(async (running) => {
      await submitOwnerDecision(scope, snapshot, input, running.signal, running.isCurrent, enabled);
      show(running, { record: await readRecord() });
      return RECEIPT_CHECKED;
    });
    void askAndRun(confirm, send);
  }

  const lookUp = task(async (running) => {
    const outcome = await lookupOwnerDecision(scope, refundId, running.signal, running.isCurrent);
    show(running, { record: await readRecord(), mayReconfirm: false });
    return lookupSentence(outcome);
  });

  async function leave(): Promise<void> {
    if (record || input.reason === '') return onClose();
    const warning = '返回会放弃当前未提交的输入，原审核记录仍保留。';
    const isYes = await isConfirmed('审核资料尚未提交', warning, {
      text: '放弃本次输入',
      style: 'destructive',
    });
    if (isYes && isUnchanged()) onClose();
  }

  const isSpokenFor = record !== null && !(record.rejection && found.mayReconfirm);
  return {
    ...found,
    input,
    active,
    busy,
    message,
    failed,
    isLocked: busy || isSpokenFor || found.isLegacyBlocked,
    edit: (changes: Partial<DecisionInput>) => setEdits((before) => ({ ...before, ...changes })),
    submit,
    refresh: () => void run(load),
    lookUp: () => void run(lookUp),
    leave: () => void leave(),
  };
}
