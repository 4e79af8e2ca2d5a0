import { lookupCourseRefund } from '../originalRefund';
import {
  readCoursePurchaseHistory,
  readCourseRefundHistory,
  readCourseRefundRequestId,
  readCourseRefundRequests,
} from '../refundHistory';
import { courseRefundJournal, type CourseRefundJournalRecord } from '../refundJournal';
import { courseRefundReadPointer } from '../refundReadPointer';
import type { CourseRefundRequest } from '../refundRequest';
import { closedForm, noRequests, type RefundAttempt } from './refundPanelState';

async function showResult({ show, current, onExecuted }: RefundAttempt, result: CourseRefundRequest | null) {
  if (result?.status === 'rejected') return show({ message: '原退钻申请未获批准，可查看处理原因。' });
  if (!result?.refund) return show({ message: '原退钻申请待审核，尚未确认退钻执行。' });
  if (!current()) return;
  show({ message: '已查到退钻执行结果，正在重新查询余额和课程权益。' });
  try {
    await onExecuted(result.refund.id);
    show({ message: `退钻已执行：${result.refund.returnedDiamonds}钻。余额和课程权益已重新查询。` });
  } catch {
    show({ message: '已查到退钻执行结果，余额和课程权益尚未确认，请重新查询。' });
  }
}

export async function showOriginal(
  attempt: RefundAttempt,
  original: CourseRefundJournalRecord,
): Promise<void> {
  attempt.show({ original, ...closedForm });
  await showResult(attempt, original.result);
}

export async function queryOriginal(
  attempt: RefundAttempt,
  original: CourseRefundJournalRecord,
): Promise<void> {
  attempt.show({ original });
  const found = await lookupCourseRefund(attempt, original);
  if (!found) return attempt.show({ message: '暂未查到原退钻申请，记录已保留；请稍后查询，不要重复提交。' });
  await showOriginal(
    attempt,
    await courseRefundJournal(attempt.scope).observe(original, found, attempt.current),
  );
}

async function showHistoryRequest(attempt: RefundAttempt, request: CourseRefundRequest): Promise<void> {
  attempt.show({ historyRequest: request, ...closedForm });
  const saved = await courseRefundReadPointer(attempt.scope)
    .save(request.courseDiamondPurchaseId, request.id, attempt.current)
    .catch(() => null);
  await showResult(attempt, request);
  if (!saved) attempt.show({ message: '已查到原申请，但查询位置暂未保存，可从本人购买记录重新查询。' });
}

/** Shows the first that there is: this phone's request, the one opened last, this phone's purchase, all purchases. */
export async function checkRefunds(attempt: RefundAttempt): Promise<void> {
  const original = await courseRefundJournal(attempt.scope).read();
  if (original) return queryOriginal(attempt, original);
  attempt.show({ original: null });

  const pointer = await courseRefundReadPointer(attempt.scope)
    .read()
    .catch(() => attempt.show({ message: '原查询位置暂未确认，可从本人购买记录重新查找。' }));
  if (pointer) {
    const request = await readCourseRefundRequestId(attempt, pointer.purchaseId, pointer.requestId);
    return showHistoryRequest(attempt, request);
  }

  const purchase = await attempt.readPurchase();
  attempt.show({ purchase });
  if (purchase) attempt.show({ message: '' });
  else await listPurchases(attempt, 1);
}

export async function listPurchases(attempt: RefundAttempt, page: number): Promise<void> {
  attempt.show({ purchases: await readCoursePurchaseHistory(attempt, page) });
}

export async function openPurchase(attempt: RefundAttempt, purchaseId: string, page = 1): Promise<void> {
  const selected = await readCourseRefundHistory(attempt, purchaseId, page);
  attempt.show({ selected, purchase: selected.purchase, ...closedForm, ...noRequests });
  await listRequests(attempt, purchaseId);
}

/** Its failure has a notice of its own. */
export async function listRequests(
  attempt: RefundAttempt,
  purchaseId: string,
  page = 1,
  requestFilter?: 'pending',
): Promise<void> {
  try {
    const requests = await readCourseRefundRequests(attempt, purchaseId, page, requestFilter);
    attempt.show({ requests, requestFilter, requestsError: '' });
  } catch {
    attempt.show({ requestsError: '申请记录暂时无法查询，请稍后重试；不会提交新申请。' });
  }
}

export async function openRequest(attempt: RefundAttempt, shown: CourseRefundRequest): Promise<void> {
  const request = await readCourseRefundRequestId(attempt, shown.courseDiamondPurchaseId, shown.id, shown);
  await showHistoryRequest(attempt, request);
}
