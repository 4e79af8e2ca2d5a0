import { useEffect, useState, type ReactNode } from 'react';
import { Animated, type StyleProp, type ViewStyle } from 'react-native';

import { motion } from '../tokens';

/** Turns in place, again and again. */
export function Turning({ children }: { children: ReactNode }) {
  const value = useLoop(oneTurn);
  const rotate = value.interpolate({ inputRange: [0, 1], outputRange: ['0deg', '360deg'] });
  return <Animated.View style={{ transform: [{ rotate }] }}>{children}</Animated.View>;
}

/** Appears growing and fades away shrinking, again and again. */
export function Pulsing({ style }: { style: StyleProp<ViewStyle> }) {
  const value = useLoop(onePulse);
  const scale = value.interpolate({ inputRange: [0, 1], outputRange: [0.9, 1.08] });
  return <Animated.View style={[style, { opacity: value, transform: [{ scale }] }]} />;
}

function useLoop(run: (value: Animated.Value) => Animated.CompositeAnimation): Animated.Value {
  const [value] = useState(() => new Animated.Value(0));
  useEffect(() => {
    const loop = Animated.loop(run(value));
    loop.start();
    return () => loop.stop();
  }, [run, value]);
  return value;
}

const oneTurn = (value: Animated.Value) =>
  Animated.timing(value, { toValue: 1, duration: 3 * motion.emphasizedMs, useNativeDriver: true });

function onePulse(value: Animated.Value) {
  const half = { duration: 2 * motion.emphasizedMs, useNativeDriver: true };
  return Animated.sequence([
    Animated.timing(value, { ...half, toValue: 1 }),
    Animated.timing(value, { ...half, toValue: 0 }),
  ]);
}
