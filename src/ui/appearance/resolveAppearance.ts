/*
 * Combines the preferences with the phone's accessibility flags into the values that are drawn
 * with, without keeping any state. Reduced transparency or high contrast overrides the
 * transparency setting and hides the effects. Goldglass gets a palette computed from the
 * transparency; light and dark get a copy of a shared one.
 */
import { socialPalette, type SocialPalette } from '../tokens';
import type { AndroidAccessibilityFlags } from './accessibilityFlags';
import type { AndroidAppearancePreferences } from './preferences';

export interface ResolvedAndroidAppearance {
  readonly palette: SocialPalette;
  readonly dark: boolean;
  /** Goldglass: translucent panels over a painted backdrop. */
  readonly magic: boolean;
  readonly effectsVisible: boolean;
  readonly textureVisible: boolean;
  readonly grainOpacity: number;
  readonly blurRadius: number;
  readonly scrimOpacity: number;
  readonly lineOpacity: number;
  readonly reduceMotion: boolean;
}

/** Opaque at transparency 0, `middle` at 50 and `low` at 100, straight lines between; on a scale of 255. */
function alpha(transparency: number, middle: number, low: number): number {
  // Runs from -1 at transparency 0 to 1 at 100. With middle 242 and low 96, transparency 75 gives
  // 242 - 0.5 * 146 = 169, and 169 / 255 is 0.663.
  const away = (transparency - 50) / 50;
  return Math.round(middle - away * (away < 0 ? 255 - middle : middle - low)) / 255;
}

/**
 * Takes alphas from 0 to 1. Colours that aren't set here stay those of the dark palette.
 */
function goldglassPalette(surface: number, raised: number, line: number): SocialPalette {
  return {
    ...socialPalette.dark,
    background: '#06111D',
    surface: `rgba(26,39,51,${surface.toFixed(3)})`,
    raised: `rgba(21,38,52,${raised.toFixed(3)})`,
    text: '#FFFFFF',
    secondaryText: '#F2F7FA',
    separator: `rgba(225,192,118,${line.toFixed(3)})`,
    accent: '#FFE6AA',
    accentSurface: '#463C27',
    primary: '#E5C67A',
    onPrimary: '#171B21',
  };
}

export function resolveAndroidAppearance(
  preferences: AndroidAppearancePreferences,
  flags: AndroidAccessibilityFlags,
): ResolvedAndroidAppearance {
  const { style, transparency, frostStrength } = preferences;
  const opaque = flags.reduceTransparency || flags.highContrast;
  const magic = style === 'goldglass';
  const effectsVisible = magic && !opaque;
  const lineOpacity = opaque ? 1 : alpha(transparency, 188, 64);
  // The scrim falls from 1 at transparency 0 to 0 at 50 and stays there, so 25 gives 0.5. Grain
  // rises more slowly at first: frost strength 50 gives about 0.29 of its highest 0.68.
  return {
    palette: magic
      ? goldglassPalette(
          opaque ? 1 : alpha(transparency, 242, 96),
          opaque ? 1 : alpha(transparency, 102, 24),
          lineOpacity,
        )
      : { ...socialPalette[style] },
    dark: style !== 'light',
    magic,
    effectsVisible,
    textureVisible: effectsVisible && frostStrength > 0,
    grainOpacity: 0.68 * (frostStrength / 100) ** 1.25,
    blurRadius: (12 * frostStrength) / 100,
    scrimOpacity: opaque ? 1 : Math.max(0, 50 - transparency) / 50,
    lineOpacity,
    reduceMotion: preferences.reduceMotion || flags.reduceMotion,
  };
}
