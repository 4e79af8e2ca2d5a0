/*
 * Signs members in by code or by password, and resets a forgotten password. The checks that cost
 * nothing come first, then the human token or the code is spent, and only then are accounts and
 * sessions touched. Both ways of signing in end in signedIn, which opens a session. A member
 * without an account gets one on the first sign-in by code.
 */
import { isCurrentLegalAcceptance, LEGAL_ACCEPTANCE_ERROR_CODE } from '../../src/auth/legal/legalAcceptance';
import { isHumanVerificationPurpose } from '../../src/auth/verification/verificationRequest';
import { validRecoveryPassword, validRecoveryPhone } from '../../src/core/recoveryRules';
import { openRoutes, refuse, type SandboxRequest } from '../route';
import type { World } from '../world';
import { ownView, type Account } from '../world/accounts';
import { spendHumanToken } from './verification';

export const authRoutes = openRoutes({
  'POST /auth/otp/request': (request, world) => {
    const { phoneCountryCode, phone, purpose } = request.body;
    if (phoneCountryCode !== '+86' || typeof phone !== 'string' || !validRecoveryPhone(phone)) {
      throw refuse(422, 'VALIDATION_ERROR', '手机号无效');
    }
    // The purpose of the password login is valid elsewhere, but no code belongs to it; that route
    // spends its token itself.
    if (!isHumanVerificationPurpose(purpose) || purpose === 'passport_password_login') {
      throw refuse(422, 'VALIDATION_ERROR', 'purpose 无效');
    }
    spendHumanToken(request, purpose, world);
    return { ...world.otp.request(phone, purpose), developmentCode: world.otp.codeOf(phone) };
  },

  'POST /auth/otp/verify': (request, world) => {
    // This must come before the code is spent, so that a member who has yet to accept the legal
    // texts can try again with the same code.
    checkLegalAcceptance(request);
    const { phone, nickname } = request.body;
    world.otp.spend(request.body, 'sms_login');
    const account = world.accounts.byPhone(String(phone)) ?? world.accounts.register(String(phone), nickname);
    return signedIn(account, world);
  },

  'POST /auth/password/login': (request, world) => {
    checkLegalAcceptance(request);
    // The token is spent before the password is compared, so a wrong password costs one too.
    spendHumanToken(request, 'passport_password_login', world);
    const { passportCode, password } = request.body;
    const account = world.accounts.all.find(({ publicId }) => publicId === passportCode);
    // A 401 would tell the member that a session has expired.
    if (!account?.password || account.password !== password) {
      // An unknown passport code, an account without a password and a wrong password all get the
      // same answer.
      throw refuse(422, 'INVALID_CREDENTIALS', '通行证或密码不正确');
    }
    return signedIn(account, world);
  },

  'POST /auth/password/reset': ({ body }, world) => {
    const { phone, newPassword } = body;
    // A password that breaks the rules is refused before the code is spent, which leaves the code
    // for another try.
    if (typeof newPassword !== 'string' || !validRecoveryPassword(newPassword)) {
      throw refuse(422, 'VALIDATION_ERROR', '密码不符合要求');
    }
    world.otp.spend(body, 'password_recovery');
    const account = world.accounts.byPhone(String(phone));
    if (!account) throw refuse(422, 'OTP_NOT_FOUND', '验证码请求不存在或手机号不匹配');
    account.password = newPassword;
    // Sessions opened under the old password end here; the member has to sign in again.
    world.sessions.closeAllOf(account);
    return { reset: true };
  },
});

function checkLegalAcceptance({ body }: Pick<SandboxRequest, 'body'>): void {
  if (!isCurrentLegalAcceptance(body)) {
    throw refuse(422, LEGAL_ACCEPTANCE_ERROR_CODE, '请阅读并同意最新的用户协议与隐私政策');
  }
}

function signedIn(account: Account, { sessions }: World) {
  return { accessToken: sessions.open(account), user: ownView(account) };
}
