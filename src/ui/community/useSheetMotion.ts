import { useEffect, useState } from 'react';
import { Animated, Easing } from 'react-native';

import { socialTokens } from '../tokens';

/** For a `MotionView`. The sheet stays visible until it has faded out. */
export function useSheetMotion(expanded: boolean, reduceMotion: boolean) {
  const [progress] = useState(() => new Animated.Value(0));
  const [fading, setFading] = useState(false);

  useEffect(() => {
    if (reduceMotion) {
      progress.setValue(expanded ? 1 : 0);
      setFading(false);
      return;
    }
    const { sheetMs, stateMs } = socialTokens.motion;
    if (expanded) setFading(true);
    const animation = Animated.timing(progress, {
      toValue: expanded ? 1 : 0,
      duration: expanded ? sheetMs : stateMs,
      easing: Easing.inOut(Easing.ease),
      useNativeDriver: true,
    });
    animation.start(({ finished }) => {
      if (finished && !expanded) setFading(false);
    });
    return () => animation.stop();
  }, [expanded, progress, reduceMotion]);

  const translateY = progress.interpolate({ inputRange: [0, 1], outputRange: [-8, 0] });
  return { visible: expanded || fading, motionStyle: { opacity: progress, transform: [{ translateY }] } };
}
