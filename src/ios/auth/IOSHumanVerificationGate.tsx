import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';

import { createHumanVerificationNonce } from '../../auth/verification/humanVerificationNonce';
import type { HumanVerificationGateProps } from '../../auth/verification/HumanVerificationGate';
import { useIOSActivityLease } from '../../core/currentness/useIOSActivityLease';
import { PRODUCTION_WEB_ORIGIN } from '../../core/settings';
import { useViewState } from '../../core/useController';
import { useLatest } from '../../navigation/useLatest';
import { systemClock } from '../../platform/clock';
import { IOSVerificationView } from '../../platform/verificationView';
import { verificationUI } from '../../ui/tokens';
import { createVerification } from './createVerification';
import { resolveIOSVerificationOrigin } from './verificationMessages';
import { VerificationStatus } from './VerificationStatus';

/** Shows the server's own verification page whenever it's enabled, in the foreground and without a token. */
export function IOSHumanVerificationGate({ value, onChange, purpose, disabled }: HumanVerificationGateProps) {
  const lease = useIOSActivityLease();
  const report = useLatest(onChange);
  const [verification] = useState(() =>
    createVerification({
      origin: resolveIOSVerificationOrigin(PRODUCTION_WEB_ORIGIN),
      clock: systemClock,
      createNonce: createHumanVerificationNonce,
      onChange: (token) => report.current(token),
    }),
  );
  const { page, bridgeReady, height, detail } = useViewState(verification);
  const begin = () => verification.begin(purpose, lease.isCurrent);

  useEffect(() => {
    verification.withdraw();
    return verification.forgetToken;
  }, [verification, purpose]);

  useEffect(() => {
    if (disabled || !lease.active) {
      verification.withdraw();
    } else if (!value) {
      verification.forgetToken();
      verification.begin(purpose, lease.isCurrent);
    }
    return verification.stop;
  }, [verification, purpose, value, disabled, lease]);

  if (disabled || !lease.active) {
    return (
      <VerificationStatus
        dark
        disabled
        state="idle"
        message={lease.active ? '同意协议后即可开始验证' : '返回应用后重新验证'}
      />
    );
  }
  if (value) return <VerificationStatus dark state="success" />;
  if (detail) return <VerificationStatus dark state="error" detail={detail} onPress={begin} />;
  return (
    <View style={[styles.box, { height }]}>
      {page && (
        <IOSVerificationView
          key={page.verificationURL}
          {...page}
          takesTouches={bridgeReady}
          label={verificationUI.name}
        />
      )}
      {!bridgeReady && (
        <View style={styles.cover}>
          <View onLayout={({ nativeEvent }) => verification.makeRoom(nativeEvent.layout.height)}>
            <VerificationStatus dark state="loading" message="正在连接安全验证…" />
          </View>
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  box: { marginBottom: 8, overflow: 'hidden', borderRadius: verificationUI.radius },
  cover: { position: 'absolute', inset: 0, backgroundColor: verificationUI.dark.background },
});
