import { apiRequest } from '../core/api';
import type { JsonRecord } from '../core/json';
import type { HumanVerificationPurpose } from './verification/verificationRequest';

/** Sends a request of someone who isn't signed in. It goes out once, whatever comes of it. */
export function postAuthRequest(path: string, fields: JsonRecord, signal: AbortSignal): Promise<unknown> {
  return apiRequest(path, {
    method: 'POST',
    body: JSON.stringify(fields),
    retryCount: 0,
    suppressSessionExpiry: true,
    signal,
  });
}

/** Has a code sent to the phone number. The token of the human verification is spent with it. */
export function requestOtp(
  purpose: HumanVerificationPurpose,
  phone: string,
  humanVerificationToken: string,
  signal: AbortSignal,
): Promise<unknown> {
  const fields = { phoneCountryCode: '+86', phone, purpose, humanVerificationToken };
  return postAuthRequest('/auth/otp/request', fields, signal);
}
