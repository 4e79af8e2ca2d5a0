import { randomBytes } from 'node:crypto';

import { addToWorld } from '../world';

function createPlayPermits(now: () => number) {
  const permits = new Map<string, { videoId: string; expiresAt: number }>();
  return {
    /** Answers the `playAuth` that opens this video until then. */
    grant(videoId: string, expiresAt: number): string {
      const playAuth = randomBytes(48).toString('base64');
      permits.set(playAuth, { videoId, expiresAt });
      return playAuth;
    },
    opens(playAuth: string, videoId: string): boolean {
      const permit = permits.get(playAuth);
      return permit?.videoId === videoId && now() < permit.expiresAt;
    },
  };
}

declare module '../world' {
  interface World {
    /** What the video service lets its player play. */
    playPermits: ReturnType<typeof createPlayPermits>;
  }
}

addToWorld('playPermits', ({ now }) => createPlayPermits(now));
