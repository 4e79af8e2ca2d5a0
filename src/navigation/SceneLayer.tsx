import { createContext, type ReactNode, useContext } from 'react';
import { Platform, StyleSheet, View, type ViewStyle } from 'react-native';

const ShownContext = createContext(true);

/** Whether the layers around a screen are on show. A tab isn't drawn again when the user comes to it, unless it asks. */
export const useIsShown = () => useContext(ShownContext);

/** One of several screens that lie on top of each other. A hidden one stays mounted and keeps its state. */
export function SceneLayer({ visible, children }: { visible: boolean; children: ReactNode }) {
  const isShown = useIsShown() && visible;
  return (
    <View
      style={[StyleSheet.absoluteFill, visible ? styles.shown : styles.hidden]}
      aria-hidden={!visible}
      testID="scene"
    >
      <ShownContext.Provider value={isShown}>{children}</ShownContext.Provider>
    </View>
  );
}

// In a browser the Tab key still reaches what is merely transparent, and all of it would be styled anew.
const unreachable =
  Platform.OS === 'web' ? ({ visibility: 'hidden', contentVisibility: 'hidden' } as ViewStyle) : null;

const styles = StyleSheet.create({
  shown: { zIndex: 1 },
  hidden: { zIndex: 0, opacity: 0, pointerEvents: 'none', ...unreachable },
});
