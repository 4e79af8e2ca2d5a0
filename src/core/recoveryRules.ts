import { isUuidText } from './ids';
import { isKeyOf, isRecord, isSafeInteger } from './json';

/** The server tells some refusals apart by their text alone. */
const OTP_CODES: Record<string, string> = {
  验证码请求不存在或手机号不匹配: 'OTP_NOT_FOUND',
  验证码已使用: 'OTP_CONSUMED',
  验证码已过期: 'OTP_EXPIRED',
  '验证码错误次数过多，请重新获取': 'OTP_TOO_MANY_ATTEMPTS',
  验证码错误: 'OTP_INVALID',
};

export function androidRecoveryOtpCode(message: unknown): string | undefined {
  return isKeyOf(OTP_CODES, message) ? OTP_CODES[message] : undefined;
}

/** A mainland mobile number without country prefix. */
export function validRecoveryPhone(phone: string): boolean {
  return /^1[3-9][0-9]{9}$/.test(phone);
}

export function validRecoveryPassword(password: string): boolean {
  if (password.length < 10 || password.length > 128) return false;
  const classes = [/[a-z]/, /[A-Z]/, /[0-9]/, /[^a-zA-Z0-9]/];
  return classes.filter((characters) => characters.test(password)).length >= 3;
}

export interface OtpChallenge {
  id: string;
  phone: string;
  expiresAt: number;
  retryAt: number;
}

const DAY = 86_400;

/** Reads the reply to a request for a code that was sent to `phone`. */
export function recoveryChallenge(reply: unknown, phone: string, now: number): OtpChallenge {
  if (
    !isRecord(reply) ||
    !validRecoveryPhone(phone) ||
    !isUuidText(reply.challengeId) ||
    !isSafeInteger(reply.expiresInSeconds, 1, DAY) ||
    !isSafeInteger(reply.retryAfterSeconds, 0, DAY)
  ) {
    throw new Error('验证码发送结果尚未确认');
  }
  return {
    id: reply.challengeId,
    phone,
    expiresAt: now + reply.expiresInSeconds * 1000,
    retryAt: now + reply.retryAfterSeconds * 1000,
  };
}
