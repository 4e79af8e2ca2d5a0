import { createBackListeners } from './backListeners';
import type { BackButton } from './ports';

const listeners = createBackListeners();

export const backButton: BackButton = { onPress: (listener) => listeners.onPress(listener) };

/** False when nobody handled it: a phone would close the app. */
export const pressBack = () => listeners.press();
