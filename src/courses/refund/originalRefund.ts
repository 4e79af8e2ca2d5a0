import { ensure } from '../../core/ensure';
import { courseRefundJournal, type CourseRefundJournalRecord, isSameRequest } from './refundJournal';
import {
  ask,
  courseRefundPath,
  type CourseRefundPort,
  requireCurrent,
  verifyCourseRefundIdentity,
} from './refundPort';
import {
  contradicts,
  type CourseRefundRequest,
  isSettled,
  refundRecord,
  verifyCourseRefundResult,
} from './refundRequest';

/** What the server holds under the key of the original; null when it holds nothing. */
export async function lookupCourseRefund(
  port: CourseRefundPort,
  original: CourseRefundJournalRecord,
): Promise<CourseRefundRequest | null> {
  await verifyCourseRefundIdentity(port);
  const path = courseRefundPath(original.purchaseId);
  const lookup = await ask(port, `${path}/operations/${encodeURIComponent(original.requestKey)}`);
  const { state, request } = refundRecord(lookup);
  if (state === 'not_found' && request === null) return null;
  ensure(state === 'found', '原退钻申请查询结果暂未确认，请保留记录');

  const found = verifyCourseRefundResult(request, original);
  const reply = await ask(port, `${path}/${encodeURIComponent(found.id)}`);
  const latest = verifyCourseRefundResult(reply, { ...original, result: found });
  ensure(!contradicts(found, latest), '原退钻申请结果暂不一致，请稍后查询');
  return latest;
}

/** Sends the request as the journal holds it, and stores the answer. */
export async function sendCourseRefund(
  port: CourseRefundPort,
  record: CourseRefundJournalRecord,
): Promise<CourseRefundJournalRecord> {
  const { purchaseId, requestKey, requestedDiamonds, reason } = record;
  const body = JSON.stringify({ requestKey, requestedDiamonds, reason });
  const reply = await ask(port, courseRefundPath(purchaseId), { method: 'POST', body });
  return courseRefundJournal(port.scope).observe(record, reply, port.current);
}

/** Sends the stored request again under its own key, but only after the server has said that it has none. */
export async function retryOriginalCourseRefund(
  port: CourseRefundPort,
  shown: CourseRefundJournalRecord,
  confirmed: boolean,
  mayRetry: () => boolean,
): Promise<CourseRefundJournalRecord> {
  ensure(confirmed && mayRetry(), '请先确认重试原申请');
  requireCurrent(port);
  const journal = courseRefundJournal(port.scope);
  const stored = await journal.read();
  requireCurrent(port);
  ensure(stored && isSameRequest(stored, shown), '原申请已变化，请重新查询');

  const found = await lookupCourseRefund(port, stored);
  if (found) return journal.observe(stored, found, port.current);
  ensure(!isSettled(stored.result), '已确认的原申请暂时无法核对，不会重复提交');

  const requireAllowed = () => {
    ensure(mayRetry(), '原申请重试暂不可用，记录已保留');
  };
  requireAllowed();
  await verifyCourseRefundIdentity(port);
  requireAllowed();
  return sendCourseRefund(port, stored);
}
