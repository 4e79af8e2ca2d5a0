import { useContext } from 'react';
// oxlint-disable-next-line no-restricted-imports
import { Modal as Window, type ModalProps as WindowProps, StyleSheet, View } from 'react-native';

import { KeyboardRoom } from './KeyboardRoom';
import { PageSightContext } from './pageSight';
import { useSeen } from './useSeen';

interface ModalProps extends WindowProps {
  /** For a window that stays open while it asks one thing after the other: what it asks now. */
  question?: unknown;
}

/**
 * A modal is a window of its own, so the room that the root makes for the keyboard doesn't reach it. It opens
 * under the finger, and takes neither a touch nor the back button before it can have been seen.
 */
export function Modal({ children, question = true, visible = true, onRequestClose, ...props }: ModalProps) {
  const isSeen = useSeen(visible && question);
  const page = useContext(PageSightContext);
  return (
    <Window {...props} visible={visible} onRequestClose={(event) => isSeen && onRequestClose?.(event)}>
      {/* Not collapsable: a view that comes and goes with its property would take its children along. */}
      <View
        collapsable={false}
        style={[styles.fill, !isSeen && styles.untouchable]}
        // In a browser, the page that has opened the window doesn't see its touches by itself.
        onStartShouldSetResponderCapture={page?.seeTouch}
      >
        <PageSightContext value={null}>
          <KeyboardRoom>{children}</KeyboardRoom>
        </PageSightContext>
      </View>
    </Window>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1 }, untouchable: { pointerEvents: 'none' } });
