import { Text } from 'react-native';

import { useResolvedAppearance } from '../appearance/useAndroidAppearance';
import { Pressable } from '../Pressable';
import { selectedState } from '../selectedState';
import { useSocialStyles } from '../socialStyles/socialStyles';
import { MotionView, usePressMotion } from './usePressMotion';

export interface ButtonProps {
  title: string;
  /** What a screen reader says, where that is not the title. */
  spokenLabel?: string;
  onPress?: () => void;
  variant?: 'dark' | 'light' | 'gold' | 'danger';
  /** One of several to choose from, and whether it's the chosen one. */
  selected?: boolean;
  disabled?: boolean;
  /** Leaves the title nearly the whole face, where several buttons share a line. */
  narrow?: boolean;
  testID?: string;
}

export function Button({
  title,
  spokenLabel,
  onPress,
  variant = 'dark',
  selected,
  disabled = false,
  narrow,
  testID,
}: ButtonProps) {
  const styles = useSocialStyles();
  const { magic } = useResolvedAppearance();
  const { motionStyle, ...press } = usePressMotion();
  const titleStyles = {
    dark: null,
    light: styles.buttonTextDark,
    gold: styles.buttonTextGold,
    danger: null,
  };
  return (
    <Pressable
      {...press}
      role="button"
      aria-label={spokenLabel ?? title}
      {...(selected !== undefined && selectedState(selected))}
      disabled={disabled}
      onPress={onPress}
      style={styles.buttonPressable}
      testID={testID}
    >
      <MotionView
        style={[
          styles.button,
          disabled ? [styles.disabled, magic && dashed] : styles[`button_${variant}`],
          narrow && narrowFace,
          motionStyle,
        ]}
      >
        <Text
          maxFontSizeMultiplier={2}
          style={[styles.buttonText, disabled ? styles.buttonTextDisabled : titleStyles[variant]]}
        >
          {title}
        </Text>
      </MotionView>
    </Pressable>
  );
}

// In goldglass a disabled button is as bright as any other.
const dashed = { borderStyle: 'dashed' } as const;
const narrowFace = { paddingHorizontal: 4 };
