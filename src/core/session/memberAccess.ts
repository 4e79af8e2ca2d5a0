import { recordOf } from '../json';
import { isFilledText, textOf } from '../text';

/** Where the server says what the member may do: in this community, or in one that it chooses. */
export function accessContextPath(communityId?: string | null): string {
  const query = communityId ? `?communityId=${encodeURIComponent(communityId)}` : '';
  return `/account/access-context${query}`;
}

/** Who the user is and what they may do in the current community, in a form that can be compared. */
export interface MemberAccess {
  userId: string | null;
  contextVersion: string | null;
  communityId: string | null;
  role: string | null;
  /** The capabilities in the current community, in alphabetical order. */
  capabilities: string[];
}

/** Reads an access context as the server sends it, or one that the shell holds. */
export function readMemberAccess(context: unknown): MemberAccess {
  const { userId, contextVersion, currentCommunity } = recordOf(context);
  const { communityId, membershipRole, capabilities } = recordOf(currentCommunity);
  return {
    userId: textOf(userId) || null,
    contextVersion: textOf(contextVersion) || null,
    communityId: textOf(communityId) || null,
    role: textOf(membershipRole) || null,
    capabilities: Array.isArray(capabilities) ? capabilities.filter(isFilledText).sort() : [],
  };
}
