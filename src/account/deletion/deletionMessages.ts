/*
 * Picks the Chinese sentence a member reads about an account deletion: from a receipt, from a
 * failed call, or from an attempt that was interrupted. Only a completed receipt is worded as a
 * deleted account; all other outcomes send the member to check or to the platform, not to submit
 * again.
 */
import { fieldsOf } from '../../core/request/apiError';
import type { AccountDeletionReceipt } from './deletionReceipt';

export function receiptMessage({ status }: AccountDeletionReceipt, localDataWaits: boolean): string {
  if (status === 'processing') return '注销申请正在处理，不代表数据已全部删除。请勿重复提交。';
  if (status === 'failed') return '账号注销尚未完成，请联系平台核对原申请，不要重复提交。';
  return localDataWaits
    ? '账号已注销，本机报名资料仍待核对，请退出当前账号。'
    : '账号已注销，请退出当前账号。';
}

export function failureMessage(error: unknown, submitting: boolean): string {
  const { status, message } = fieldsOf(error);
  if (status === 401)
    return '登录已失效，尚不能确认注销结果。请重新登录或联系平台核验，登录失效不代表注销成功。';
  // Only a transport that passes the server's own text on gets here; `apiRequest` doesn't.
  if (status === 400 && message === '账号永久删除仅支持在 PC 网页完成身份核验后处理') {
    return '当前暂不能在 App 内提交注销申请。请查询注销状态或联系平台；不会自动重发申请。';
  }
  // A failure while only querying ends here, so the conditions below can speak of a submission.
  if (!submitting) return '无法确认账号身份或注销状态，请稍后查询或联系平台核验。不会自动提交注销申请。';
  if (status === 403) return '当前账号暂不能提交注销申请，请联系平台核验。不会自动重发申请。';
  if (status === 409 || status === 422) {
    return '注销条件尚未确认，请先核对未完成交易和社群管理交接，或联系平台。不会自动重发申请。';
  }
  return '注销未确认完成，请查询原申请状态或联系平台核验。不会自动重发申请。';
}

export const interruptionMessage = (attempted: boolean): string =>
  attempted
    ? '注销结果尚未确认，请查询原申请。不会自动重发申请。'
    : '页面状态已变化，请重新查询账号与注销状态。';
