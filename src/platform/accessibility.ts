import { AccessibilityInfo, Platform } from 'react-native';

import type { Accessibility } from './ports';

const contrastEvent = Platform.OS === 'ios' ? 'darkerSystemColorsChanged' : 'highTextContrastChanged';

export const accessibility: Accessibility = {
  get(setting) {
    if (setting === 'reduceMotion') return AccessibilityInfo.isReduceMotionEnabled();
    if (setting === 'reduceTransparency') return AccessibilityInfo.isReduceTransparencyEnabled();
    if (Platform.OS === 'ios') return AccessibilityInfo.isDarkerSystemColorsEnabled();
    return AccessibilityInfo.isHighTextContrastEnabled();
  },
  onChange(setting, listener) {
    const event = setting === 'highContrast' ? contrastEvent : (`${setting}Changed` as const);
    const subscription = AccessibilityInfo.addEventListener(event, listener);
    return () => subscription.remove();
  },
  announce: (text) => AccessibilityInfo.announceForAccessibility(text),
};
