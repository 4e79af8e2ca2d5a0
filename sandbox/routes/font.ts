import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';

import { openRoutes, refuse, Reply } from '../route';

const fontFile = (name: string) =>
  readFileSync(createRequire(import.meta.url).resolve(`@fontsource-variable/noto-sans-sc/${name}`));

/** A Chinese font for machines without one. It goes by a name that every text of the app falls back to. */
export const fontRoutes = openRoutes({
  'GET /font/index.css': () => {
    const css = fontFile('index.css').toString().replaceAll("'Noto Sans SC Variable'", 'Roboto');
    return new Reply(200, css, { 'content-type': 'text/css' });
  },
  'GET /font/files/{name}': ({ params }) => {
    if (!/^[\w-]+\.woff2$/.test(params.name)) throw refuse(404, 'NOT_FOUND', 'No such font file.');
    const headers = { 'content-type': 'font/woff2', 'cache-control': 'max-age=86400' };
    return new Reply(200, fontFile(`files/${params.name}`), headers);
  },
});
