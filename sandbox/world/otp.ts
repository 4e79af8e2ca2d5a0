/*
 * Keeps SMS challenges in memory, in a map that the closure holds for one world. `request` stores
 * a challenge under a fresh id, and `spend` needs that id back with the same phone and purpose and
 * the right code. Success returns nothing; a failure throws a refusal.
 */
import { randomUUID } from 'node:crypto';

import type { HumanVerificationPurpose } from '../../src/auth/verification/verificationRequest';
import { refuse } from '../route';
import { addToWorld } from '../world';

const LIFETIME_SECONDS = 300;
const ATTEMPTS = 5;

interface Challenge {
  phone: string;
  purpose: HumanVerificationPurpose;
  expiresAt: number;
  attemptsLeft: number;
  used: boolean;
}

/** Codes by SMS. Nobody gets one here, so every phone number's code is its last four digits. */
function createOtp(now: () => number) {
  const challenges = new Map<string, Challenge>();
  const codeOf = (phone: string) => phone.slice(-4);
  return {
    codeOf,
    request(phone: string, purpose: HumanVerificationPurpose) {
      const challengeId = randomUUID();
      const expiresAt = now() + LIFETIME_SECONDS * 1000;
      challenges.set(challengeId, { phone, purpose, expiresAt, attemptsLeft: ATTEMPTS, used: false });
      return { challengeId, expiresInSeconds: LIFETIME_SECONDS, retryAfterSeconds: 60 };
    },
    /** Uses the challenge up, or throws the refusal that fits. */
    spend(fields: Record<string, unknown>, purpose: HumanVerificationPurpose): void {
      // A missing id becomes the text "undefined", which is no UUID, so it meets the same refusal
      // as an unknown one.
      const challenge = challenges.get(String(fields.challengeId));
      if (!challenge || challenge.phone !== fields.phone || challenge.purpose !== purpose) {
        throw refuse(422, 'OTP_NOT_FOUND', '验证码请求不存在或手机号不匹配');
      }
      if (challenge.used) throw refuse(422, 'OTP_CONSUMED', '验证码已使用');
      if (now() >= challenge.expiresAt) throw refuse(422, 'OTP_EXPIRED', '验证码已过期');
      if (challenge.attemptsLeft === 0) {
        throw refuse(422, 'OTP_TOO_MANY_ATTEMPTS', '验证码错误次数过多，请重新获取');
      }
      // Only a wrong code costs an attempt. After five of them the check above refuses even the
      // right code.
      if (fields.code !== codeOf(challenge.phone)) {
        challenge.attemptsLeft -= 1;
        throw refuse(422, 'OTP_INVALID', '验证码错误');
      }
      // The entry is marked, not deleted, so that a second try hears OTP_CONSUMED instead of
      // OTP_NOT_FOUND.
      challenge.used = true;
    },
  };
}

declare module '../world' {
  interface World {
    otp: ReturnType<typeof createOtp>;
  }
}

addToWorld('otp', ({ now }) => createOtp(now));
