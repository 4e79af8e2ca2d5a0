import { SANDBOX_BASE } from '../hosts';
import { openRoutes, under } from '../route';
import { objectReply } from '../storage/objectReply';
import { sunrise } from '../video/sunrise';

export const videoRoutes = under(
  SANDBOX_BASE,
  openRoutes({
    'GET /videos/sunrise.mp4': ({ headers }) => objectReply(sunrise(), headers.range),
  }),
);
