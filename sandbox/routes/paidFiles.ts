/*
 * Hands out short-lived download addresses for the files of paid posts and serves the bytes behind
 * them. The first route checks the unlock and stores a grant under a random secret in
 * world.paidFileGrants; the second finds the file by that secret.
 */
import { randomUUID } from 'node:crypto';

import { found } from '../answers';
import { SANDBOX_BASE } from '../hosts';
import { openRoutes, refuse, Reply, routes, under } from '../route';
import { isUnlocked } from '../world/posts';
import { timeText } from '../world/time';

const GRANT_MS = 60_000;

/** Whoever has unlocked a post gets an address for each of its files, good for a minute. */
export const paidFileRoutes = routes({
  'GET /posts/{id}/paid-attachments/{fileId}': ({ account, params }, world) => {
    const post = found(world.posts.byId(params.id), 'POST_NOT_FOUND', '图文不存在');
    if (!isUnlocked(world, post, account)) throw refuse(403, 'PAID_POST_LOCKED', '尚未解锁');
    // Files that are not ready are left out, so asking for one gives the same 404 as an unknown
    // id.
    const ready = world.paidFiles.filter(({ postId, status }) => postId === post.id && status === 'ready');
    const file = found(
      ready.find(({ id }) => id === params.fileId),
      'ATTACHMENT_NOT_FOUND',
      '附件不存在',
    );
    const secret = randomUUID();
    const expiresAt = world.now() + GRANT_MS;
    world.paidFileGrants.set(secret, { file, expiresAt });
    return { downloadUrl: `${SANDBOX_BASE}/paid-files/${secret}`, expiresAt: timeText(expiresAt) };
  },
});

export const paidFileDownloads = under(
  SANDBOX_BASE,
  openRoutes({
    'GET /paid-files/{secret}': ({ params }, world) => {
      const grant = world.paidFileGrants.get(params.secret);
      // The end is exclusive: a grant made at 0 ms works at 59,999 and is refused at 60,000. Using
      // a grant does not remove it, so a download can be repeated until then.
      if (!grant || grant.expiresAt <= world.now()) throw refuse(403, 'GRANT_EXPIRED', '下载地址已失效');
      const { bytes, mimeType } = grant.file;
      // Plain text gets its charset named, so that a browser does not have to guess the encoding.
      const type = mimeType === 'text/plain' ? 'text/plain; charset=utf-8' : mimeType;
      return new Reply(200, bytes, { 'content-type': type });
    },
  }),
);
