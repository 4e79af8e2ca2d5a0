import { fontFile, fontStyles } from '../fontFaces';
import { SANDBOX_BASE } from '../hosts';
import { openRoutes, refuse, Reply, under } from '../route';

export const fontRoutes = under(
  SANDBOX_BASE,
  openRoutes({
    'GET /font/index.css': () => new Reply(200, fontStyles(), { 'content-type': 'text/css' }),
    'GET /font/files/{name}': ({ params }) => {
      if (!/^[\w-]+\.woff2$/.test(params.name)) throw refuse(404, 'NOT_FOUND', 'No such font file.');
      const headers = { 'content-type': 'font/woff2', 'cache-control': 'max-age=86400' };
      return new Reply(200, fontFile(params.name), headers);
    },
  }),
);
