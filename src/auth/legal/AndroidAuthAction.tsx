import { useState, type ComponentProps } from 'react';
import { Text, View } from 'react-native';

import { accessibility } from '../../platform/accessibility';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { Pressable } from '../../ui/Pressable';
import { socialTokens, socialTypography } from '../../ui/tokens';
import { Button, Checkbox, Spoken } from '../../ui/widgets';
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
        <Checkbox
          quiet
          label="我已阅读并同意"
          spokenLabel="我已阅读并同意用户协议与隐私政策"
          checked={agreementsAccepted}
          onChange={onAgreementChange}
          disabled={busy}
        />
        <Pressable
          role="link"
          aria-label="查看用户协议与隐私政策"
          onPress={onOpenAgreement}
          style={styles.target}
        >
          <Text style={styles.link}>《用户协议与隐私政策》</Text>
        </Pressable>
      </View>
      {agreementsAccepted ? null : (
        <Spoken>
          <Text testID="android-consent-hint" style={[styles.hint, reminded && styles.reminded]}>
            {AGREE_FIRST}
          </Text>
        </Spoken>
      )}
      <Button {...button} disabled={busy || (agreementsAccepted && disabled)} onPress={press} />
    </View>
  );
}

const useStyles = paletteStyles((palette) => ({
  agreement: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center' },
  target: { justifyContent: 'center', minHeight: socialTokens.touchTarget.android },
  link: { ...socialTypography.meta, color: palette.accent },
  hint: { ...socialTypography.counter, color: palette.secondaryText },
  reminded: { fontWeight: '700', color: palette.text },
}));
