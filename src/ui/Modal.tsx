// oxlint-disable-next-line no-restricted-imports
import { Modal as Window, type ModalProps } from 'react-native';

import { KeyboardRoom } from './KeyboardRoom';

/** A modal is a window of its own, so the room that the root makes for the keyboard doesn't reach it. */
export function Modal({ children, ...props }: ModalProps) {
  return (
    <Window {...props}>
      <KeyboardRoom>{children}</KeyboardRoom>
    </Window>
  );
}
