import type { AccessContext } from '../../navigation/access';

const publishingRights = ['content.publish', 'activity.create', 'course.create'];

/** The member may publish something in the current community. */
export function canPublishIn(access: AccessContext | null): boolean {
  const rights = access?.currentCommunity?.capabilities;
  return Array.isArray(rights) && publishingRights.some((right) => rights.includes(right));
}

export const joinedCommunityIds = (access: AccessContext | null) =>
  new Set(access?.communities?.map((community) => community?.communityId));
