import { createContext, useContext } from 'react';

import { socialTokens, type SocialPalette } from '../tokens';

export const iosTypography = {
  largeTitle: { fontSize: 28, lineHeight: 36, fontWeight: '700' },
  title: { fontSize: 23, lineHeight: 31, fontWeight: '700' },
  headline: { fontSize: 18, lineHeight: 26, fontWeight: '600' },
  body: { fontSize: 16, lineHeight: 25, fontWeight: '400' },
  callout: { fontSize: 15, lineHeight: 23, fontWeight: '500' },
  footnote: { fontSize: 13, lineHeight: 20, fontWeight: '400' },
  caption: { fontSize: 12, lineHeight: 18, fontWeight: '400' },
} as const;

export const iosSpacing = {
  hairline: 1,
  tight: 4,
  small: 8,
  medium: 12,
  card: 16,
  inset: socialTokens.spacing.gutter,
  section: socialTokens.spacing.xl,
  touchTarget: socialTokens.touchTarget.ios,
} as const;

export interface IOSTheme {
  dark: boolean;
  appearance: string;
  colors: SocialPalette;
  spacing: typeof iosSpacing;
  typography: typeof iosTypography;
  radius: { card: number; control: number; small: number };
}

export interface IOSDesign {
  /** False wherever no provider styles the screen; it then keeps its Android look. */
  enabled: boolean;
  theme: IOSTheme;
  reduceMotion: boolean;
  reduceTransparency: boolean;
  systemReduceMotion: boolean;
  highContrast: boolean;
  appearanceLoaded: boolean;
}

/** On Android nobody provides it: screens that take type or colours from the theme get the light one there. */
export const IOSDesignContext = createContext<IOSDesign>({
  enabled: false,
  theme: {
    dark: false,
    appearance: 'light',
    colors: {
      background: '#F5F6F5',
      surface: '#FFFFFF',
      raised: '#ECEFEB',
      text: '#1B2521',
      secondaryText: '#65716A',
      separator: '#E1E6E1',
      accent: '#826119',
      accentSurface: '#F5EDD8',
      primary: '#263D31',
      onPrimary: '#FFFFFF',
      danger: '#B42318',
      success: '#256C48',
      link: '#245AC6',
    },
    spacing: iosSpacing,
    typography: iosTypography,
    radius: { card: 20, control: 14, small: 8 },
  },
  reduceMotion: false,
  reduceTransparency: false,
  systemReduceMotion: false,
  highContrast: false,
  appearanceLoaded: false,
});

export function useIOSDesign(): IOSDesign {
  return useContext(IOSDesignContext);
}

interface WindowMetrics {
  width: number;
  height: number;
  fontScale: number;
}

/** The screen's own styles: Android never lays the other presentation's over them. */
export function useIOSScreenStyles<Styles>(
  base: Styles,
  _build: (theme: IOSTheme, window: WindowMetrics) => Partial<Styles>,
): Styles {
  return base;
}
