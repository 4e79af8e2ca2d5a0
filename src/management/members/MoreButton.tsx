import { StyleSheet } from 'react-native';

import { Pressable } from '../../ui/Pressable';
import { TextLine } from '../../ui/widgets';

interface MoreButtonProps {
  /** What a screen reader says. */
  label: string;
  disabled?: boolean;
  onPress: () => void;
}

export function MoreButton({ label, disabled, onPress }: MoreButtonProps) {
  return (
    <Pressable role="button" aria-label={label} disabled={disabled} onPress={onPress} style={styles.button}>
      <TextLine>···</TextLine>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  button: { width: 48, minHeight: 48, alignItems: 'center', justifyContent: 'center' },
});
