import { createContext, useContext } from 'react';
import { type ImageStyle, type TextStyle, useWindowDimensions, type ViewStyle } from 'react-native';

import { defaultIOSAppearance, type IOSAppearancePreferences } from './appearancePreferences';
import { type IOSAppearanceState, type IOSAppearanceStore, iosAppearanceStore } from './appearanceStore';
import { type IOSTheme, resolveIOSTheme } from './theme';

export interface IOSDesign {
  /** False wherever no provider styles the screen; it then keeps its Android look. */
  enabled: boolean;
  theme: IOSTheme;
  /** By the system's setting or the member's own. */
  reduceMotion: boolean;
  reduceTransparency: boolean;
  systemReduceMotion: boolean;
  highContrast: boolean;
  preferences: IOSAppearancePreferences;
  appearanceLoaded: boolean;
  appearanceSaving: boolean;
  appearanceError: IOSAppearanceState['error'];
  updateAppearance: IOSAppearanceStore['update'];
  retryAppearance: IOSAppearanceStore['retry'];
  resetAppearance: IOSAppearanceStore['reset'];
}

/** On Android nobody provides it: screens that take type or colours from the theme get the light one there. */
export const IOSDesignContext = createContext<IOSDesign>({
  enabled: false,
  theme: resolveIOSTheme('light'),
  reduceMotion: false,
  reduceTransparency: false,
  systemReduceMotion: false,
  highContrast: false,
  preferences: defaultIOSAppearance,
  appearanceLoaded: false,
  appearanceSaving: false,
  appearanceError: null,
  updateAppearance: (patch) => iosAppearanceStore.update(patch),
  retryAppearance: () => iosAppearanceStore.retry(),
  resetAppearance: () => iosAppearanceStore.reset(),
});

export function useIOSDesign(): IOSDesign {
  return useContext(IOSDesignContext);
}

/** True inside a scene of the native navigator, which draws the header and the tab bar itself. */
export const IOSChromeContext = createContext(false);

/** True inside a scene that shows a tab's own screen. */
export const IOSRootScreenContext = createContext(false);

/** True around the account's record screens, whose notices are drawn flat. */
export const IOSRecordPresentation = createContext(false);

interface WindowMetrics {
  width: number;
  height: number;
  fontScale: number;
}

type Style = ViewStyle | TextStyle | ImageStyle;

/** The screen's own styles. Under a provider, what `build` makes of the theme is laid over each of them. */
export function useIOSScreenStyles<Styles extends Record<keyof Styles, object>>(
  base: Styles,
  build: (theme: IOSTheme, window: WindowMetrics) => { [Name in keyof Styles]?: Style },
): Styles {
  const { enabled, theme } = useIOSDesign();
  const window = useWindowDimensions();
  if (!enabled) return base;
  const themed = build(theme, window);
  const styles = { ...base };
  for (const name in themed) styles[name] = { ...base[name], ...themed[name] };
  return styles;
}
