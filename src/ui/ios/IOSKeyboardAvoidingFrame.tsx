import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

/** Holds a page's scrolling content. On Android `KeyboardRoom` makes room for the keyboard, at the root. */
export function IOSKeyboardAvoidingFrame({ children }: { children?: ReactNode }) {
  return <View style={styles.frame}>{children}</View>;
}

const styles = StyleSheet.create({ frame: { flex: 1 } });
