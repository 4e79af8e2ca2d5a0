import { Animated, Text } from 'react-native';

import { Pressable } from '../../Pressable';
import type { ButtonProps } from '../../widgets/Button';
import { useIOSPressFeedback } from '../motion';
import { styles } from './styles';
import { useKitLook } from './useKitLook';

const COLOUR_ROLES = {
  dark: { body: 'primary', text: 'onPrimary' },
  gold: { body: 'accentSurface', text: 'accent' },
  light: { body: 'raised', text: 'accent' },
  danger: { body: 'raised', text: 'danger' },
} as const;

export function Button({ title, onPress, variant = 'dark', disabled = false, testID }: ButtonProps) {
  const { colors, scheme, theme } = useKitLook();
  const { motionStyle, ...press } = useIOSPressFeedback();
  const { body, text } = COLOUR_ROLES[variant];
  return (
    <Pressable
      {...press}
      role="button"
      aria-label={title}
      disabled={disabled}
      onPress={onPress}
      style={styles.buttonPressable}
      testID={testID}
    >
      <Animated.View
        style={[
          styles.button,
          styles[`button_${variant}`],
          { backgroundColor: colors[body], borderColor: scheme.separator },
          theme && { paddingVertical: 12, borderRadius: theme.radius.control },
          disabled ? styles.disabled : motionStyle,
        ]}
      >
        <Text
          maxFontSizeMultiplier={2}
          numberOfLines={2}
          style={[styles.buttonText, theme?.typography.callout, { fontWeight: '600', color: colors[text] }]}
        >
          {title}
        </Text>
      </Animated.View>
    </Pressable>
  );
}
