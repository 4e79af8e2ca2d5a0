import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native';

import { paletteStyles } from './appearance/paletteStyles';
import { Pressable } from './Pressable';

export interface ListEntryProps {
  onPress: () => void;
  style?: StyleProp<ViewStyle>;
  testID: string;
  children: ReactNode;
}

/**
 * An entry of a long list that opens at a press anywhere. For those who can't see it, its title has to be the
 * button: one around everything would hide what else there is to press.
 */
export function ListEntry({ onPress, style, testID, children }: ListEntryProps) {
  const styles = useStyles();
  return (
    <Pressable
      accessible={false}
      tabIndex={-1}
      onPress={onPress}
      style={({ pressed }) => [styles.entry, style, pressed && styles.pressed]}
      testID={testID}
    >
      {children}
    </Pressable>
  );
}

const useStyles = paletteStyles((palette) => ({
  entry: {
    paddingVertical: 14,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: palette.separator,
  },
  pressed: { opacity: 0.7 },
}));
