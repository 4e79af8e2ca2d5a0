import { useState, useSyncExternalStore } from 'react';

import { accessibility } from '../../../platform/accessibility';
import { createAccessibilityFlags } from '../../appearance/accessibilityFlags';

/** The phone's own setting, whatever the member chose in the app. False until the phone has answered. */
export function useReducedMotionPreference(): boolean {
  const [flags] = useState(() => createAccessibilityFlags(accessibility));
  return useSyncExternalStore(flags.subscribe, () => flags.getSnapshot().reduceMotion);
}
