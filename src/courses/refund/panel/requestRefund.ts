import { retryOriginalCourseRefund, sendCourseRefund } from '../originalRefund';
import { readCourseRefundHistory, readCourseRefundRequests } from '../refundHistory';
import { courseRefundJournal, type CourseRefundJournalRecord } from '../refundJournal';
import { verifyCourseRefundIdentity } from '../refundPort';
import { remainingDiamonds, sameCourseRefundPurchase } from '../refundPurchase';
import { isSettled } from '../refundRequest';
import { queryOriginal, showOriginal } from './followRefund';
import { type RefundAttempt, type RefundWish, typedTexts } from './refundPanelState';

function maySend({ flags }: RefundAttempt): boolean {
  const { recovery, submit } = flags();
  return recovery && submit;
}

/** A request that waits for its review, perhaps from another phone, is shown in place of the form. */
async function showsPendingRequests(attempt: RefundAttempt, purchaseId: string): Promise<boolean> {
  const requests = await readCourseRefundRequests(attempt, purchaseId, 1, 'pending');
  if (requests.total === 0) return false;
  attempt.show({
    requests,
    requestFilter: 'pending',
    isHistoryFormOpen: false,
    message: '已有待处理的退钻申请，请先查看原申请。',
  });
  return true;
}

/** Opens the form for a purchase of the server's history. */
export async function prepareRequest(attempt: RefundAttempt, purchaseId: string): Promise<void> {
  if (!attempt.flags().submit) return;
  const earlier = await courseRefundJournal(attempt.scope).read();
  if (earlier && !isSettled(earlier.result)) {
    throw new Error('已有原退钻申请待确认，请先查询原申请；不会创建新申请');
  }
  const selected = await readCourseRefundHistory(attempt, purchaseId);
  const isWaiting = await showsPendingRequests(attempt, purchaseId);
  attempt.show({ selected, requestsError: '' });
  if (isWaiting) return;
  const { purchase } = selected;
  attempt.show({
    purchase,
    isHistoryFormOpen: true,
    mayReplace: earlier !== null,
    message: '',
  });
}

export async function prepareAnother(
  attempt: RefundAttempt,
  settled: CourseRefundJournalRecord,
): Promise<void> {
  const purchase = await attempt.readPurchase();
  if (!purchase) return prepareRequest(attempt, settled.purchaseId);
  attempt.show({ purchase, mayReplace: true, message: '' });
}

/** Answers the new record; null when a pending request is shown instead. */
async function writeDown(attempt: RefundAttempt, { purchase, diamonds, reason, mayReplace }: RefundWish) {
  const purchaseId = purchase.receipt.id;
  const fresh = purchase.history
    ? (await readCourseRefundHistory(attempt, purchaseId)).purchase
    : await attempt.readPurchase();
  if (purchase.history && (await showsPendingRequests(attempt, purchaseId))) return null;
  if (!fresh || !sameCourseRefundPurchase(purchase, fresh) || remainingDiamonds(fresh) < diamonds) {
    throw new Error('原课程购买或可退钻数已变化，请重新查询');
  }
  return courseRefundJournal(attempt.scope).begin(fresh, diamonds, reason, mayReplace, attempt.current);
}

async function send(attempt: RefundAttempt, original: CourseRefundJournalRecord): Promise<void> {
  attempt.show({ original, mayReplace: false });
  if (!maySend(attempt)) return;
  await verifyCourseRefundIdentity(attempt);
  if (!maySend(attempt)) return;
  await queryOriginal(attempt, await sendCourseRefund(attempt, original));
}

/** Sends a new request once. Whatever goes wrong, the server is asked for the journal's request instead. */
export async function submitRequest(attempt: RefundAttempt, wish: RefundWish): Promise<void> {
  let written: CourseRefundJournalRecord | null = null;
  try {
    written = await writeDown(attempt, wish);
    if (!written) return;
    typedTexts.delete(wish.purchase.receipt.id);
    await send(attempt, written);
  } catch (failure) {
    if (!attempt.current()) return;
    try {
      const stored = await courseRefundJournal(attempt.scope).read();
      // An earlier request that is settled says nothing of this one, and its result would pass for a success.
      if (stored && (written || !isSettled(stored.result))) return await queryOriginal(attempt, stored);
    } catch {
      // The first failure is the one to tell of.
    }
    throw failure;
  }
}

export async function retryRequest(attempt: RefundAttempt, shown: CourseRefundJournalRecord): Promise<void> {
  await showOriginal(attempt, await retryOriginalCourseRefund(attempt, shown, true, () => maySend(attempt)));
}
