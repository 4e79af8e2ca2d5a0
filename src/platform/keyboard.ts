/*
 * Reduces the phone's keyboard to one number, the height on the screen where it begins, or null
 * while it's hidden.
 */
import { Keyboard as PhoneKeyboard } from 'react-native';

import type { Keyboard } from './ports';

export const keyboard: Keyboard = {
  topEdge: () => PhoneKeyboard.metrics()?.screenY ?? null,
  dismiss: () => PhoneKeyboard.dismiss(),
  onChange(listener) {
    const shown = PhoneKeyboard.addListener('keyboardDidShow', ({ endCoordinates }) =>
      listener(endCoordinates.screenY),
    );
    // Null stands for hidden here as in `topEdge`.
    const hidden = PhoneKeyboard.addListener('keyboardDidHide', () => listener(null));
    return () => {
      shown.remove();
      hidden.remove();
    };
  },
};
