import { SANDBOX_BASE } from '../hosts';
import { openRoutes, under } from '../route';
import { objectReply, servedBytes } from '../storage/objectReply';
import { chimes } from '../video/chimes';
import { sunrise } from '../video/sunrise';

export const videoRoutes = under(
  SANDBOX_BASE,
  openRoutes({
    'GET /videos/sunrise.mp4': ({ headers }) => objectReply(sunrise(), headers.range),
    'GET /sounds/chimes.wav': ({ headers }) => objectReply(servedBytes('audio/wav', chimes()), headers.range),
  }),
);
