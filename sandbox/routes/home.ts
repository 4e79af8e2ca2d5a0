import { readFileSync } from 'node:fs';

import { SANDBOX_BASE } from '../hosts';
import { htmlPage, openRoutes, Reply, under } from '../route';

const file = (name: string) => readFileSync(new URL(name, import.meta.url));

/** The browser phone's home screen, where a member lands who leaves the app. */
export const homeRoutes = under(
  SANDBOX_BASE,
  openRoutes({
    'GET /home': () => htmlPage(file('../home.html').toString()),
    'GET /home/icon.png': () =>
      new Reply(200, file('../../assets/icon.png'), { 'content-type': 'image/png' }),
  }),
);
