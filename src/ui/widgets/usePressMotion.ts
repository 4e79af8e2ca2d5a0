import { useState } from 'react';
import { Animated } from 'react-native';

import { useResolvedAppearance } from '../appearance/useAndroidAppearance';
import { socialTokens } from '../tokens';

function createMotion() {
  const pressed = new Animated.Value(0);
  const inputRange = [0, 1];
  const motionStyle = {
    opacity: pressed.interpolate({ inputRange, outputRange: [1, 0.76] }),
    transform: [{ translateY: pressed.interpolate({ inputRange, outputRange: [0, 1.5] }) }],
  };
  return { pressed, motionStyle };
}

/** Draws the motion. */
export const MotionView = Animated.View;

/** Press feedback: what is pressed fades a little and gives way downwards. */
export function usePressMotion() {
  const { reduceMotion } = useResolvedAppearance();
  const [{ pressed, motionStyle }] = useState(createMotion);

  const move = (toValue: 0 | 1) => {
    if (reduceMotion) pressed.setValue(toValue);
    else
      Animated.timing(pressed, {
        toValue,
        duration: socialTokens.motion.pressMs,
        useNativeDriver: true,
      }).start();
  };

  return { motionStyle, onPressIn: () => move(1), onPressOut: () => move(0) };
}
