/*
 * Asks the reviewer to confirm a decision in two dialogs: the first names the applicant, the
 * second adds the application's time and the verdict with its reason. It sends nothing itself and
 * returns whether both were accepted.
 */
import { androidDateTime } from '../../core/dateTime';
import { isConfirmed } from '../../core/isConfirmed';
import type { JoinApplication } from '../membership/joinApplication';
import type { JoinDecision } from './joinReviewRecords';

export const withReason = (decision: string, reason: string): string =>
  reason ? `${decision}：${reason}` : decision;

/** Asks twice. A yes counts only while what was asked about `stillStands`. */
export async function confirmReview(
  { applicantNickname: nickname, createdAt }: JoinApplication,
  decision: JoinDecision,
  reason: string,
  stillStands: () => boolean,
): Promise<boolean> {
  const isRejection = decision === 'rejected';
  const title = isRejection ? '拒绝申请' : '批准入群';
  // `stillStands` runs after the answer, because things may change while the dialog is open. A no
  // ends here, without the second dialog.
  if (!(await isConfirmed(title, `确认处理 ${nickname} 的申请？`, { text: '确认' })) || !stillStands())
    return false;

  const verdict = withReason(isRejection ? '拒绝申请' : '通过入群', reason);
  const summary = `${nickname} · ${androidDateTime(createdAt)}\n${verdict}`;
  return (await isConfirmed('提交审核决定？', summary, { text: '确认提交' })) && stillStands();
}
