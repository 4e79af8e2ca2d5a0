/*
 * Describes line icons as data: each is a list of shapes, placed by boxes of left, top, width and
 * height. Helpers work out the boxes that recur, and the icons are looked up by name in a map.
 */
import type { Shape } from '../icons/outlineGlyphs';

export const STROKE = 1.7;

/**
 * Takes the line's middle, not its top: `across(8, 8, 8)` gives the box [8, 7.15, 8, 1.7].
 */
const across = (left: number, middle: number, length: number): Shape => ({
  bar: true,
  box: [left, middle - STROKE / 2, length, STROKE],
});
const square = (left: number, top: number): Shape => ({ box: [left, top, 7, 7], radius: 2 });
/**
 * Seven high around the same middle as its line, so `knob(7, 5)` runs from 1.5 to 8.5 across the
 * line at 5.
 */
const knob = (left: number, middle: number): Shape => ({
  bar: true,
  box: [left, middle - 3.5, 2, 7],
  radius: 1,
});

export const documentGlyph: readonly Shape[] = [
  { box: [4, 2, 16, 20], radius: 3 },
  across(8, 8, 8),
  across(8, 12, 8),
  across(8, 16, 8),
];

/**
 * A map finds nothing for an unknown name, where a plain object would also answer to inherited
 * ones such as `constructor`.
 */
export const lineGlyphs = new Map(
  Object.entries<readonly Shape[]>({
    plaza: [square(3, 3), square(14, 3), square(3, 14), square(14, 14)],
    account: [
      { box: [8, 2.5, 8, 8], radius: 4 },
      { box: [4, 12.5, 16, 9], open: 'b', radius: [9, 9, 0, 0] },
    ],
    communities: [
      { box: [4.5, 3, 7, 7], radius: 3.5 },
      { box: [1, 12, 14, 9], open: 'b', radius: [7, 7, 0, 0] },
      { box: [14.5, 5.5, 6, 6], radius: 3 },
      { box: [15.5, 14, 8, 7], open: 'bl', radius: [0, 6, 0, 0] },
    ],
    publish: [{ box: [2, 2, 20, 20], radius: 6 }, across(7, 12, 10), { ...across(7, 12, 10), turn: 90 }],
    updates: [
      { box: [5, 3, 14, 14], radius: [8, 8, 0, 0] },
      across(3, 16.5, 18),
      { ...across(10, 20, 4), radius: 1 },
    ],
    arrow: [{ box: [4.5, 7.5, 9, 9], open: 'bl', turn: 45 }],
    wallet: [
      { box: [2, 4, 20, 16], radius: 4 },
      { box: [14, 9, 8, 6], radius: 2 },
    ],
    settings: [across(3, 5, 18), knob(7, 5), across(3, 12, 18), knob(15, 12), across(3, 19, 18), knob(9, 19)],
    switch: [
      across(4.5, 8, 15),
      { box: [13.2, 5.2, 5.6, 5.6], open: 'bl', turn: 45 },
      across(4.5, 16, 15),
      { box: [5.2, 13.2, 5.6, 5.6], open: 'tr', turn: 45 },
    ],
  }),
);
