import { isUuidText } from '../ids';
import type { ApiRequest, ApiRequestOptions } from '../request/apiClient';
import { fieldsOf } from '../request/apiError';
import { FreeEntryIntentError } from './freeEntryIntentError';
import { NonpaymentInputError } from './inputErrors';
import { androidUserCopy } from './mobileErrorMessage';

export { NonpaymentInputError } from './inputErrors';

/** The sentence for a failed free operation. */
export function nonpaymentError(error: unknown): string {
  const { status } = fieldsOf(error);
  if (status === 401) return '登录已失效，请重新登录';
  if (status === 403) return '未获得授权，请联系管理员或社群主';
  if (status === 404) return '内容或申请已不存在，请刷新';
  if (status === 409) return '状态或名额已变化，请刷新原记录，勿重复提交';
  const isOurs = error instanceof NonpaymentInputError || error instanceof FreeEntryIntentError;
  return isOurs && !status ? androidUserCopy(error.message) : '操作未完成，请刷新原记录后重试';
}

/** Checks an identifier before it goes into a path. */
export function nativeEntityId(value: unknown): string {
  if (!isUuidText(value)) throw new NonpaymentInputError('内容标识无效，请重新进入');
  return value;
}

export interface NonpaymentScope {
  accountId: string;
  token: string;
  /** Whether account, token, community, screen and foreground are still those of the caller. */
  isCurrent: () => boolean;
  request: ApiRequest;
}

/** A request that is sent once, and whose answer counts only while the caller is still current. */
export function scopedNonpaymentRequest(scope: NonpaymentScope) {
  const { accountId, token, isCurrent, request } = scope;
  const changed = () => new NonpaymentInputError('账号或页面已变化，请重新进入');
  return async (path: string, options?: ApiRequestOptions): Promise<unknown> => {
    if (!accountId || !token || !isCurrent()) throw changed();
    const result = await request(path, { ...options, retryCount: 0 }, token);
    if (!isCurrent()) throw changed();
    return result;
  };
}
