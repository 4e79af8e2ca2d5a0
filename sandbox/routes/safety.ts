/*
 * Stores members' reports and keeps the world's list of blocks. A report must be complete before
 * it is stored as submitted, and the stored record is the answer. Blocking and unblocking can both
 * be repeated without an error, and both block lists come from one helper, which the paged route
 * cuts into pages.
 */
import { randomUUID } from 'node:crypto';

import { found, pageOf } from '../answers';
import { refuse, routes } from '../route';
import type { World } from '../world';
import { publisherView } from '../world/accounts';
import { reportedPost } from '../world/moderation';
import type { Report } from '../world/safety';

/**
 * A block made by the route below stores no nickname, so the member's present one is looked up for
 * it; a stored nickname takes precedence.
 */
const blockedBy = (world: World, accountId: string) =>
  world.blocks
    .filter(({ byId }) => byId === accountId)
    .map(({ userId, nickname = publisherView(world, userId).nickname, blockedAt }) => ({
      userId,
      nickname,
      blockedAt,
    }));

/** Reports and blocks, with which members protect themselves from others. */
export const safetyRoutes = routes({
  'POST /reports': ({ account, body }, world) => {
    const { targetType, targetId, reason, detail } = body;
    if (![targetType, targetId, reason, detail].every((text) => typeof text === 'string' && text)) {
      throw refuse(400, 'VALIDATION_ERROR', '举报内容无效');
    }
    const report: Report = {
      id: randomUUID(),
      communityId: reportedPost(world, String(targetId))?.communityId ?? null,
      reporterUserId: account.id,
      targetType: String(targetType),
      targetId: String(targetId),
      reason: String(reason),
      detail: String(detail),
      status: 'submitted',
      createdAt: world.timestamp(),
    };
    world.reports.push(report);
    return report;
  },

  'GET /me/blocked-users': ({ account }, world) => blockedBy(world, account.id),

  'GET /me/blocked-users/page': (request, world) => pageOf(request, blockedBy(world, request.account.id)),

  'DELETE /users/{id}/block': ({ account, params }, world) => {
    // Without a match this is -1, and splice(-1, 1) would remove the last block in the list, so
    // the check must stay.
    const place = world.blocks.findIndex(({ byId, userId }) => byId === account.id && userId === params.id);
    if (place >= 0) world.blocks.splice(place, 1);
    return { blocked: false };
  },

  'POST /users/{id}/block': ({ account, params }, world) => {
    // One's own id becomes null, so blocking oneself is answered like blocking an unknown member.
    const other = params.id === account.id ? null : world.accounts.byId(params.id);
    const { id: userId } = found(other, 'USER_NOT_FOUND', '用户不存在');
    // Blocking again keeps the first blockedAt and adds no duplicate, of which an unblock would
    // remove only one.
    if (!world.blocks.some((block) => block.byId === account.id && block.userId === userId)) {
      world.blocks.push({ byId: account.id, userId, blockedAt: world.timestamp() });
    }
    return { blocked: true };
  },
});
