import { readFileSync } from 'node:fs';
import path from 'node:path';

import { SANDBOX_BASE } from '../hosts';
import { servedBytes } from '../storage/objectReply';

/** Six seconds of a drawn sunrise, without sound. `scripts/buildSandboxVideo.ts` makes it. */
export const VIDEO_FILE = path.join(import.meta.dirname, 'sunrise.mp4');

export const VIDEO_URL = `${SANDBOX_BASE}/videos/sunrise.mp4`;

export const sunrise = () => servedBytes('video/mp4', readFileSync(VIDEO_FILE));
