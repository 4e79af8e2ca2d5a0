import { useEffect, useState } from 'react';
import { Text, View } from 'react-native';

import { mobileUserCopy } from '../../core/messages/mobileErrorMessage';
import { systemClock } from '../../platform/clock';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { Pressable } from '../../ui/Pressable';
import { socialTokens, socialTypography } from '../../ui/tokens';
import { Spoken } from '../../ui/widgets';
import { readGateNotice, resolveBridgeOrigin, verificationUrl } from './gateBridge';
import { createHeldToken } from './heldToken';
import { createHumanVerificationNonce } from './humanVerificationNonce';
import { InlineHumanVerificationFrame } from './InlineHumanVerificationFrame';
import type { HumanVerificationPurpose } from './verificationRequest';

export interface HumanVerificationGateProps {
  /** The token that the screen holds now, or an empty text. */
  value: string;
  /**
   * Takes each new token once, and an empty text when a token grows too old or the gate starts over. The
   * gate starts over whenever it gets another function here, so don't make one at each render.
   */
  onChange: (token: string) => void;
  purpose: HumanVerificationPurpose;
  /** The screen is busy: no new verification can begin. */
  disabled: boolean;
}

export { AndroidHumanVerificationGate as HumanVerificationGate };

/** The control with which a person proves to be one, for one request of the given purpose. */
export function AndroidHumanVerificationGate(props: HumanVerificationGateProps) {
  const { value, onChange, purpose, disabled } = props;
  const styles = useStyles();
  const [bridgeOrigin] = useState(resolveBridgeOrigin);
  const [held] = useState(() => createHeldToken(systemClock));
  /** Empty while the frame is closed. */
  const [nonce, setNonce] = useState('');
  const [errorText, setErrorText] = useState('');

  useEffect(() => {
    onChange('');
    setNonce('');
    setErrorText('');
    return held.drop;
  }, [held, onChange, purpose]);

  useEffect(() => held.keepOnly(value), [held, value]);

  function openVerification(): void {
    const fresh = createHumanVerificationNonce();
    setErrorText(fresh ? '' : mobileUserCopy('当前客户端无法建立安全验证通道'));
    setNonce(fresh);
  }

  function acceptMessage(text: string, sourceUrl: string): void {
    const notice = readGateNotice({ text, sourceUrl }, { bridgeOrigin: bridgeOrigin ?? '', purpose, nonce });
    if (notice.kind === 'token') {
      const { verificationToken, expiresInSeconds } = notice.grant;
      held.hold(verificationToken, expiresInSeconds, () => onChange(''));
      onChange(verificationToken);
      setNonce('');
    } else if (notice.kind === 'refused') {
      held.drop();
      onChange('');
      setErrorText(notice.message);
      setNonce('');
    }
  }

  if (value) {
    return (
      <Spoken style={styles.verified}>
        <Text style={styles.verifiedText}>✓ ZTV 智能验证已完成</Text>
      </Spoken>
    );
  }
  const startDisabled = disabled || !bridgeOrigin;
  return (
    <View style={styles.gate}>
      {nonce ? null : (
        <Pressable
          role="button"
          disabled={startDisabled}
          onPress={openVerification}
          style={[styles.start, startDisabled && styles.dimmed]}
        >
          <Text style={styles.startText}>开始 ZTV 智能验证</Text>
        </Pressable>
      )}
      {errorText ? (
        <Spoken>
          <Text style={styles.error}>{errorText}</Text>
        </Spoken>
      ) : null}
      {bridgeOrigin ? (
        <InlineHumanVerificationFrame
          visible={nonce !== ''}
          verificationUrl={nonce && verificationUrl(bridgeOrigin, purpose, nonce)}
          bridgeOrigin={bridgeOrigin}
          onBridgeMessage={acceptMessage}
        />
      ) : null}
    </View>
  );
}

const useStyles = paletteStyles((palette) => {
  const box = {
    minHeight: socialTokens.touchTarget.android,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderRadius: socialTokens.radius.control,
    paddingHorizontal: socialTokens.spacing.lg,
  } as const;
  return {
    gate: { gap: socialTokens.spacing.sm },
    start: { ...box, borderColor: palette.accent, backgroundColor: palette.accentSurface },
    startText: { ...socialTypography.button, color: palette.accent },
    dimmed: { opacity: 0.5 },
    verified: { ...box, borderColor: palette.success, backgroundColor: palette.surface },
    verifiedText: { ...socialTypography.button, color: palette.success },
    error: { ...socialTypography.counter, color: palette.danger },
  };
});
