import { createContext, useContext } from 'react';

export const GestureExclusionContext = createContext<() => void>(() => {});

/**
 * Answers a function that keeps the finger's present movement from changing the page. Whatever scrolls or
 * slides sideways calls it when it takes a touch.
 */
export function useAndroidGestureExclusion(): () => void {
  return useContext(GestureExclusionContext);
}
