import { StyleSheet, Text } from 'react-native';

import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { Pressable } from '../../ui/Pressable';
import { socialTokens, socialTypography } from '../../ui/tokens';

export interface AndroidPersonalActionProps {
  /** What a screen reader says. It's also shown, unless there is a shorter `text`. */
  label: string;
  text?: string;
  onPress: () => void;
  disabled?: boolean;
}

export function AndroidPersonalAction(props: AndroidPersonalActionProps) {
  const { label, text = label, onPress, disabled = false } = props;
  const styles = useStyles();
  return (
    <Pressable
      role="button"
      aria-label={label}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.action, disabled ? styles.disabled : pressed && styles.pressed]}
    >
      <Text maxFontSizeMultiplier={2} style={styles.text}>
        {text}
      </Text>
    </Pressable>
  );
}

export const personalReferralLayout = StyleSheet.create({
  block: { gap: 10, marginVertical: 8 },
  actions: { flexDirection: 'row', gap: 8 },
  posterFrame: { width: 168, height: 224, alignSelf: 'center', borderRadius: 12, overflow: 'hidden' },
  retrySlot: { width: 72, flexDirection: 'row' },
  centred: { textAlign: 'center' },
});

const useStyles = paletteStyles((palette) => ({
  action: {
    flex: 1,
    minWidth: 44,
    minHeight: socialTokens.touchTarget.android,
    alignItems: 'center',
    justifyContent: 'center',
    padding: 8,
    borderRadius: socialTokens.radius.control,
    borderWidth: 1,
    borderColor: palette.separator,
    backgroundColor: palette.surface,
  },
  disabled: { opacity: 0.45 },
  pressed: { opacity: 0.8 },
  text: { ...socialTypography.button, color: palette.text, textAlign: 'center' },
}));
