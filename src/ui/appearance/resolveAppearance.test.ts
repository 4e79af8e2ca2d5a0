/*
 * Checks the resolved look by exact values at chosen transparencies, and by the contrast of the
 * text colours with the grounds they stand on. For the contrast, a colour is parsed, laid over
 * what is below it and compared by luminance, following the WCAG formula.
 */
import { expect, test } from 'vitest';

import type { SocialPalette } from '../tokens';
import { defaultAndroidAppearance } from './preferences';
import { resolveAndroidAppearance } from './resolveAppearance';

const plain = { reduceMotion: false, reduceTransparency: false, highContrast: false };

// At 25 the surface gets 242 + 0.5 * 13 = 248.5, which rounds to 249, and 249 / 255 is 0.976.
test.each([
  [0, '1.000', '1.000', '1.000', 1],
  [25, '0.976', '0.702', '0.871', 0.5],
  [50, '0.949', '0.400', '0.737', 0],
  [75, '0.663', '0.247', '0.494', 0],
  [100, '0.376', '0.094', '0.251', 0],
])('goldglass at transparency %i', (transparency, surface, raised, line, scrimOpacity) => {
  const look = resolveAndroidAppearance({ ...defaultAndroidAppearance, transparency }, plain);
  expect(look).toMatchObject({
    palette: {
      surface: `rgba(26,39,51,${surface})`,
      raised: `rgba(21,38,52,${raised})`,
      separator: `rgba(225,192,118,${line})`,
    },
    scrimOpacity,
  });
});

test('high contrast makes goldglass opaque and paints no backdrop', () => {
  const preferences = { ...defaultAndroidAppearance, transparency: 100 };
  // The blur radius still follows the frost strength, 12 * 50 / 100 = 6; it's effectsVisible that
  // keeps the backdrop from being painted.
  expect(resolveAndroidAppearance(preferences, { ...plain, highContrast: true })).toMatchObject({
    palette: { surface: 'rgba(26,39,51,1.000)' },
    effectsVisible: false,
    textureVisible: false,
    scrimOpacity: 1,
    blurRadius: 6,
  });
});

type Colour = [red: number, green: number, blue: number, alpha: number];

/**
 * A hex colour gives three parts and an rgba colour four; a missing alpha counts as 1.
 */
function parse(colour: string): Colour {
  const parts = colour.startsWith('#')
    ? [1, 3, 5].map((at) => parseInt(colour.slice(at, at + 2), 16))
    : colour.match(/[\d.]+/g)!.map(Number);
  return [parts[0]!, parts[1]!, parts[2]!, parts[3] ?? 1];
}

/**
 * Expects an opaque colour below: at alpha 0.4 the result is 40 percent of the upper colour and 60
 * percent of the lower.
 */
function over([red, green, blue, alpha]: Colour, below: Colour): Colour {
  const mix = (top: number, at: 0 | 1 | 2) => top * alpha + below[at] * (1 - alpha);
  return [mix(red, 0), mix(green, 1), mix(blue, 2), 1];
}

function luminance([red, green, blue]: Colour): number {
  const linear = (part: number) =>
    part / 255 <= 0.04045 ? part / 255 / 12.92 : ((part / 255 + 0.055) / 1.055) ** 2.4;
  return 0.2126 * linear(red) + 0.7152 * linear(green) + 0.0722 * linear(blue);
}

/**
 * Sorting makes the order of the arguments irrelevant. The ratio runs from 1 for equal colours to
 * 21 for black and white.
 */
function contrast(text: Colour, ground: Colour): number {
  const [darker, lighter] = [luminance(text), luminance(ground)].toSorted((a, b) => a - b);
  return (lighter! + 0.05) / (darker! + 0.05);
}

// The grounds a text stands on; a translucent panel shows the backdrop's lightest colours through it.
const backdrop = ['#283333', '#302B20', '#06111D'];
const texts = ['text', 'secondaryText', 'accent', 'danger', 'success', 'link'] as const;
const grounds = ['background', 'surface', 'raised', 'accentSurface'] as const;

test.each([
  ['light', 50],
  ['dark', 50],
  ['goldglass', 0],
  ['goldglass', 50],
  ['goldglass', 100],
] as const)('every text can be read in %s at transparency %i', (style, transparency) => {
  const { palette, magic } = resolveAndroidAppearance(
    { ...defaultAndroidAppearance, style, transparency },
    plain,
  );
  const tooFaint: string[] = [];
  const check = (text: keyof SocialPalette, ground: keyof SocialPalette) => {
    // A goldglass ground is tried over each backdrop colour, because the result depends on what
    // shines through; the other styles have their page background below.
    for (const below of magic ? backdrop : [palette.background]) {
      const ratio = contrast(parse(palette[text]), over(parse(palette[ground]), parse(below)));
      // 4.5 is the WCAG AA minimum for text of normal size. Failures are collected, so one run
      // names every faint pair.
      if (ratio < 4.5) tooFaint.push(`${text} on ${ground}: ${ratio.toFixed(2)}`);
    }
  };
  for (const ground of grounds) for (const text of texts) check(text, ground);
  check('onPrimary', 'primary');
  check('onPrimary', 'danger');
  expect(tooFaint).toEqual([]);
});
