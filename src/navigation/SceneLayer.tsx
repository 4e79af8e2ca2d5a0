import type { ReactNode } from 'react';
import { Platform, StyleSheet, View, type ViewStyle } from 'react-native';

/** One of several screens that lie on top of each other. A hidden one stays mounted and keeps its state. */
export function SceneLayer({ visible, children }: { visible: boolean; children: ReactNode }) {
  return (
    <View style={[StyleSheet.absoluteFill, visible ? styles.shown : styles.hidden]} aria-hidden={!visible}>
      {children}
    </View>
  );
}

// In a browser the Tab key still reaches what is merely transparent.
const unreachable = Platform.OS === 'web' ? ({ visibility: 'hidden' } as ViewStyle) : null;

const styles = StyleSheet.create({
  shown: { zIndex: 1 },
  hidden: { zIndex: 0, opacity: 0, pointerEvents: 'none', ...unreachable },
});
