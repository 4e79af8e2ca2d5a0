import { isRecord, type JsonRecord } from '../../core/json';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { type ClientContext, scopedRequest } from '../../core/request/scopedRequest';
import { accessContextPath } from '../../core/session/memberAccess';
import { holds, requireRight } from '../../core/session/requireRight';

export interface MembershipClientOptions extends ClientContext {
  accountId: string;
}

export type MembershipRequests = ReturnType<typeof createMembershipRequests>;

/** Every request of a membership client: sent once, and dropped when nobody waits for it any more. */
export function createMembershipRequests(options: MembershipClientOptions, communityId: string) {
  const { accountId, token, isCurrent, onSessionExpired } = options;
  const changed = () => new NonpaymentInputError('账号或页面已变化，请重新进入');
  const check = () => {
    if (!isCurrent()) {
      throw onSessionExpired ? new NonpaymentInputError('账号或页面已变化，原请求记录已保留') : changed();
    }
    if (!accountId || !token) throw changed();
  };
  const send = scopedRequest(
    { ...options, check, failureFirst: !onSessionExpired },
    { retryCount: 0, ...(onSessionExpired && { cache: 'no-store' }) },
  );

  const community = `/communities/${communityId}`;
  return {
    get: (path: string, signal?: AbortSignal) => send(community + path, signal && { signal }),
    post: (path: string, body: JsonRecord) =>
      send(community + path, { method: 'POST', body: JSON.stringify(body) }),

    requireCapability: (capability: string, refusal: () => Error) =>
      requireRight(send, { accountId, communityId }, holds(capability), refusal),

    /** The member's access context, asked for with this community or without; null when it's someone else's. */
    async access(from: 'here' | 'anywhere'): Promise<JsonRecord | null> {
      const context = await send(accessContextPath(from === 'here' ? communityId : null));
      return isRecord(context) && context.userId === accountId ? context : null;
    },
  };
}

/**
 * The ids of the communities that the member belongs to, as the server sent them. It may leave the list out for a
 * member of nothing; null for anything else that isn't a list.
 */
export function communityIdsIn(access: JsonRecord | null): unknown[] | null {
  if (!access) return null;
  const { communities = [] } = access;
  if (!Array.isArray(communities)) return null;
  return communities.map((community) => (isRecord(community) ? community.communityId : undefined));
}
