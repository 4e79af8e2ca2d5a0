import { useState } from 'react';
import { View, type ViewStyle } from 'react-native';

import { useResolvedAppearance } from '../appearance/useAndroidAppearance';
import { socialTokens } from '../tokens';

const still: ViewStyle = { opacity: 1, transform: [{ translateY: 0 }] };
const givenWay: ViewStyle = { opacity: 0.76, transform: [{ translateY: 1.5 }] };
const gliding = {
  transitionProperty: 'opacity, transform',
  transitionDuration: `${socialTokens.motion.pressMs}ms`,
  transitionTimingFunction: 'ease-in-out',
} as ViewStyle;

export const MotionView = View;

/** Run by the browser itself, so a press shows at once, whatever it sets off. */
export function usePressMotion() {
  const { reduceMotion } = useResolvedAppearance();
  const [pressed, setPressed] = useState(false);
  return {
    motionStyle: [pressed ? givenWay : still, !reduceMotion && gliding],
    onPressIn: () => setPressed(true),
    onPressOut: () => setPressed(false),
  };
}
