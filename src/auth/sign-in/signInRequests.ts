import { isRecord } from '../../core/json';
import { isFilledText } from '../../core/text';
import type { User } from '../../navigation/user';
import { postAuthRequest, requestOtp } from '../authRequests';
import { currentNativeLegalAcceptance } from '../legal/legalAcceptance';

/** What the server hands out with an SMS code. */
export interface CodeChallenge {
  challengeId: string;
  /** The code itself, from servers that send no SMS. */
  developmentCode: string;
}

export interface SignedIn {
  accessToken: string;
  user: User;
}

export async function requestSignInCode(
  phone: string,
  humanVerificationToken: string,
  signal: AbortSignal,
): Promise<CodeChallenge> {
  const reply = await requestOtp('sms_login', phone, humanVerificationToken, signal);
  if (!isRecord(reply) || !isFilledText(reply.challengeId)) throw new Error('验证码发送结果尚未确认');
  const { challengeId, developmentCode } = reply;
  return { challengeId, developmentCode: isFilledText(developmentCode) ? developmentCode : '' };
}

/** Signs in, or registers whoever is new. */
export async function verifySignInCode(
  entry: { phone: string; challengeId: string; code: string; nickname: string },
  signal: AbortSignal,
): Promise<SignedIn> {
  const { phone, challengeId, code } = entry;
  const nickname = entry.nickname.trim();
  const fields = { phoneCountryCode: '+86', phone, challengeId, code, ...(nickname && { nickname }) };
  return readSignedIn(
    await postAuthRequest('/auth/otp/verify', { ...fields, ...currentNativeLegalAcceptance() }, signal),
  );
}

export async function signInWithPassword(
  entry: { passportCode: string; password: string; humanVerificationToken: string },
  signal: AbortSignal,
): Promise<SignedIn> {
  const fields = { ...entry, passportCode: entry.passportCode.trim() };
  return readSignedIn(
    await postAuthRequest('/auth/password/login', { ...fields, ...currentNativeLegalAcceptance() }, signal),
  );
}

/** The rest of the reply goes along as it came. */
function readSignedIn(reply: unknown): SignedIn {
  if (
    !isRecord(reply) ||
    !isFilledText(reply.accessToken) ||
    !isRecord(reply.user) ||
    !isFilledText(reply.user.id)
  ) {
    throw new Error('登录结果暂无法核对，请重试');
  }
  return reply as unknown as SignedIn;
}
