import { Platform, type AccessibilityProps } from 'react-native';

/** Marks the chosen one of several buttons. A browser knows a button as pressed, the phone as selected. */
export function selectedState(selected: boolean): AccessibilityProps {
  return Platform.OS === 'web'
    ? ({ 'aria-pressed': selected } as AccessibilityProps)
    : { 'aria-selected': selected };
}
