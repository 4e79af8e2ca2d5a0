import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { fieldsOf } from '../../core/request/apiError';
import { type ClientContext, scopedNonpaymentRequest, type Send } from '../../core/request/scopedRequest';

export interface ProfileScope extends ClientContext {
  accountId: string;
}

/** One account's requests, each sent once and past any cache. Only a caller who is still there reports a 401. */
export function scopedProfileRequest(scope: ProfileScope): Send {
  const send = scopedNonpaymentRequest(scope);
  return async (path, options) => {
    try {
      return await send(path, { ...options, cache: 'no-store', suppressSessionExpiry: true });
    } catch (failure) {
      if (scope.isCurrent() && fieldsOf(failure).status === 401) scope.onSessionExpired?.();
      throw failure;
    }
  };
}

export function requireCurrentProfile(isCurrent: () => boolean): void {
  if (!isCurrent()) throw new NonpaymentInputError('账号或页面已变化，请重新进入');
}
