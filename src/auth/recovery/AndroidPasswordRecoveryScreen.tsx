import { useCallback, useEffect } from 'react';
import { Text, type TextInputProps } from 'react-native';

import { validRecoveryPhone } from '../../core/recoveryRules';
import { useController } from '../../core/useController';
import { useLatest } from '../../navigation/useLatest';
import { backButton } from '../../platform/backButton';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTokens, socialTypography } from '../../ui/tokens';
import { Button, Card, Field } from '../../ui/widgets';
import { AuthMessage, AuthPage, AuthTitle } from '../AuthPage';
import { AndroidAuthAction } from '../legal/AndroidAuthAction';
import { openAgreement } from '../legal/agreement';
import { HumanVerificationGate } from '../verification/HumanVerificationGate';
import {
  createPasswordRecovery,
  type PasswordRecovery,
  type PasswordRecoveryState,
} from './createPasswordRecovery';

export interface PasswordRecoveryScreenProps {
  initialPhone?: string;
  onBack: () => void;
  /** The new password is set; nobody is signed in yet. */
  onCompleted: () => void;
}

export function AndroidPasswordRecoveryScreen(props: PasswordRecoveryScreenProps) {
  const styles = useStyles();
  const latest = useLatest(props);
  const [state, recovery] = useController(() =>
    createPasswordRecovery(props.initialPhone ?? '', () => latest.current.onCompleted()),
  );
  const leave = useCallback(() => {
    recovery.reset();
    latest.current.onBack();
    return true;
  }, [recovery, latest]);
  useEffect(() => backButton.onPress(leave), [leave]);

  return (
    <AuthPage brandSize={36}>
      <Card style={styles.card}>
        <AuthTitle>找回登录密码</AuthTitle>
        <Text style={styles.hint}>验证绑定手机号后设置新密码，不会自动登录</Text>
        <Field
          testID="auth-phone"
          aria-label="找回密码手机号"
          placeholder="请输入手机号"
          inputMode="tel"
          autoComplete="tel-national"
          maxLength={11}
          editable={!state.busy}
          value={state.phone}
          onChangeText={recovery.editPhone}
        />
        {state.challenge ? (
          <NewPasswordStep recovery={recovery} state={state} />
        ) : (
          <PhoneStep recovery={recovery} state={state} />
        )}
        <AuthMessage>{state.message}</AuthMessage>
        <Button testID="recovery-back" title="返回Zentrova通行证登录" variant="light" onPress={leave} />
      </Card>
    </AuthPage>
  );
}

interface StepProps {
  recovery: PasswordRecovery;
  state: PasswordRecoveryState;
}

function PhoneStep({ recovery, state }: StepProps) {
  const { phone, verificationToken, gateGeneration, secondsToWait, busy } = state;
  const takeVerification = useCallback(
    (token: string) => recovery.takeVerification(gateGeneration, token),
    [recovery, gateGeneration],
  );
  const title = secondsToWait > 0 ? `${secondsToWait}秒后可获取重置验证码` : '获取重置验证码';
  return (
    <>
      <HumanVerificationGate
        key={gateGeneration}
        value={verificationToken}
        onChange={takeVerification}
        purpose="password_recovery"
        disabled={busy}
      />
      <AndroidAuthAction
        agreementsAccepted={state.agreed}
        onAgreementChange={recovery.agree}
        onOpenAgreement={openAgreement}
        busy={busy}
        testID="auth-request-code"
        title={busy ? '发送中…' : title}
        disabled={!validRecoveryPhone(phone) || !verificationToken || secondsToWait > 0}
        onPress={recovery.requestCode}
      />
    </>
  );
}

const NEW_PASSWORD: TextInputProps = {
  secureTextEntry: true,
  autoComplete: 'new-password',
  autoCapitalize: 'none',
  autoCorrect: false,
  maxLength: 128,
};

function NewPasswordStep({ recovery, state }: StepProps) {
  const { code, newPassword, confirmation, secondsToWait, busy } = state;
  const complete = /^[0-9]{4}$/.test(code) && newPassword !== '' && confirmation !== '';
  return (
    <>
      <Field
        testID="auth-code"
        aria-label="验证码"
        placeholder="4 位验证码"
        inputMode="numeric"
        autoComplete="one-time-code"
        maxLength={4}
        editable={!busy}
        value={code}
        onChangeText={(text) => recovery.edit({ code: text })}
      />
      <Field
        {...NEW_PASSWORD}
        testID="auth-new-password"
        aria-label="新密码"
        placeholder="10至128位，包含三类字符"
        editable={!busy}
        value={newPassword}
        onChangeText={(text) => recovery.edit({ newPassword: text })}
      />
      <Field
        {...NEW_PASSWORD}
        testID="auth-confirm-password"
        aria-label="再次输入新密码"
        placeholder="再次输入新密码"
        editable={!busy}
        value={confirmation}
        onChangeText={(text) => recovery.edit({ confirmation: text })}
      />
      <AndroidAuthAction
        agreementsAccepted={state.agreed}
        onAgreementChange={recovery.agree}
        onOpenAgreement={openAgreement}
        busy={busy}
        testID="auth-verify"
        title={busy ? '重置中…' : '验证并重置密码'}
        disabled={!complete}
        onPress={recovery.resetPassword}
      />
      <Button
        title={secondsToWait > 0 ? `${secondsToWait}秒后可重新获取验证码` : '重新获取验证码'}
        variant="light"
        disabled={busy || secondsToWait > 0}
        onPress={() => recovery.reset('请重新完成安全验证后获取验证码')}
      />
    </>
  );
}

const useStyles = paletteStyles((palette) => ({
  card: { padding: socialTokens.spacing.lg },
  hint: { ...socialTypography.meta, marginBottom: socialTokens.spacing.lg, color: palette.secondaryText },
}));
