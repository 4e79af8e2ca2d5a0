import type { ReactNode } from 'react';
import { StyleSheet, View, type StyleProp, type ViewStyle } from 'react-native';

import { motion } from '../tokens';

export function Turning({ children }: { children: ReactNode }) {
  return <View style={styles.turning}>{children}</View>;
}

export function Pulsing({ style }: { style: StyleProp<ViewStyle> }) {
  return <View style={[style, styles.pulsing]} />;
}

// Run by the browser itself, so they cost the page nothing while it loads.
const forever = { animationIterationCount: 'infinite', animationTimingFunction: 'ease-in-out' };
const styles = StyleSheet.create({
  turning: {
    ...forever,
    animationDuration: `${3 * motion.emphasizedMs}ms`,
    animationKeyframes: { to: { transform: 'rotate(360deg)' } },
  } as ViewStyle,
  pulsing: {
    ...forever,
    animationDuration: `${2 * motion.emphasizedMs}ms`,
    animationDirection: 'alternate',
    animationKeyframes: {
      from: { opacity: 0, transform: 'scale(0.9)' },
      to: { opacity: 1, transform: 'scale(1.08)' },
    },
  } as ViewStyle,
});
