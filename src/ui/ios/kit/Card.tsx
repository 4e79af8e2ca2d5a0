import { Animated, View } from 'react-native';

import { Pressable } from '../../Pressable';
import type { CardProps } from '../../widgets/Card';
import { IOSAppearanceBackdrop } from '../IOSAppearanceBackdrop';
import { useIOSPressFeedback } from '../motion';
import { styles } from './styles';
import { useKitLook } from './useKitLook';

export function Card({ children, onPress, style, testID }: CardProps) {
  const { colors, theme } = useKitLook();
  const { motionStyle, ...press } = useIOSPressFeedback();
  const box = [
    styles.card,
    { backgroundColor: colors.surface, borderColor: colors.separator },
    theme && { borderRadius: theme.radius.card, padding: 18, marginBottom: 12, overflow: 'hidden' as const },
    style,
  ];
  const content = (
    <>
      <IOSAppearanceBackdrop surface />
      {children}
    </>
  );
  if (!onPress)
    return (
      <View style={box} testID={testID}>
        {content}
      </View>
    );
  return (
    <Pressable {...press} role="button" onPress={onPress} style={styles.pressableFill} testID={testID}>
      <Animated.View style={[box, motionStyle]}>{content}</Animated.View>
    </Pressable>
  );
}
