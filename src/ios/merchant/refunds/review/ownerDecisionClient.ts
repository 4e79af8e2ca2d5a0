import { ensure, fault } from '../../../../core/ensure';
import { financialRequest, verifyAccess, type IsCurrent } from '../../../../core/finance/financialRequest';
import { uuid } from '../../../../core/ids';
import { exclusive } from '../../../../core/journal/exclusive';
import { isSameJsonText } from '../../../../core/json';
import { isProductionApi } from '../../../../core/release/runtimeConfig';
import { newRefundDecision, refundDecisionStore, sentDraft } from '../draft/refundDecisionStore';
import type { DecisionInput } from '../refundDecision';
import type { FinanceScope } from '../../financeScope';
import { refundLock, whileWanted } from '../decisionSteps';
import {
  checkedOwnerLookup,
  checkedOwnerReceipt,
  type OwnerDecisionLookup,
  type OwnerDecisionReceipt,
} from './ownerDecisionOutcomes';
import { assertStoredDecision, type OwnerDecisionRecord, ownerDecisionStorage } from './ownerDecisionStorage';
import { checkedOwnerReview, ownerDecisionBody, type OwnerReviewSnapshot } from './ownerReview';

const ONCE = { retryCount: 0, cache: 'no-store' } as const;

const decisionPath = ({ refundId, requestKey }: OwnerDecisionRecord) =>
  `/refunds/${refundId}/owner-decisions/${requestKey}`;

async function readOwned<T>(
  scope: FinanceScope,
  path: string,
  signal: AbortSignal,
  parse: (reply: unknown) => T,
  isCurrent: IsCurrent,
): Promise<T> {
  const address = `${path}?communityId=${encodeURIComponent(scope.communityId)}`;
  await verifyAccess(scope, signal, 'finance', isCurrent);
  const value = parse(await financialRequest(scope, address, { ...ONCE, signal }, isCurrent));
  await verifyAccess(scope, signal, 'finance', isCurrent);
  ensure(!signal.aborted && isCurrent(), '本次核对已停止');
  return value;
}

export function readOwnerReview(
  scope: FinanceScope,
  refundId: string,
  signal: AbortSignal,
  isCurrent: IsCurrent,
) {
  const parse = (reply: unknown) => checkedOwnerReview(reply, scope, refundId);
  return readOwned(scope, `/refunds/${refundId}/owner-review`, signal, parse, isCurrent);
}

/** Sends a decision once, under a fresh key. What is left unconfirmed only `lookupOwnerDecision` can settle. */
export async function submitOwnerDecision(
  scope: FinanceScope,
  snapshot: OwnerReviewSnapshot,
  { decision, amount, reason }: DecisionInput,
  signal: AbortSignal,
  isCurrent: IsCurrent,
  enabled: boolean,
): Promise<OwnerDecisionReceipt> {
  ensure(enabled && isProductionApi(), '本版暂不提交退款审核，可先核对原申请');
  const refundId = snapshot.refund.id;
  const review = checkedOwnerReview(snapshot, scope, refundId);
  const body = ownerDecisionBody(review, decision, amount, reason);
  const busy = fault('原审核正在处理，请勿重复提交');

  return exclusive(refundLock('owner decision', scope, refundId), busy, async () => {
    const journal = ownerDecisionStorage(scope, refundId);
    const drafts = refundDecisionStore(scope, refundId);
    const step = whileWanted(signal, isCurrent, '本次审核已停止，请核对原记录');
    const proveAccess = () => step(verifyAccess(scope, signal, 'finance', isCurrent));

    const earlier = await step(journal.read());
    ensure(!earlier || earlier.rejection, '原审核已保留，请只查询原记录');
    const isDraftSent = (await step(drafts.read()))?.pending;
    ensure(!isDraftSent || earlier, '旧版审核结果尚未确认，请保留记录联系支持');
    const fresh = await step(readOwnerReview(scope, refundId, signal, isCurrent));
    ensure(isSameJsonText(fresh, review), '原申请已变化，请重新读取并确认');

    const requestKey = uuid();
    const record: OwnerDecisionRecord = {
      version: 1,
      pending: true,
      receiptId: requestKey,
      requestKey,
      actorUserId: scope.accountId,
      communityId: scope.communityId,
      refundId,
      review,
      body,
      receipt: null,
      rejection: null,
    };
    await step(journal.write(record));
    // A draft that counts as sent keeps the form without keys from deciding this refund too.
    if (!isDraftSent) {
      await step(drafts.write(sentDraft({ ...newRefundDecision(review.refund), decision, amount, reason })));
    }
    await proveAccess();
    assertStoredDecision(await step(journal.read()), record);

    const post = { ...ONCE, method: 'POST', body: JSON.stringify(body), signal } as const;
    const reply = await step(financialRequest(scope, decisionPath(record), post, isCurrent));
    const receipt = checkedOwnerReceipt(reply, record);
    await proveAccess();
    await step(journal.write({ ...record, receipt }));
    return receipt;
  });
}

/** Asks the server about the recorded decision, and records what it proves. Null without a record. */
export async function lookupOwnerDecision(
  scope: FinanceScope,
  refundId: string,
  signal: AbortSignal,
  isCurrent: IsCurrent,
): Promise<OwnerDecisionLookup> {
  const journal = ownerDecisionStorage(scope, refundId);
  const record = await journal.read();
  if (!record) return null;
  const parse = (reply: unknown) => checkedOwnerLookup(reply, record);
  const found = await readOwned(scope, decisionPath(record), signal, parse, isCurrent);
  if (found.status === 'completed') await journal.write({ ...record, receipt: found.receipt });
  if (found.status === 'rejected') await journal.write({ ...record, rejection: found.rejection });
  return found;
}
