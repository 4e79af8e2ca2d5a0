import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';

import { openRoutes, refuse, Reply } from '../route';

const CHINESE = '@fontsource-variable/noto-sans-sc';
const SYMBOLS = '@fontsource/noto-sans-symbols-2';

const fontFile = (name: string) => readFileSync(createRequire(import.meta.url).resolve(name));

/** Fonts for machines without Chinese ones. They go by a name that every text of the app falls back to. */
export const fontRoutes = openRoutes({
  'GET /font/index.css': () => {
    const css = `${fontFile(`${CHINESE}/index.css`)}\n${fontFile(`${SYMBOLS}/symbols.css`)}`;
    const named = css.replaceAll(/'Noto Sans (?:SC Variable|Symbols 2)'/g, 'Roboto');
    return new Reply(200, named, { 'content-type': 'text/css' });
  },
  'GET /font/files/{name}': ({ params }) => {
    if (!/^[\w-]+\.woff2$/.test(params.name)) throw refuse(404, 'NOT_FOUND', 'No such font file.');
    const font = params.name.includes('symbols') ? SYMBOLS : CHINESE;
    const headers = { 'content-type': 'font/woff2', 'cache-control': 'max-age=86400' };
    return new Reply(200, fontFile(`${font}/files/${params.name}`), headers);
  },
});
