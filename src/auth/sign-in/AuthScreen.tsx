import { useEffect } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { useController } from '../../core/useController';
import { useLatest } from '../../navigation/useLatest';
import { colors, socialTokens, socialTypography } from '../../ui/tokens';
import { Card } from '../../ui/widgets';
import { AuthMessage, AuthPage, AuthTitle } from '../AuthPage';
import { AndroidPasswordRecoveryScreen } from '../recovery/AndroidPasswordRecoveryScreen';
import { createSignIn } from './createSignIn';
import { ModeTabs } from './ModeTabs';
import type { SignedIn } from './signInRequests';
import { CodeStep, PasswordStep, PhoneStep } from './signInSteps';

export interface AuthScreenProps {
  /** What the screen says at first; a new text replaces the message. */
  initialMessage?: string;
  /** Called once the phone has stored the token. */
  onAuthenticated: (signedIn: SignedIn) => void;
  /** This presentation ignores the referral code. */
  referralCode?: string | null;
  onReferralDismiss?: () => void;
}

export { AuthAndroid as AuthScreen };

/** What a signed-out user sees. */
export function AuthAndroid({ initialMessage = '', onAuthenticated }: AuthScreenProps) {
  const latestOnAuthenticated = useLatest(onAuthenticated);
  const [state, signIn] = useController(() =>
    createSignIn(initialMessage, (signedIn) => latestOnAuthenticated.current(signedIn)),
  );
  useEffect(() => {
    if (initialMessage) signIn.showMessage(initialMessage);
  }, [signIn, initialMessage]);

  if (state.mode === 'reset') {
    return (
      <AndroidPasswordRecoveryScreen
        initialPhone={state.phone}
        onBack={() => signIn.switchMode('password')}
        onCompleted={() => signIn.switchMode('password', '密码已重置，请使用Zentrova通行证和新密码登录')}
      />
    );
  }
  return (
    <AuthPage brandSize={38}>
      <View style={styles.welcome}>
        <Text style={styles.eyebrow}>COMMUNITY OPERATING PLATFORM</Text>
        <Text adjustsFontSizeToFit minimumFontScale={0.72} numberOfLines={1} style={styles.title}>
          链接值得同行的人
        </Text>
        <Text adjustsFontSizeToFit minimumFontScale={0.8} numberOfLines={1} style={styles.promise}>
          让高品质社群持续进化！
        </Text>
      </View>
      <Card style={styles.card}>
        {state.challenge ? (
          <>
            <AuthTitle>验证手机号</AuthTitle>
            <CodeStep signIn={signIn} state={state} />
          </>
        ) : (
          <>
            <ModeTabs mode={state.mode} onSelect={signIn.switchMode} />
            <AuthTitle>{state.mode === 'sms' ? '手机号登录' : 'Zentrova通行证登录'}</AuthTitle>
            {state.mode === 'sms' ? (
              <PhoneStep signIn={signIn} state={state} />
            ) : (
              <PasswordStep signIn={signIn} state={state} />
            )}
          </>
        )}
        <AuthMessage>{state.message}</AuthMessage>
      </Card>
    </AuthPage>
  );
}

const { xs, lg } = socialTokens.spacing;

const styles = StyleSheet.create({
  welcome: { gap: xs },
  eyebrow: { ...socialTypography.tab, letterSpacing: 1.5, color: colors.gold },
  title: { fontSize: 30, lineHeight: 42, fontWeight: '600', color: colors.surface },
  promise: { ...socialTypography.feedBody, color: colors.goldSoft },
  card: { padding: lg },
});
