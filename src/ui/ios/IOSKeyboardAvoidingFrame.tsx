import { type ComponentRef, type ReactNode, useEffect, useRef, useState } from 'react';
import { KeyboardAvoidingView, StyleSheet, useWindowDimensions, View } from 'react-native';

import { useIOSRouteFocus } from './routeContext';

export const normalizeIOSKeyboardOffset = (offset: number): number =>
  Number.isFinite(offset) ? Math.max(0, offset) : 0;

/** Holds a page's scrolling content. On Android `KeyboardRoom` makes room for the keyboard, at the root. */
export function IOSKeyboardAvoidingFrame({ children }: { children?: ReactNode }) {
  const Frame = useIOSRouteFocus().native ? AvoidingFrame : View;
  return <Frame style={styles.frame}>{children}</Frame>;
}

/** A scene begins below the navigator's header, and the avoiding view has to be told by how much. */
function AvoidingFrame({ children, style }: { children?: ReactNode; style: typeof styles.frame }) {
  const { focused } = useIOSRouteFocus();
  const { width, height, fontScale } = useWindowDimensions();
  const frame = useRef<ComponentRef<typeof View>>(null);
  const [offset, setOffset] = useState(0);
  useEffect(() => {
    if (focused) frame.current?.measureInWindow((_left, top) => setOffset(normalizeIOSKeyboardOffset(top)));
  }, [focused, width, height, fontScale]);
  return (
    <View ref={frame} collapsable={false} style={style}>
      <KeyboardAvoidingView
        behavior="padding"
        enabled={focused}
        keyboardVerticalOffset={offset}
        style={style}
      >
        {children}
      </KeyboardAvoidingView>
    </View>
  );
}

const styles = StyleSheet.create({ frame: { flex: 1 } });
