import { isUuidText } from '../../core/ids';
import { scopedRequest } from '../../core/journal/scopedRequest';
import type { ApiRequest, ApiRequestOptions } from '../../core/request/apiClient';

/** The identifier check of everything that is sold. */
export function paidPostUuid(value: unknown): string {
  if (!isUuidText(value)) throw new Error('付费图文标识无效');
  return value;
}

export interface PaidPostRequestContext {
  token: string;
  request: ApiRequest;
  /** Whether the screen and the session that made the context are still there. */
  isCurrent: () => boolean;
  onSessionExpired?: () => void;
}

/** The request function of one screen and session; it reports an expired session itself. */
export function createScopedPaidPostRequest(context: PaidPostRequestContext) {
  const { request, isCurrent, onSessionExpired } = context;
  return (path: string, options: ApiRequestOptions, token: string): Promise<unknown> => {
    const check = () => {
      if (!context.token || token !== context.token || !isCurrent()) {
        throw new Error('登录状态已变化，请重新进入内容');
      }
      if (options.signal?.aborted) throw new Error('操作已取消');
    };
    return scopedRequest({ check, onSessionExpired, failureFirst: true }, () =>
      request(path, { ...options, suppressSessionExpiry: true }, context.token),
    );
  };
}
