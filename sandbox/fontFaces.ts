import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';

import { scriptJson } from '../src/core/scriptJson';

const CHINESE = '@fontsource-variable/noto-sans-sc';
const SYMBOLS = '@fontsource/noto-sans-symbols-2';
const EMOJI = '@infolektuell/noto-color-emoji';

/** Every text of the app falls back to this name. Faces count as one font only where their weights agree. */
const FAMILY = 'Roboto';
const WEIGHT = '100 900';

/** A ring around what the keyboard has reached. The browser's own ring is lost beside a filled button. */
const FOCUS = ':focus-visible { outline: 2px solid light-dark(#80611C, #FFE6AA); outline-offset: 2px }';

type Face = [source: string, characters: string];

const packageFile = (name: string) => readFileSync(createRequire(import.meta.url).resolve(name));

export function fontFile(name: string): Buffer {
  if (/^\d/.test(name)) return packageFile(`${EMOJI}/files/${name}`);
  return packageFile(`${name.includes('symbols') ? SYMBOLS : CHINESE}/files/${name}`);
}

function facesOf(font: string): Face[] {
  const css = packageFile(`${font}/index.css`).toString().replaceAll('./files/', '/sandbox/font/files/');
  const rules = css.matchAll(/src: ([^;]+);\s+unicode-range: ([^;]+);/g);
  return [...rules].map(([, source, characters]) => [source!, characters!]);
}

/** Of two faces that have a character, the later one draws it. */
const faces = (): Face[] => [
  // Digits stay with the text's own face.
  ...facesOf(EMOJI).map(([source, all]): Face => [source, all.replace('U+23, U+2a, U+30-39, ', '')]),
  ...facesOf(CHINESE),
  // Some of the shapes that badges and checkboxes are made of are in no Chinese font.
  ['url(/sandbox/font/files/noto-sans-symbols-2-symbols-400-normal.woff2)', 'U+25A0-25FF, U+2610-2611'],
];

/** Fonts for machines without Chinese ones or emoji, for the sandbox's own pages. */
export function fontStyles(): string {
  const rules = faces().map(
    ([source, characters]) =>
      `@font-face { font-family: ${FAMILY}; font-weight: ${WEIGHT}; font-display: swap; src: ${source}; unicode-range: ${characters} }`,
  );
  return [...rules, FOCUS].join('\n');
}

/**
 * The same for the head of the app's page. The app adds a style whenever it draws something new, and each time
 * the browser would read all the faces of a style sheet again. Those that a script has added it leaves alone.
 */
export function fontTags(): string {
  return `<style>${FOCUS}</style>
  <script>
    for (const [source, unicodeRange] of ${scriptJson(faces())})
      document.fonts.add(new FontFace('${FAMILY}', source, { unicodeRange, weight: '${WEIGHT}', display: 'swap' }));
  </script>`;
}
