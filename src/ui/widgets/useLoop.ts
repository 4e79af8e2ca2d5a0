import { useEffect, useState } from 'react';
import { Animated } from 'react-native';

import { useReducedMotionPreference } from './useReducedMotionPreference';

/** A value that runs again and again while its widget is shown, and stands at `still` under reduced motion. */
export function useLoop(still: number, run: (value: Animated.Value) => Animated.CompositeAnimation) {
  const reduceMotion = useReducedMotionPreference();
  const [value] = useState(() => new Animated.Value(still));
  useEffect(() => {
    if (reduceMotion) {
      value.setValue(still);
      return;
    }
    value.setValue(0);
    const loop = Animated.loop(run(value));
    loop.start();
    return () => loop.stop();
  }, [reduceMotion, run, still, value]);
  return { value, reduceMotion };
}
