import { Text, View } from 'react-native';

import { paletteStyles } from '../appearance/paletteStyles';
import { Pressable } from '../Pressable';
import { socialTokens, socialTypography } from '../tokens';

const MARKS = { tick: ['✓', '○'], box: ['☑', '☐'], dot: ['●', '○'] } as const;

export interface CheckboxProps {
  label: string;
  checked: boolean;
  onChange: (checked: boolean) => void;
  /** A second line below the label. */
  hint?: string;
  disabled?: boolean;
  mark?: keyof typeof MARKS;
  /** A radio is one of several lines of which one is chosen; pressing it never takes its mark away. */
  role?: 'checkbox' | 'radio';
  /** Small print, as beside a link. */
  quiet?: boolean;
  /** What a screen reader says in place of the label. */
  spokenLabel?: string;
  spokenHint?: string;
  maxFontSizeMultiplier?: number;
  testID?: string;
}

export function Checkbox(props: CheckboxProps) {
  const { label, checked, onChange, hint, disabled, mark = 'tick', role = 'checkbox', quiet } = props;
  const styles = useStyles();
  const [on, off] = MARKS[mark];
  return (
    <Pressable
      role={role}
      aria-label={props.spokenLabel ?? label}
      accessibilityHint={props.spokenHint ?? hint}
      aria-checked={checked}
      disabled={disabled}
      onPress={() => onChange(role === 'radio' || !checked)}
      style={styles.line}
      testID={props.testID}
    >
      <View style={disabled && styles.disabled}>
        <Text maxFontSizeMultiplier={props.maxFontSizeMultiplier} style={quiet ? styles.quiet : styles.label}>
          <Text style={styles.mark}>{checked ? on : off}</Text> {label}
        </Text>
        {hint ? (
          <Text maxFontSizeMultiplier={props.maxFontSizeMultiplier} style={styles.quiet}>
            {hint}
          </Text>
        ) : null}
      </View>
    </Pressable>
  );
}

const useStyles = paletteStyles((palette) => ({
  line: { justifyContent: 'center', minHeight: socialTokens.touchTarget.android, paddingVertical: 4 },
  label: { ...socialTypography.label, color: palette.text },
  quiet: { ...socialTypography.meta, color: palette.secondaryText },
  mark: { fontWeight: '700', color: palette.accent },
  disabled: { opacity: 0.55 },
}));
