import { StyleSheet, Text, View } from 'react-native';

import { useIOSDesign } from '../../../ui/ios/design';
import { Pressable } from '../../../ui/Pressable';
import { selectedState } from '../../../ui/selectedState';

export interface IOSCompactActionProps {
  icon: string;
  label: string;
  count?: number;
  active?: boolean;
  onPress: () => void;
}

const spokenLabel = ({ label, count }: IOSCompactActionProps) =>
  count === undefined ? label : `${label}，${count}`;

function useActionText(active = false) {
  const { colors, typography } = useIOSDesign().theme;
  return { ...typography.footnote, color: active ? colors.accent : colors.secondaryText };
}

export function CompactAction(props: IOSCompactActionProps & { disabled?: boolean }) {
  const { icon, label, count, active, disabled = false, onPress } = props;
  const text = useActionText(active);
  return (
    <Pressable
      role="button"
      aria-label={spokenLabel(props)}
      disabled={disabled}
      hitSlop={6}
      onPress={onPress}
      style={[styles.action, disabled && styles.dimmed]}
    >
      <Text style={text}>{icon}</Text>
      <Text style={text}>{label}</Text>
      {count !== undefined && <Text style={text}>{count}</Text>}
    </Pressable>
  );
}

export function IOSCompactAction(props: IOSCompactActionProps) {
  const { icon, label, count, active = false, onPress } = props;
  const text = useActionText(active);
  return (
    <Pressable
      role="button"
      aria-label={spokenLabel(props)}
      {...(label === '点赞' && selectedState(active))}
      onPress={onPress}
      style={styles.action}
    >
      {label === '评论' ? (
        <View style={[styles.bubble, { borderColor: text.color }]} />
      ) : (
        <Text style={text}>{icon}</Text>
      )}
      <Text style={text}>{count === undefined ? label : `${label} ${count}`}</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  action: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 4,
    minHeight: 44,
  },
  dimmed: { opacity: 0.5 },
  bubble: { width: 16, height: 13, borderWidth: 1.5, borderRadius: 6, borderBottomLeftRadius: 0 },
});
