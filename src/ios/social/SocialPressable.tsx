import { type PressableProps, type StyleProp, StyleSheet, type ViewStyle } from 'react-native';

import { IOSSymbol, type IOSSymbolName } from '../../ui/ios/IOSSymbol';
import { Pressable } from '../../ui/Pressable';
import { socialTokens } from '../../ui/tokens';

interface SocialPressableProps extends Omit<PressableProps, 'onPress' | 'style'> {
  label: string;
  onPress: () => void;
  style?: StyleProp<ViewStyle>;
}

/** A button as large as a finger, whose press doesn't reach the card around it. */
export function SocialPressable({ label, onPress, style, ...props }: SocialPressableProps) {
  return (
    <Pressable
      role="button"
      aria-label={label}
      {...props}
      onPress={(event) => {
        event.stopPropagation();
        onPress();
      }}
      style={({ pressed }) => [styles.target, pressed && styles.pressed, style]}
    />
  );
}

export function SymbolButton({
  symbol,
  ...button
}: {
  symbol: IOSSymbolName;
  label: string;
  onPress: () => void;
}) {
  return (
    <SocialPressable {...button} style={styles.centred}>
      <IOSSymbol name={symbol} size={21} />
    </SocialPressable>
  );
}

const styles = StyleSheet.create({
  target: { minWidth: socialTokens.touchTarget.ios, minHeight: socialTokens.touchTarget.ios },
  pressed: { opacity: 0.6 },
  centred: { alignItems: 'center', justifyContent: 'center' },
});
