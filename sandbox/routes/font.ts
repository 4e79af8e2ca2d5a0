import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';

import { SANDBOX_BASE } from '../hosts';
import { openRoutes, refuse, Reply, under } from '../route';

const CHINESE = '@fontsource-variable/noto-sans-sc';
const SYMBOLS = '@fontsource/noto-sans-symbols-2';
const EMOJI = '@infolektuell/noto-color-emoji';

/** Some of the shapes that badges and checkboxes are made of are in no Chinese font. */
const SHAPES = `
@font-face {
  font-family: Roboto;
  font-weight: 100 900;
  src: url(./files/noto-sans-symbols-2-symbols-400-normal.woff2) format('woff2');
  unicode-range: U+25A0-25FF, U+2610-2611;
}
`;

/** A ring around what the keyboard has reached. The browser's own ring is lost beside a filled button. */
const FOCUS = ':focus-visible { outline: 2px solid light-dark(#80611C, #FFE6AA); outline-offset: 2px }';

const fontFile = (name: string) => readFileSync(createRequire(import.meta.url).resolve(name));

function packageOf(file: string): string {
  if (/^\d/.test(file)) return EMOJI;
  return file.includes('symbols') ? SYMBOLS : CHINESE;
}

/** Faces count as one font only where their weights agree. Digits stay with the text's own face. */
const emojiFaces = () =>
  fontFile(`${EMOJI}/index.css`)
    .toString()
    .replaceAll("'Noto Color Emoji'", 'Roboto')
    .replaceAll('font-weight: 400', 'font-weight: 100 900')
    .replace('U+23, U+2a, U+30-39, ', '');

/** Fonts for machines without Chinese ones or emoji. They go by a name that every text of the app falls back to. */
export const fontRoutes = under(
  SANDBOX_BASE,
  openRoutes({
    'GET /font/index.css': () => {
      const chinese = fontFile(`${CHINESE}/index.css`).toString();
      // Of two faces that have a character, the later one draws it.
      const css = emojiFaces() + chinese.replaceAll("'Noto Sans SC Variable'", 'Roboto') + SHAPES + FOCUS;
      return new Reply(200, css, { 'content-type': 'text/css' });
    },
    'GET /font/files/{name}': ({ params }) => {
      if (!/^[\w-]+\.woff2$/.test(params.name)) throw refuse(404, 'NOT_FOUND', 'No such font file.');
      const font = packageOf(params.name);
      const headers = { 'content-type': 'font/woff2', 'cache-control': 'max-age=86400' };
      return new Reply(200, fontFile(`${font}/files/${params.name}`), headers);
    },
  }),
);
