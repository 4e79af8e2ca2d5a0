/*
 * Supplies a pen whose random values follow from a seed, and helpers that write single SVG shapes
 * as strings. Each draw moves the pen's counter on, so a picture depends on the order of calls as
 * well as on the seed: one draw more or less shifts the values of those after it.
 */
import { chance } from '../world/chance';

/** Colours that go together: two of the sky, three from far to near, and one that stands out. */
type Palette = readonly [
  high: string,
  low: string,
  far: string,
  middle: string,
  near: string,
  accent: string,
];

/**
 * Adding or removing a palette can change the colours of pictures that exist already.
 */
const palettes: readonly Palette[] = [
  ['#F7D9B5', '#F2A98C', '#C98A86', '#7E6A86', '#3D4468', '#FFF3D6'],
  ['#CFE7F0', '#EAF3E6', '#A5C7B9', '#6C9C8B', '#335C57', '#F4B266'],
  ['#FBE8C8', '#F6C98F', '#DB9B5F', '#9C6446', '#4E3A36', '#E4572E'],
  ['#1E2A4A', '#4B4E7D', '#3A3F6B', '#2A2F55', '#171B36', '#FFD98A'],
  ['#E4ECF7', '#F7EDEB', '#B9C4DC', '#8291B5', '#47527A', '#EF7F73'],
  ['#DDEBD0', '#F4F1DC', '#AFC68F', '#7C9B63', '#46603F', '#D9483B'],
  ['#F3E3EC', '#F9D8C7', '#D3A3B4', '#96708C', '#543F5D', '#FFC15E'],
  ['#D9EEF2', '#FFF4E0', '#9CC9CF', '#5E97A3', '#2B5563', '#F08A4B'],
];

/** What a picture is drawn with: the same seed always draws the same. */
export function createPen(seed: string) {
  let count = 0;
  // For the seed 'book 7' the draws are named 'book 7 1', 'book 7 2' and so on; the first picks
  // the palette.
  const random = () => chance(`${seed} ${(count += 1)}`);
  // Rounded to one decimal: between(26, 60) at a random 0.5 gives 43.
  const between = (least: number, most: number) => Math.round((least + random() * (most - least)) * 10) / 10;
  const colours = palettes[Math.floor(random() * palettes.length)]!;
  return {
    colours,
    random,
    between,
    choose: <Item>(items: readonly Item[]): Item => items[Math.floor(random() * items.length)]!,
    repeat: (times: number, draw: (i: number) => string) =>
      Array.from({ length: times }, (_, i) => draw(i)).join(''),
  };
}

export type Pen = ReturnType<typeof createPen>;

export const circle = (x: number, y: number, radius: number, fill: string, more = '') =>
  `<circle cx="${x}" cy="${y}" r="${radius}" fill="${fill}" ${more}/>`;
export const box = (x: number, y: number, width: number, height: number, fill: string, more = '') =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" fill="${fill}" ${more}/>`;
export const path = (d: string, fill: string, more = '') => `<path d="${d}" fill="${fill}" ${more}/>`;
/**
 * Without the fill 'none', SVG would fill the area that an open curve spans.
 */
export const line = (d: string, colour: string, width: number) =>
  path(
    d,
    'none',
    `stroke="${colour}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"`,
  );
