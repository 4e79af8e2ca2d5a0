/*
 * Holds the iOS palettes, type sizes, spacing and motion values, and works out a theme and page
 * measures from the member's settings. A theme is layered: base palette first, then the glass
 * colours, then high contrast, each overriding the one before.
 */
import { socialTokens, type SocialPalette } from '../tokens';

export const iosExperienceColors = {
  light: {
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
  dark: {
    background: '#101613',
    surface: '#1A231E',
    raised: '#253129',
    text: '#F4F4ED',
    secondaryText: '#AAB8AD',
    separator: '#344039',
    accent: '#E0C27C',
    accentSurface: '#3B3425',
    primary: '#E0C27C',
    onPrimary: '#22281F',
    danger: '#FFB4AB',
    success: '#8AD1AB',
    link: '#9CBFFF',
  },
} as const satisfies Record<string, SocialPalette>;

export const iosExperienceTypography = {
  largeTitle: { fontSize: 28, lineHeight: 36, fontWeight: '700' },
  title: { fontSize: 23, lineHeight: 31, fontWeight: '700' },
  headline: { fontSize: 18, lineHeight: 26, fontWeight: '600' },
  body: { fontSize: 16, lineHeight: 25, fontWeight: '400' },
  callout: { fontSize: 15, lineHeight: 23, fontWeight: '500' },
  footnote: { fontSize: 13, lineHeight: 20, fontWeight: '400' },
  caption: { fontSize: 12, lineHeight: 18, fontWeight: '400' },
} as const;

/**
 * The same object under a second name, so a change to one is a change to both.
 */
export const iosTypography = iosExperienceTypography;

export const iosExperienceMotion = { enterMs: 220, releaseSpeed: 24, pressScale: 0.985 } as const;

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
  readonly dark: boolean;
  readonly appearance: string;
  readonly colors: SocialPalette;
  readonly spacing: typeof iosSpacing;
  readonly typography: typeof iosTypography;
  readonly radius: { card: number; control: number; small: number };
}

/** Opaque at 0, `middle` at 50 and `high` at 100. */
export function glassAlpha(value: number, middle: number, high: number): number {
  // A value that is no finite number counts as 50; others are held within 0 to 100. With 0.97 and
  // 0.92, 25 gives 0.985 and 75 gives 0.945.
  const at = Number.isFinite(value) ? Math.min(100, Math.max(0, value)) : 50;
  const alpha =
    at <= 50 ? middle + ((1 - middle) * (50 - at)) / 50 : middle + ((high - middle) * (at - 50)) / 50;
  // The number goes into a colour's text, where the last digits of binary fractions would show.
  return Number(alpha.toFixed(6));
}

/**
 * Gives only what differs from the dark palette. The see-through panels are the dark `surface` and
 * `raised` in decimal, so leaving them out when `opaque` falls back to the same colours, solid.
 */
function goldglassColors(transparency: number, opaque: boolean): Partial<SocialPalette> {
  const solid = { text: '#F5F2E9', secondaryText: '#B4BEB2', separator: '#A6926B', accentSurface: '#3B3424' };
  if (opaque) return solid;
  const panel = glassAlpha(transparency, 0.97, 0.92);
  return {
    ...solid,
    surface: `rgba(26, 35, 30, ${panel})`,
    raised: `rgba(37, 49, 41, ${panel})`,
    separator: `rgba(212, 181, 122, ${glassAlpha(transparency, 0.2, 0.16)})`,
  };
}

/**
 * Spread last in the theme, so that these win over the glass separator and secondary text too.
 */
const contrastColors = {
  light: { secondaryText: '#303B33', separator: '#77827A' },
  dark: { secondaryText: '#DFE8DF', separator: '#829086' },
};

export function resolveIOSTheme(
  appearance: string,
  highContrast = false,
  transparency = 50,
  reduceTransparency = false,
): IOSTheme {
  // Every name but 'light' gets the dark base, including 'goldglass' and names unknown here.
  const scheme = appearance === 'light' ? 'light' : 'dark';
  return {
    dark: scheme === 'dark',
    appearance,
    colors: {
      ...iosExperienceColors[scheme],
      ...(appearance === 'goldglass' && goldglassColors(transparency, highContrast || reduceTransparency)),
      ...(highContrast && contrastColors[scheme]),
    },
    spacing: iosSpacing,
    typography: iosTypography,
    radius: { card: 20, control: 14, small: 8 },
  };
}

export function resolveIOSContentMetrics(width: number, bottomInset: number, fontScale: number) {
  // A width of 359 gets 16, 360 gets 20 and 768 gets 32.
  const gutter = width < 360 ? 16 : width < 768 ? 20 : 32;
  // Grows with the font but by 20 at most: 56 at scale 1 or below, 66 at 1.5, 76 from 2 on.
  const tabHeight = 56 + Math.min(20, Math.max(0, fontScale - 1) * 20);
  // Room for the tab bar, the bottom inset and 20 to spare: at scale 1 with an inset of 34, that
  // is 110.
  return { gutter, tabHeight, contentBottom: tabHeight + bottomInset + 20 };
}
