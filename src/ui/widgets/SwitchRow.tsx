import { Text, View } from 'react-native';

import { paletteStyles } from '../appearance/paletteStyles';
import { Pressable } from '../Pressable';
import { socialTokens, socialTypography } from '../tokens';

export interface SwitchRowProps {
  title: string;
  value: boolean;
  onChange: (value: boolean) => void;
  /** A second line below the title. */
  description?: string;
  /** What a screen reader says in place of the title. */
  spokenLabel?: string;
  disabled?: boolean;
}

/** A setting that is on or off. The switch moves only when `value` does. */
export function SwitchRow({ title, value, onChange, description, spokenLabel, disabled }: SwitchRowProps) {
  const styles = useStyles();
  return (
    <Pressable
      role="switch"
      aria-label={spokenLabel ?? title}
      aria-checked={value}
      accessibilityHint={description}
      disabled={disabled}
      onPress={() => onChange(!value)}
      style={styles.row}
    >
      <View style={styles.texts}>
        <Text style={styles.title}>{title}</Text>
        {description ? <Text style={styles.description}>{description}</Text> : null}
      </View>
      <View style={[styles.track, value && styles.trackOn, disabled && styles.disabled]}>
        <View style={[styles.thumb, value && styles.thumbOn]} />
      </View>
    </Pressable>
  );
}

const useStyles = paletteStyles((palette) => ({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: socialTokens.touchTarget.android },
  texts: { flex: 1, minWidth: 0, gap: 2 },
  title: { ...socialTypography.button, color: palette.text },
  description: { ...socialTypography.meta, color: palette.secondaryText },
  track: {
    width: 48,
    padding: 3,
    borderWidth: 1,
    borderRadius: socialTokens.radius.pill,
    borderColor: palette.secondaryText,
    backgroundColor: palette.raised,
  },
  trackOn: { alignItems: 'flex-end', borderColor: palette.primary, backgroundColor: palette.primary },
  thumb: { width: 20, height: 20, borderRadius: 10, backgroundColor: palette.secondaryText },
  thumbOn: { backgroundColor: palette.onPrimary },
  disabled: { opacity: 0.45 },
}));
