/*
 * Draws an SVG from the kind and seed in the address and lets clients cache it for a day, 86,400
 * seconds.
 */
import { SANDBOX_BASE } from '../hosts';
import { drawPicture } from '../pictures/drawPicture';
import { openRoutes, Reply, under } from '../route';

export const pictureRoutes = under(
  SANDBOX_BASE,
  openRoutes({
    'GET /pictures/{kind}/{seed}': ({ params: { kind, seed } }) => {
      const svg = drawPicture(kind, seed);
      return new Reply(200, svg, { 'content-type': 'image/svg+xml', 'cache-control': 'max-age=86400' });
    },
  }),
);
