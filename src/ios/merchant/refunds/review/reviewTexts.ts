import { fieldsOf } from '../../../../core/request/apiError';
import { cashMoneyValue } from '../../../finance/cashUnits';
import type { DecisionInput } from '../refundDecision';
import type { OwnerDecisionLookup } from './ownerDecisionOutcomes';
import type { OwnerDecisionRecord } from './ownerDecisionStorage';
import { ownerDecisionBody, type OwnerReviewSnapshot } from './ownerReview';

export const RECEIPT_CHECKED = '已核对原审核回执，后续退款到账仍以原渠道记录为准。';

export class UnreadableJournalError extends Error {}

const FAILURES = new Map<unknown, string>([
  [401, '登录已失效，请重新登录'],
  [403, '当前账号没有审核权限，请重新核对'],
  [404, '原审核服务暂不可用，请保留记录，稍后查询'],
  [409, '原申请或审核内容已变化，请重新读取核对；原提交未确认前请勿再次审核'],
]);

export function failureSentence(error: unknown): string {
  if (error instanceof UnreadableJournalError) return '本机原审核记录暂不可读，请保留资料联系支持';
  return FAILURES.get(fieldsOf(error).status) ?? '本次审核结果尚未确认，请保留记录并查询原审核，勿再次提交';
}

export function lookupSentence(found: OwnerDecisionLookup): string {
  if (found?.status === 'completed') return RECEIPT_CHECKED;
  return found?.status === 'rejected'
    ? '这次审核请求已确认未执行。请重新读取原申请并确认新的审核，原记录仍保留。'
    : '原审核结果尚未确认，请稍后继续查询；不要再次提交。';
}

export function recordSentence({ receipt, rejection }: OwnerDecisionRecord): string {
  if (rejection)
    return '这次审核请求已确认未执行，并非退款申请被拒绝。请重新读取当前申请，再确认新的审核；原记录仍保留。';
  return receipt
    ? '原审核已核对，不会再次提交；这不代表退款已到账。'
    : '原审核结果待确认，仅查询同一原记录，不再提交新审核。';
}

/** What the owner confirms; null when the input makes no decision. */
export function decisionSummary(snapshot: OwnerReviewSnapshot, input: DecisionInput): string | null {
  const { refund, order } = snapshot;
  try {
    const { approvedMinor, reason } = ownerDecisionBody(snapshot, input.decision, input.amount, input.reason);
    return [
      `原退款单：${refund.refundNo}`,
      `原订单：${order.orderNo}`,
      `用户申请：${cashMoneyValue(refund.requestedMinor, order)}`,
      approvedMinor === undefined
        ? '审核决定：拒绝申请'
        : `同意金额：${cashMoneyValue(approvedMinor, order)}`,
      `审核理由：${reason}`,
      '审核决定不代表原渠道退款已到账。',
    ].join('\n');
  } catch {
    return null;
  }
}
