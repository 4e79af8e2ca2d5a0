import { useState, type ComponentProps } from 'react';
import { Pressable, Text, View } from 'react-native';

import { accessibility } from '../../platform/accessibility';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTokens, socialTypography } from '../../ui/tokens';
import { Button } from '../../ui/widgets';
import { AGREE_FIRST } from './agreement';

export interface AndroidAuthActionProps extends ComponentProps<typeof Button> {
  agreementsAccepted: boolean;
  onAgreementChange: (accepted: boolean) => void;
  onOpenAgreement: () => void;
  busy: boolean;
}

/** A button that needs the user's agreement. Without it a press only reminds, so it stays enabled. */
export function AndroidAuthAction(props: AndroidAuthActionProps) {
  const { agreementsAccepted, onAgreementChange, onOpenAgreement, busy, disabled, onPress, ...button } =
    props;
  const styles = useStyles();
  const [reminded, setReminded] = useState(false);

  function press(): void {
    if (agreementsAccepted) return onPress?.();
    setReminded(true);
    accessibility.announce(AGREE_FIRST);
  }

  return (
    <View>
      <View style={styles.agreement}>
        <Pressable
          role="checkbox"
          aria-label="我已阅读并同意用户协议与隐私政策"
          aria-checked={agreementsAccepted}
          disabled={busy}
          onPress={() => onAgreementChange(!agreementsAccepted)}
          style={styles.target}
        >
          <Text style={[styles.text, styles.tick]}>{agreementsAccepted ? '✓' : '○'}</Text>
          <Text style={styles.text}>我已阅读并同意</Text>
        </Pressable>
        <Pressable
          role="link"
          aria-label="查看用户协议与隐私政策"
          onPress={onOpenAgreement}
          style={styles.target}
        >
          <Text style={[styles.text, styles.link]}>《用户协议与隐私政策》</Text>
        </Pressable>
      </View>
      {agreementsAccepted ? null : (
        <View aria-live="polite">
          <Text testID="android-consent-hint" style={[styles.hint, reminded && styles.reminded]}>
            {AGREE_FIRST}
          </Text>
        </View>
      )}
      <Button {...button} disabled={busy || (agreementsAccepted && disabled)} onPress={press} />
    </View>
  );
}

const useStyles = paletteStyles((palette) => ({
  agreement: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center' },
  target: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: socialTokens.spacing.xs,
    minHeight: socialTokens.touchTarget.android,
  },
  text: { ...socialTypography.meta, color: palette.secondaryText },
  tick: { minWidth: 16, fontWeight: '700', color: palette.accent },
  link: { color: palette.accent },
  hint: { ...socialTypography.counter, color: palette.secondaryText },
  reminded: { fontWeight: '700', color: palette.text },
}));
