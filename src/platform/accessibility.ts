import { AccessibilityInfo } from 'react-native';

import type { Accessibility } from './ports';

export const accessibility: Accessibility = {
  get(setting) {
    if (setting === 'reduceMotion') return AccessibilityInfo.isReduceMotionEnabled();
    if (setting === 'reduceTransparency') return AccessibilityInfo.isReduceTransparencyEnabled();
    return AccessibilityInfo.isHighTextContrastEnabled();
  },
  onChange(setting, listener) {
    const event = setting === 'highContrast' ? 'highTextContrastChanged' : (`${setting}Changed` as const);
    const subscription = AccessibilityInfo.addEventListener(event, listener);
    return () => subscription.remove();
  },
  announce: (text) => AccessibilityInfo.announceForAccessibility(text),
};
