import { ensure, fault } from '../../../../core/ensure';
import { financialRequest, verifyAccess, type IsCurrent } from '../../../../core/finance/financialRequest';
import { exclusive } from '../../../../core/journal/exclusive';
import { isSameJsonText } from '../../../../core/json';
import { requireCashUnits } from '../../../finance/cashUnits';
import { parseApplicationAmount } from '../../../finance/withdrawal/parseApplicationAmount';
import { checkedMerchantRefund, checkedOpenRefund, type OwnerQueueRefund } from '../ownerQueueRefund';
import { decisionShape, type SentDecision, sentReason, showsDecision } from '../refundDecision';
import { findMerchantRefund } from '../refundQueue';
import type { FinanceScope } from '../../financeScope';
import { refundLock, whileWanted } from '../decisionSteps';
import { type RefundDecisionDraft, refundDecisionStore, sentDraft } from './refundDecisionStore';

/** What remains refundable of the order isn't known here: the platform tests it. */
export function refundDecisionBody({ original, ...typed }: RefundDecisionDraft): SentDecision {
  requireCashUnits(original);
  const decision = decisionShape.require(typed.decision, fault('请重新选择审核决定'));
  const reason = sentReason.require(typed.reason.trim(), fault('请填写审核理由，最多2000字'));
  if (decision === 'reject') return { decision, reason };
  const approvedMinor = parseApplicationAmount(typed.amount);
  ensure(approvedMinor <= original.requestedMinor, '批准金额不能超过用户申请金额');
  return { decision, reason, approvedMinor };
}

/** Sends a decision that has no request key. Once `persist` has it as sent, it's never sent again. */
export async function submitMerchantRefund(
  scope: FinanceScope,
  draft: RefundDecisionDraft,
  signal: AbortSignal,
  isCurrent: IsCurrent,
  persist: (draft: RefundDecisionDraft) => Promise<void>,
  enabled = false,
): Promise<OwnerQueueRefund> {
  ensure(enabled, '本版暂不提交退款审核，可先保存本机资料');
  ensure(!draft.pending && !draft.acknowledged, '原审核已提交或结果待确认，请勿重复审核');
  const original = checkedOpenRefund(draft.original);
  const sent = sentDraft({ ...draft, original });
  const body = refundDecisionBody(sent);
  const busy = fault('原审核正在核对，请勿重复操作');

  return exclusive(refundLock('refund draft decision', scope, original.id), busy, async () => {
    const step = whileWanted(signal, isCurrent, '当前审核页面已变化，请重新进入');
    const proveAccess = () => step(verifyAccess(scope, signal, 'finance', isCurrent));

    const stored = await step(refundDecisionStore(scope, original.id).read());
    ensure(!stored?.pending, '原审核已有待处理记录，请只查询原申请');
    const listed = await step(findMerchantRefund(scope, original.id, signal, isCurrent));
    ensure(isSameJsonText(listed, original), '原退款申请已变化，请重新核对后准备，不能沿用旧确认');

    await step(persist(sent));
    await proveAccess();
    const post = { method: 'POST', body: JSON.stringify(body), retryCount: 0, signal } as const;
    const decided = checkedMerchantRefund(
      await step(financialRequest(scope, `/refunds/${original.id}/owner-decision`, post, isCurrent)),
    );
    await proveAccess();
    requireCashUnits(decided);
    ensure(showsDecision(decided, original, body), '审核回执与原申请不一致，请保留资料，不要重复提交');
    await step(persist({ ...sent, acknowledged: true }));
    return decided;
  });
}
