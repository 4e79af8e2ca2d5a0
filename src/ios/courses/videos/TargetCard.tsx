import { StyleSheet, Text } from 'react-native';

import { useIOSDesign } from '../../../ui/ios/design';
import { Pressable } from '../../../ui/Pressable';
import { selectedState } from '../../../ui/selectedState';
import { useTextStyles } from '../../useTextStyles';

interface TargetCardProps {
  label: string;
  hint: string;
  title: string;
  detail?: string;
  action: string;
  disabled: boolean;
  /** Absent on a card that isn't one of several choices. */
  selected?: boolean;
  onPress: () => void;
}

/** A file that asks for its lesson, or a lesson that can be given to it. */
export function TargetCard({
  label,
  hint,
  title,
  detail,
  action,
  disabled,
  selected,
  onPress,
}: TargetCardProps) {
  const { colors, radius } = useIOSDesign().theme;
  const texts = useTextStyles();
  const look = {
    borderRadius: radius.control,
    borderColor: selected ? colors.accent : colors.separator,
    backgroundColor: selected ? colors.accentSurface : colors.surface,
  };
  return (
    <Pressable
      role="button"
      aria-label={label}
      accessibilityHint={hint}
      {...(selected !== undefined && selectedState(selected))}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.card, look, { opacity: disabled ? 0.5 : pressed ? 0.75 : 1 }]}
    >
      <Text style={texts.callout}>{title}</Text>
      {detail !== undefined && <Text style={texts.footnote}>{detail}</Text>}
      <Text style={texts.accent}>{action}</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({ card: { padding: 12, gap: 4, borderWidth: 1 } });
