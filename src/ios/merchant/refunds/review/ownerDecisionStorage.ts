import { ensure, fault } from '../../../../core/ensure';
import { record } from '../../../../core/finance/financialValues';
import { isUuidText } from '../../../../core/ids';
import { queued } from '../../../../core/journal/exclusive';
import { isSafeInteger, isSameJsonText, recordOf } from '../../../../core/json';
import { typedYuan } from '../../../../core/money';
import { is } from '../../../../core/shape';
import { textOf } from '../../../../core/text';
import { type BusinessActionSlot, businessActionStorage } from '../../../growth/businessActionStorage';
import type { FinanceScope } from '../../financeScope';
import { refundLock } from '../decisionSteps';
import {
  checkedOwnerReceipt,
  checkedOwnerRejection,
  type OwnerDecisionReceipt,
  type OwnerDecisionRejection,
  type OwnerDecisionRequest,
} from './ownerDecisionOutcomes';
import { checkedOwnerReview, ownerDecisionBody } from './ownerReview';

/** With neither a receipt nor a rejection, the decision is unconfirmed. */
export interface OwnerDecisionRecord extends OwnerDecisionRequest {
  version: 1;
  /** It stays true after an outcome, so that the slot never lets the record go. */
  pending: true;
  receiptId: string;
  receipt: OwnerDecisionReceipt | null;
  rejection: OwnerDecisionRejection | null;
}

function checkedRecord(value: unknown, scope: FinanceScope, refundId: string): OwnerDecisionRecord {
  const head = is
    .record({
      version: is.equal(1),
      pending: is.equal(true),
      receiptId: is.string,
      requestKey: isUuidText,
      actorUserId: is.equal(scope.accountId),
      communityId: is.equal(scope.communityId),
      refundId: is.equal(refundId),
    })
    .where(({ receiptId, requestKey }) => receiptId === requestKey)
    .require(value, fault('本机原审核记录尚未核实，请保留资料'));
  const stored = recordOf(value);
  const review = checkedOwnerReview(stored.review, scope, refundId);
  const { decision, approvedMinor, reason } = record(stored.body);
  const amount = isSafeInteger(approvedMinor) ? typedYuan(approvedMinor) : '';
  const body = ownerDecisionBody(review, decision, amount, textOf(reason));
  ensure(isSameJsonText(body, stored.body), '原审核内容已变化，请保留记录');

  const sent = { ...head, review, body };
  const receipt = stored.receipt === null ? null : checkedOwnerReceipt(stored.receipt, sent);
  const rejection = stored.rejection === null ? null : checkedOwnerRejection(stored.rejection, sent);
  ensure(!(receipt && rejection), '原审核记录状态不一致，请保留资料');
  return { ...sent, receipt, rejection };
}

export function assertStoredDecision(stored: OwnerDecisionRecord | null, written: OwnerDecisionRecord): void {
  ensure(isSameJsonText(stored, written), '本机原审核记录未完整保存，请先核对记录，暂不提交审核');
}

/** The journal of one refund. A record only gains its outcome, and gives way only once it's proven not applied. */
export function ownerDecisionStorage(scope: FinanceScope, refundId: string) {
  const { accountId, communityId } = scope;
  ensure([accountId, communityId, refundId].every(isUuidText), '原审核归属尚未确认');
  const current = businessActionStorage(accountId, `owner-refund-recovery:${communityId}:${refundId}`);
  const archive = (requestKey: string) =>
    businessActionStorage(accountId, `owner-refund-archive:${communityId}:${refundId}:${requestKey}`);

  async function readFrom(slot: BusinessActionSlot): Promise<OwnerDecisionRecord | null> {
    const stored = await slot.read();
    return stored === null ? null : checkedRecord(stored, scope, refundId);
  }

  async function writeTo(slot: BusinessActionSlot, written: OwnerDecisionRecord): Promise<void> {
    await slot.write(written);
    assertStoredDecision(await readFrom(slot), written);
  }

  return {
    read: () => readFrom(current),

    async readArchived(requestKey: string): Promise<OwnerDecisionRecord | null> {
      ensure(isUuidText(requestKey), '原审核记录尚未核实');
      const archived = await readFrom(archive(requestKey));
      ensure(!archived || archived.requestKey === requestKey, '原审核记录归属不一致');
      return archived;
    },

    write: (given: OwnerDecisionRecord) =>
      queued(refundLock('owner decision journal', scope, refundId), async () => {
        const next = checkedRecord(given, scope, refundId);
        const last = await readFrom(current);
        if (last?.requestKey === next.requestKey) {
          const keeps = (name: keyof OwnerDecisionRecord) =>
            !last[name] || isSameJsonText(last[name], next[name]);
          ensure(
            (['body', 'review', 'receipt', 'rejection'] as const).every(keeps),
            '原审核记录不能被新的决定覆盖',
          );
        } else if (last) {
          ensure(last.rejection && !next.receipt && !next.rejection, '原审核未确认，不能开始新的审核');
          await writeTo(archive(last.requestKey), last);
        }
        await writeTo(current, next);
      }),
  };
}
