import { useCallback, useState } from 'react';

import { Button, Field } from '../../ui/widgets';
import { AndroidAuthAction, type AndroidAuthActionProps } from '../legal/AndroidAuthAction';
import { openAgreement } from '../legal/agreement';
import { HumanVerificationGate } from '../verification/HumanVerificationGate';
import type { HumanVerificationPurpose } from '../verification/verificationRequest';
import type { SignIn, SignInState } from './createSignIn';

interface StepProps {
  signIn: SignIn;
  state: SignInState;
}

export function PhoneStep({ signIn, state }: StepProps) {
  const { phone, nickname, verificationToken, busy } = state;
  return (
    <>
      <Field
        testID="auth-phone"
        aria-label="手机号"
        placeholder="请输入手机号"
        inputMode="tel"
        autoComplete="tel-national"
        value={phone}
        onChangeText={signIn.editPhone}
      />
      <Field
        testID="auth-nickname"
        aria-label="昵称"
        placeholder="新用户昵称（可选）"
        value={nickname}
        onChangeText={(text) => signIn.edit({ nickname: text })}
      />
      <Gate key={state.lease} signIn={signIn} state={state} purpose="sms_login" />
      <Action
        signIn={signIn}
        state={state}
        testID="auth-request-code"
        title={busy ? '发送中…' : '获取验证码'}
        disabled={phone.length !== 11 || !verificationToken}
        onPress={signIn.requestCode}
      />
    </>
  );
}

export function PasswordStep({ signIn, state }: StepProps) {
  const { passportCode, password, verificationToken, busy } = state;
  // Capitals put into the field while a keyboard composes there would double its letters.
  const [typedCode, setTypedCode] = useState(passportCode);
  const complete = /^ZTV[1-9][0-9]{3,9}$/.test(passportCode) && password.length >= 10;
  return (
    <>
      <Field
        testID="auth-passport"
        aria-label="Zentrova通行证"
        placeholder="Zentrova通行证，例如 ZTV1001"
        autoCapitalize="characters"
        autoCorrect={false}
        autoComplete="username"
        value={typedCode}
        onChangeText={(text) => {
          setTypedCode(text);
          signIn.editPassportCode(text);
        }}
        onBlur={() => setTypedCode(passportCode)}
      />
      <Field
        testID="auth-password"
        aria-label="登录密码"
        placeholder="登录密码"
        secureTextEntry
        autoComplete="current-password"
        value={password}
        onChangeText={(text) => signIn.edit({ password: text })}
      />
      <Gate key={state.lease} signIn={signIn} state={state} purpose="passport_password_login" />
      <Action
        signIn={signIn}
        state={state}
        testID="auth-password-login"
        title={busy ? '登录中…' : '安全登录'}
        disabled={!complete || !verificationToken}
        onPress={signIn.loginWithPassword}
      />
      <Button title="忘记密码？使用手机号重置" variant="light" onPress={() => signIn.switchMode('reset')} />
    </>
  );
}

export function CodeStep({ signIn, state }: StepProps) {
  const { code, busy } = state;
  return (
    <>
      <Field
        testID="auth-code"
        aria-label="验证码"
        placeholder="4 位验证码"
        inputMode="numeric"
        autoComplete="one-time-code"
        maxLength={4}
        value={code}
        onChangeText={(text) => signIn.edit({ code: text })}
      />
      <Action
        signIn={signIn}
        state={state}
        testID="auth-verify"
        title={busy ? '验证中…' : '登录并进入'}
        disabled={!/^[0-9]{4}$/.test(code)}
        onPress={signIn.verify}
      />
      <Button testID="auth-change-phone" title="更换手机号" variant="light" onPress={signIn.changePhone} />
    </>
  );
}

/** Keyed by the lease, so that a verification never outlives what it was made for. */
function Gate({ signIn, state, purpose }: StepProps & { purpose: HumanVerificationPurpose }) {
  const { lease } = state;
  const takeVerification = useCallback(
    (token: string) => signIn.takeVerification(lease, token),
    [signIn, lease],
  );
  return (
    <HumanVerificationGate
      value={state.verificationToken}
      onChange={takeVerification}
      purpose={purpose}
      disabled={state.busy}
    />
  );
}

type ActionProps = StepProps & Pick<AndroidAuthActionProps, 'title' | 'disabled' | 'onPress' | 'testID'>;

function Action({ signIn, state, ...button }: ActionProps) {
  return (
    <AndroidAuthAction
      agreementsAccepted={state.agreed}
      onAgreementChange={signIn.agree}
      onOpenAgreement={openAgreement}
      busy={state.busy}
      {...button}
    />
  );
}
