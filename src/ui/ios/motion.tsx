/*
 * Animates content as it appears and controls as they are pressed. Both hooks keep one animated
 * value from 0 to 1 per mounted component and derive opacity and transform from it, so frames need
 * no React render. When motion is unwanted, the value is put straight at its resting end.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { Animated, Platform, type StyleProp, type ViewStyle } from 'react-native';

import { useIOSDesign } from './design';
import { iosExperienceMotion } from './theme';

/** A browser has no render thread to hand an animation to. */
export const hasRenderThread = Platform.OS !== 'web';

/** Until the appearance is loaded, the member may be one who asked for less motion. */
function useIsStill(): boolean {
  const { reduceMotion, appearanceLoaded } = useIOSDesign();
  return reduceMotion || !appearanceLoaded;
}

const between = (value: Animated.Value, from: number, to: number) =>
  value.interpolate({ inputRange: [0, 1], outputRange: [from, to] });

/** Content fades in while it rises a little. */
export function IOSContentEntrance({
  children,
  style,
}: {
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
}) {
  const still = useIsStill();
  // The initialiser runs once, so a later render can't restart the entrance. Content that starts
  // still begins at 1, and stays fully visible if motion is allowed afterwards.
  const [{ progress, entering }] = useState(() => {
    const progress = new Animated.Value(still ? 1 : 0);
    return {
      progress,
      entering: { opacity: progress, transform: [{ translateY: between(progress, 8, 0) }] },
    };
  });
  useEffect(() => {
    // Also ends an entrance under way when motion is switched off.
    if (still) progress.setValue(1);
    else
      Animated.timing(progress, {
        toValue: 1,
        duration: iosExperienceMotion.enterMs,
        useNativeDriver: hasRenderThread,
      }).start();
    return () => progress.stopAnimation();
  }, [progress, still]);
  // `entering` comes last, so it overrides an opacity or transform in `style`.
  return <Animated.View style={[{ flex: 1 }, style, entering]}>{children}</Animated.View>;
}

/** `motionStyle` belongs on an `Animated.View` inside the control. */
export function useIOSPressFeedback() {
  const still = useIsStill();
  const [{ pressed, motionStyle }] = useState(() => {
    const pressed = new Animated.Value(0);
    const scale = between(pressed, 1, iosExperienceMotion.pressScale);
    return { pressed, motionStyle: { opacity: between(pressed, 1, 0.86), transform: [{ scale }] } };
  });
  useEffect(() => {
    // A control held down at this moment would otherwise stay shrunken.
    if (still) pressed.setValue(0);
    return () => pressed.stopAnimation();
  }, [pressed, still]);

  function springTo(toValue: 0 | 1): void {
    // Stopping keeps the current value, so a quick release springs back from where the press had
    // got to.
    pressed.stopAnimation();
    if (still) return;
    const speed = iosExperienceMotion.releaseSpeed;
    Animated.spring(pressed, { toValue, speed, bounciness: 0, useNativeDriver: hasRenderThread }).start();
  }
  return { motionStyle, onPressIn: () => springTo(1), onPressOut: () => springTo(0) };
}
