/*
 * Finds a community in the member's access context and answers from the capabilities of the first
 * entry that matches, refusing when something needed is missing.
 */
import type { AccessContext } from '../../navigation/access';

/** Whether the member may manage the posts of a community. */
export function canManageAndroidPost(
  access: AccessContext | null | undefined,
  communityId: string | null | undefined,
): boolean {
  if (!communityId || !Array.isArray(access?.communities)) return false;
  const places: (AccessContext['communities'][number] | null)[] = [
    ...access.communities,
    access.currentCommunity,
  ];
  // `find` stops at the first match, so a listed entry outweighs `currentCommunity`.
  const capabilities = places.find((place) => place?.communityId === communityId)?.capabilities;
  return Array.isArray(capabilities) && capabilities.includes('content.manage');
}
