import { NonpaymentInputError } from '../core/messages/inputErrors';
import type { Send } from '../core/request/scopedRequest';
import { accessContextPath, readMemberAccess } from '../core/session/memberAccess';
import { grantedAccess, holdsActively } from '../core/session/requireRight';

export const NOT_AUTHORISED = '未获得授权，请联系管理员或社群主';

/** A missing right, as the server itself would refuse it. */
export const accessRefusal = () => Object.assign(new NonpaymentInputError(NOT_AUTHORISED), { status: 403 });

/**
 * Proves a right for a client that isn't told whose token it has. The first proof names the actor, and every later
 * one must name the same. Answers the actor's id, or null without the right.
 */
export function createActorProof(send: Send, communityId: string, capability: string) {
  let actorId: string | null = null;
  return async (): Promise<string | null> => {
    const context = await send(accessContextPath(communityId));
    const accountId = actorId ?? readMemberAccess(context).userId;
    if (!accountId || !grantedAccess(context, { accountId, communityId }, holdsActively(capability)))
      return null;
    actorId = accountId;
    return actorId;
  };
}
