import {
  createContext,
  type ReactNode,
  useContext,
  useEffect,
  useMemo,
  useState,
  useSyncExternalStore,
} from 'react';
import { StyleSheet, View } from 'react-native';

import { keyboard } from '../platform/keyboard';

interface Room {
  isMade: boolean;
  /** No room is made until the returned function is called. */
  standAside: () => () => void;
}

const RoomContext = createContext<Room | null>(null);

/**
 * Fills a window, and ends its content where the keyboard begins. Android doesn't do that for an app that is
 * drawn edge to edge, but it does keep the focused field of a shrinking scroll view in sight.
 */
export function KeyboardRoom({ children }: { children?: ReactNode }) {
  const keyboardTop = useSyncExternalStore(keyboard.onChange, keyboard.topEdge);
  const [height, setHeight] = useState(0);
  const [claims, setClaims] = useState(0);
  const [standAside] = useState(() => () => {
    setClaims((count) => count + 1);
    return () => setClaims((count) => count - 1);
  });
  const covered = keyboardTop && claims === 0 ? Math.max(0, Math.ceil(height - keyboardTop)) : 0;
  const isMade = covered > 0;
  const room = useMemo(() => ({ isMade, standAside }), [isMade, standAside]);
  return (
    <View style={styles.fill} onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}>
      <View style={[styles.fill, { marginBottom: covered }]} testID="keyboard-room">
        <RoomContext.Provider value={room}>{children}</RoomContext.Provider>
      </View>
    </View>
  );
}

/** Whether the window's content ends at the keyboard just now. */
export const useIsAboveKeyboard = (): boolean => useContext(RoomContext)?.isMade ?? false;

/** For a page that makes room by itself, which would otherwise get it twice. */
export function useOwnKeyboardRoom(active: boolean): void {
  const standAside = useContext(RoomContext)?.standAside;
  useEffect(() => (active ? standAside?.() : undefined), [active, standAside]);
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
