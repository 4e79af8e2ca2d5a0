/*
 * Turns a failed free operation into a sentence, going by the HTTP status first and by the error's
 * class only when there is no status.
 */
import { fieldsOf } from '../request/apiError';
import { FreeEntryIntentError, NonpaymentInputError } from './inputErrors';
import { androidUserCopy } from './mobileErrorMessage';

/** The sentence for a failed free operation. */
export function nonpaymentError(error: unknown): string {
  const { status } = fieldsOf(error);
  if (status === 401) return '登录已失效，请重新登录';
  if (status === 403) return '未获得授权，请联系管理员或社群主';
  if (status === 404) return '内容或申请已不存在，请刷新';
  if (status === 409) return '状态或名额已变化，请刷新原记录，勿重复提交';
  const isOurs = error instanceof NonpaymentInputError || error instanceof FreeEntryIntentError;
  // Any other status, such as 500, gets the general sentence even on our own error classes.
  return isOurs && !status ? androidUserCopy(error.message) : '操作未完成，请刷新原记录后重试';
}
