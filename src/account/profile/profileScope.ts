import { NonpaymentInputError } from '../../core/messages/inputErrors';
import type { ClientContext } from '../../core/request/scopedRequest';

export interface ProfileScope extends ClientContext {
  accountId: string;
}

export function requireCurrentProfile(isCurrent: () => boolean): void {
  if (!isCurrent()) throw new NonpaymentInputError('账号或页面已变化，请重新进入');
}
