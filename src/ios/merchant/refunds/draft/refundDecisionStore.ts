import { ensure, fault } from '../../../../core/ensure';
import { isUuidText } from '../../../../core/ids';
import { isRecord } from '../../../../core/json';
import { is } from '../../../../core/shape';
import { cashAmountInput } from '../../../finance/cashUnits';
import { businessActionStorage } from '../../../growth/businessActionStorage';
import { checkedOpenRefund, type OwnerQueueRefund } from '../ownerQueueRefund';
import { type DecisionInput, decisionShape } from '../refundDecision';
import type { FinanceScope } from '../../financeScope';
import { rememberRefund } from './refundCatalogue';

export interface RefundDecisionDraft extends DecisionInput {
  version: 1;
  /** True from the moment before the decision is sent, and for good. */
  pending: boolean;
  receiptId: string | null;
  original: OwnerQueueRefund;
  /** A reply that matches the refund has come. */
  acknowledged: boolean;
}

export function newRefundDecision(refund: unknown): RefundDecisionDraft {
  const original = checkedOpenRefund(refund);
  return {
    version: 1,
    pending: false,
    receiptId: null,
    original,
    decision: 'approve',
    amount: cashAmountInput(original.requestedMinor, original),
    reason: '',
    acknowledged: false,
  };
}

export function sentDraft(draft: RefundDecisionDraft): RefundDecisionDraft {
  return { ...draft, reason: draft.reason.trim(), pending: true, receiptId: draft.original.id };
}

const storedDraft = is.record({
  version: is.equal(1),
  pending: is.boolean,
  receiptId: is.nullable(is.string),
  original: isRecord,
  decision: decisionShape,
  amount: is.text(0, 30),
  reason: is.text(0, 2000),
  acknowledged: is.boolean,
});

function checkedDraft(value: unknown, refundId: string): RefundDecisionDraft {
  const draft = storedDraft
    .where(({ original }) => original.id === refundId)
    .where((it) => (it.pending ? it.receiptId === refundId : it.receiptId === null && !it.acknowledged))
    .require(value, fault('原审核资料暂时无法读取，请保留记录并核对'));
  return { ...draft, original: checkedOpenRefund(draft.original) };
}

export function refundDecisionStore(scope: FinanceScope, refundId: string) {
  const { accountId, communityId } = scope;
  ensure(isUuidText(refundId) && accountId && communityId, '原申请编号尚未确认');
  const slot = businessActionStorage(accountId, `merchant-refund:${communityId}:${refundId}`);
  return {
    async read(): Promise<RefundDecisionDraft | null> {
      const stored = await slot.read();
      return stored === null ? null : checkedDraft(stored, refundId);
    },
    async write(draft: RefundDecisionDraft): Promise<void> {
      const checked = checkedDraft(draft, refundId);
      // The catalogue comes first, so that no draft is ever stored without a way back to it.
      await rememberRefund(scope, checked.original);
      await slot.write(checked);
    },
  };
}
