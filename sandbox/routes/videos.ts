import { readFileSync } from 'node:fs';

import { SANDBOX_BASE } from '../hosts';
import { openRoutes, under } from '../route';
import { objectReply } from '../storage/objectReply';
import { VIDEO_FILE } from '../video/sunrise';

export const videoRoutes = under(
  SANDBOX_BASE,
  openRoutes({
    'GET /videos/sunrise.mp4': ({ headers }) => {
      const bytes = readFileSync(VIDEO_FILE);
      const read = (start = 0, end = bytes.length) => bytes.subarray(start, end);
      return objectReply({ mimeType: 'video/mp4', byteSize: bytes.length, read }, headers.range);
    },
  }),
);
