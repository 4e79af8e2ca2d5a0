/*
 * Makes joining and applying repeatable: the first request under a key does the work and stores
 * its result, and the same request sent again gets that result without a second attempt.
 */
import { refuse, routes, type SandboxRequest } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import { applyToCommunity, joinCommunity } from './membership';

/**
 * A key belongs to one account in one community, so others can use the same text.
 */
const operationOf = ({ account, params }: SandboxRequest<'id' | 'key', Account>, world: World) =>
  world.joinOperations.find(
    (one) => one.accountId === account.id && one.communityId === params.id && one.requestKey === params.key,
  );

/** Joining and applying under a key, which can be asked about later. */
export const joinOperationRoutes = routes({
  'POST /communities/{id}/join-operations/{key}': (request, world) => {
    const { account, params, body } = request;
    const { action } = body;
    if (action !== 'join' && action !== 'application') throw refuse(400, 'VALIDATION_ERROR', '入群方式无效');
    // Compared as text, so the same fields in another order count as a different command and get
    // the 409.
    const command = JSON.stringify(body);
    const earlier = operationOf(request, world);
    if (earlier && earlier.command !== command) throw refuse(409, 'IDEMPOTENCY_CONFLICT', '请求标识已被使用');
    if (earlier) return earlier.result;
    const result = action === 'join' ? joinCommunity(request, world) : applyToCommunity(request, world);
    // Reached only when the work succeeded. A refusal throws before this, records nothing and
    // leaves the key free for another try.
    world.joinOperations.push({
      accountId: account.id,
      communityId: params.id,
      requestKey: params.key,
      action,
      command,
      completedAt: world.timestamp(),
      result,
    });
    return result;
  },

  'GET /communities/{id}/join-operations/{key}': (request, world) => {
    const operation = operationOf(request, world);
    if (!operation) return { status: 'not_found', provesNotApplied: false, mayStartNewIntent: false };
    const { requestKey, communityId, action, completedAt, result } = operation;
    return {
      status: 'completed',
      requestKey,
      communityId,
      action,
      completedAt,
      result,
      currentAccessVerified: false,
    };
  },
});
