import { ScrollView, Text, View } from 'react-native';

import { isKeyOf } from '../../core/json';
import { paletteStyles } from '../appearance/paletteStyles';
import { androidRootStyles } from '../pageChrome';
import { Pressable } from '../Pressable';
import { selectedState } from '../selectedState';
import { socialTokens, socialTypography } from '../tokens';

export interface Choice<Value> {
  value: Value;
  label: string;
  /** What a screen reader says in place of the label. */
  spokenLabel?: string;
  /** Small print below the label, on what stands in the way of this choice. It can still be pressed. */
  obstacle?: string;
  disabled?: boolean;
}

/** The choices of a table of labels, in its order. */
export const choicesOf = <Value extends string>(labels: Readonly<Record<Value, string>>) =>
  Object.keys(labels)
    .filter((value) => isKeyOf(labels, value))
    .map((value) => ({ value, label: labels[value] }));

export interface ChoiceRowProps<Value> {
  /** What a screen reader calls the whole row. */
  label?: string;
  choices: readonly Choice<Value>[];
  selected: Value;
  onSelect: (value: Value) => void;
  /** Segments share the width and suit a few short labels. Chips wrap, or scroll from edge to edge of the page. */
  layout?: 'segments' | 'chips' | 'scrollingChips';
  /** How the selected choice stands out. Beside a dark one, the others are drawn like light buttons. */
  tone?: 'accent' | 'raised' | 'dark';
  /** What a screen reader calls each choice. */
  role?: 'tab' | 'button' | 'radio';
  disabled?: boolean;
  /** Lets scrolling chips keep the page's own swipe away. */
  onTouchStart?: () => void;
}

const GROUP_ROLES = { tab: 'tablist', radio: 'radiogroup', button: undefined } as const;

function stateOf(role: keyof typeof GROUP_ROLES, isSelected: boolean) {
  if (role === 'button') return selectedState(isSelected);
  return role === 'tab' ? { 'aria-selected': isSelected } : { 'aria-checked': isSelected };
}

/** A row in which one of several is chosen: tabs, filters, the options of a form. */
export function ChoiceRow<Value>(props: ChoiceRowProps<Value>) {
  const { choices, selected, onSelect, layout = 'segments', tone = 'accent', role = 'tab', disabled } = props;
  const styles = useStyles();
  const isChip = layout !== 'segments';
  const items = choices.map(({ value, label, spokenLabel = label, obstacle, disabled: isShut }) => {
    const isSelected = value === selected;
    const isDisabled = disabled || isShut;
    const surface = isSelected ? styles[tone] : tone === 'dark' && styles.light;
    return (
      <Pressable
        key={String(value)}
        role={role}
        aria-label={spokenLabel}
        {...stateOf(role, isSelected)}
        disabled={isDisabled}
        onPress={() => onSelect(value)}
        style={({ pressed }) => [
          styles.choice,
          layout === 'chips' && styles.wrapped,
          !isChip && [androidRootStyles.segment, styles.segment, surface],
          (pressed || (isDisabled && !isSelected)) && styles.dimmed,
        ]}
      >
        <Text
          maxFontSizeMultiplier={isChip ? 1.4 : 1.35}
          style={[
            isChip ? [styles.chip, surface] : androidRootStyles.segmentText,
            isSelected ? styles[`${tone}Label`] : styles.label,
            obstacle !== undefined && styles.faint,
          ]}
        >
          {label}
        </Text>
        {obstacle !== undefined && (
          <Text maxFontSizeMultiplier={1.35} style={styles.obstacle}>
            {obstacle}
          </Text>
        )}
      </Pressable>
    );
  });
  if (layout !== 'scrollingChips') {
    return (
      <View
        role={GROUP_ROLES[role]}
        aria-label={props.label}
        style={isChip ? styles.chips : [androidRootStyles.segmented, styles.segments]}
      >
        {items}
      </View>
    );
  }
  return (
    <ScrollView
      horizontal
      keyboardShouldPersistTaps="handled"
      role={GROUP_ROLES[role]}
      aria-label={props.label}
      showsHorizontalScrollIndicator={false}
      onTouchStart={props.onTouchStart}
      style={styles.scroller}
      contentContainerStyle={styles.scrolled}
    >
      {items}
    </ScrollView>
  );
}

const useStyles = paletteStyles((palette) => ({
  segments: { flexDirection: 'row', flexWrap: 'wrap', gap: 4 },
  chips: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 8 },
  scroller: { flexGrow: 0, marginHorizontal: -16 },
  scrolled: { gap: 8, paddingHorizontal: 16 },
  choice: {
    alignItems: 'center',
    justifyContent: 'center',
    minWidth: socialTokens.touchTarget.android,
    minHeight: socialTokens.touchTarget.android,
  },
  wrapped: { maxWidth: '100%' },
  segment: { flex: 1, borderRadius: socialTokens.radius.control },
  chip: {
    ...socialTypography.label,
    overflow: 'hidden',
    paddingHorizontal: 14,
    paddingVertical: 5,
    borderRadius: socialTokens.radius.pill,
    backgroundColor: palette.raised,
  },
  accent: { backgroundColor: palette.accentSurface },
  raised: { borderWidth: 1, borderColor: palette.separator, backgroundColor: palette.raised },
  dark: { backgroundColor: palette.primary },
  light: { borderWidth: 1, borderColor: palette.separator, backgroundColor: palette.surface },
  label: { fontWeight: '500', color: palette.secondaryText },
  accentLabel: { color: palette.accent },
  raisedLabel: { color: palette.text },
  darkLabel: { color: palette.onPrimary },
  faint: { fontWeight: '400', color: palette.secondaryText },
  obstacle: { ...socialTypography.meta, color: palette.secondaryText },
  dimmed: { opacity: 0.6 },
}));
