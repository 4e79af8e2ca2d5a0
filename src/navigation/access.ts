import { readMemberAccess } from '../core/session/memberAccess';
import { grantedAccess, holdsActively } from '../core/session/requireRight';

/** The session and the community that a screen's state belongs to. */
export interface SessionScope {
  accountId: string;
  sessionKey: string;
  communityId: string | null;
  accessVersion: string | null;
}

export interface CommunityAccess {
  communityId: string;
  name: string;
  membershipRole: string;
  managementAvailable?: boolean;
  capabilities?: readonly string[];
}

export interface CurrentCommunity extends CommunityAccess {
  status: string;
}

/** What the user may do, and where. Only the user's id and the communities' names and ids have been checked. */
export interface AccessContext {
  userId: string;
  contextVersion: string;
  managementAvailable?: boolean;
  currentCommunity: CurrentCommunity | null;
  communities: readonly CommunityAccess[];
}

/** Any one of the capabilities is enough, and only in the current community. */
export function androidBusinessPermission(
  access: AccessContext | null | undefined,
  userId: string | null | undefined,
  communityId: string | null | undefined,
  capabilities: readonly string[],
): boolean {
  if (!userId) return false;
  return grantedAccess(access, { accountId: userId, communityId }, holdsActively(...capabilities)) !== null;
}

/** Whether the user may still do all that they could do before in their current community. */
export function keepsRights(before: AccessContext, now: AccessContext): boolean {
  const [earlier, latest] = [readMemberAccess(before), readMemberAccess(now)];
  const isActive = ({ currentCommunity }: AccessContext) => currentCommunity?.status === 'active';
  return (
    (latest.role === 'owner' || earlier.role !== 'owner') &&
    (isActive(now) || !isActive(before)) &&
    earlier.capabilities.every((right) => latest.capabilities.includes(right))
  );
}
