import { uuid } from '../../../core/ids';
import { queued } from '../../../core/journal/exclusive';
import { isFilledText } from '../../../core/text';
import { isCertainRefusal } from '../../../social/posts/verifyPost';
import {
  openReportRecord,
  type ReportScope,
  type ReportSubmissionRecord,
  ReportSubmissionStateError,
} from './reportRecord';

type Phase = ReportSubmissionRecord['phase'];

const notSent = () => new ReportSubmissionStateError('not_sent');
const unsaved = () => new ReportSubmissionStateError('storage');

/** Lets a report go out at most once. One whose outcome is unknown blocks any further report of that post. */
export function socialReportSubmission(scope: ReportScope) {
  const record = openReportRecord(scope);
  const inTurn = <T>(operation: () => Promise<T>) =>
    queued({ space: 'post report', key: record.key }, operation);

  async function prepare(detail: string, isCurrent: () => boolean): Promise<string> {
    if (!isCurrent()) throw notSent();
    const earlier = await record.read();
    if (!isCurrent()) throw notSent();
    if (earlier?.phase === 'submitted') throw new ReportSubmissionStateError('unconfirmed', earlier);
    if (!isFilledText(detail)) throw notSent();
    const attemptId = uuid();
    await record.write({ ...scope, version: 1, attemptId, phase: 'prepared', detail, receiptId: null });
    return attemptId;
  }

  async function markSubmitted(attemptId: string, isCurrent: () => boolean): Promise<void> {
    const prepared = await record.read();
    if (!isCurrent() || prepared?.attemptId !== attemptId || prepared.phase !== 'prepared') throw notSent();
    await record.write({ ...prepared, phase: 'submitted' });
    const stored = await record.read();
    if (stored?.attemptId !== attemptId || stored.phase !== 'submitted') throw unsaved();
  }

  /** False when a later attempt has taken the record, which then stays as it is. */
  const settle = (attemptId: string, phase: Phase, receiptId: string | null = null) =>
    inTurn(async () => {
      const stored = await record.read();
      if (stored?.attemptId !== attemptId) return false;
      await record.write({ ...stored, phase, receiptId });
      return true;
    });

  /** `send` sends the report once and answers the id of its receipt, as this does. */
  async function submit(
    detail: string,
    isCurrent: () => boolean,
    send: () => Promise<string>,
  ): Promise<string> {
    const attemptId = await inTurn(() => prepare(detail, isCurrent));
    let hasLeft = false;
    try {
      await inTurn(() => markSubmitted(attemptId, isCurrent));
      if (!isCurrent()) throw notSent();
      hasLeft = true;
      const receiptId = await send();
      if (!receiptId) throw new Error('举报提交目标或状态未确认');
      if (!(await settle(attemptId, 'confirmed', receiptId))) throw unsaved();
      return receiptId;
    } catch (error) {
      if (!hasLeft) await settle(attemptId, 'not_sent');
      else if (isCertainRefusal(error)) await settle(attemptId, 'rejected');
      throw error;
    }
  }

  return { read: () => inTurn(() => record.read()), submit };
}
