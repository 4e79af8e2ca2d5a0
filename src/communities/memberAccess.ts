import { isRecord } from '../core/json';

/** Who the user is and what they may do in the current community, in a form that can be compared. */
export interface MemberAccess {
  userId: string | null;
  contextVersion: string | null;
  communityId: string | null;
  role: string | null;
  /** In alphabetical order. */
  capabilities: string[];
}

const textOf = (value: unknown) => (typeof value === 'string' && value ? value : null);

/** From an access context as the server sends it, or from one that the shell holds. */
export function readMemberAccess(context: unknown): MemberAccess {
  const { userId, contextVersion, currentCommunity } = isRecord(context) ? context : {};
  const { communityId, membershipRole, capabilities } = isRecord(currentCommunity) ? currentCommunity : {};
  return {
    userId: textOf(userId),
    contextVersion: textOf(contextVersion),
    communityId: textOf(communityId),
    role: textOf(membershipRole),
    capabilities: Array.isArray(capabilities) ? capabilities.map(String).sort() : [],
  };
}
