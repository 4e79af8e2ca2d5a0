import { androidRecoveryOtpCode } from '../core/recoveryRules';
import { fieldsOf } from '../core/request/apiError';

const LOST = ['OTP_EXPIRED', 'OTP_CONSUMED', 'OTP_NOT_FOUND', 'OTP_TOO_MANY_ATTEMPTS'];

/** What a failed request says of its SMS code: mistyped, or lost, so that only a new one helps. */
export function otpFailure(error: unknown): 'mistyped' | 'lost' | null {
  const { code, message } = fieldsOf(error);
  const known = code ?? androidRecoveryOtpCode(message);
  if (known === 'OTP_INVALID') return 'mistyped';
  return LOST.includes(known as string) ? 'lost' : null;
}
