import { isKeyOf } from '../core/json';
import { grantedAccess, holds } from '../core/session/requireRight';
import type { AccessContext, CommunityAccess } from '../navigation/access';
import type { AppScreen, Route } from '../navigation/routes';

// These rules look at user, community and capability only; not at the community's status or the context's version.

type Access = AccessContext | null | undefined;

export const publishCapabilityByMode = {
  post: 'content.publish',
  activity: 'activity.create',
  course: 'course.create',
  notice: 'notice.publish',
  plaza: 'plaza.submit',
} as const;

export type PublishAccessMode = keyof typeof publishCapabilityByMode;

export type PublishAccessDecision = { allowed: true; reason: null } | { allowed: false; reason: string };

/** Any one of a screen's capabilities opens it. */
const SCREEN_CAPABILITIES: Partial<Record<AppScreen, readonly string[]>> = {
  communitySettings: ['community.settings.manage', 'members.manage'],
  communityMembers: ['members.manage'],
  joinApprovals: ['members.manage'],
  communityReports: [
    'members.manage',
    'community.settings.manage',
    'finance.manage',
    'growth.manage',
    'data.export',
  ],
  moderation: ['content.manage'],
  manageActivities: ['activity.manage'],
  manageCourses: ['course.manage'],
};

export const hasCommunityManagementAccess = (
  community: Pick<CommunityAccess, 'managementAvailable'> | null | undefined,
): boolean => community?.managementAvailable === true;

export const manageableCommunities = (access: Access): CommunityAccess[] =>
  access?.communities.filter(hasCommunityManagementAccess) ?? [];

export const currentCommunityManagementAccess = (access: Access): boolean =>
  hasCommunityManagementAccess(access?.currentCommunity);

export function evaluatePublishAccess(
  access: Access,
  userId: string,
  communityId: string | null | undefined,
  mode: PublishAccessMode,
): PublishAccessDecision {
  const own = grantedAccess(access, { accountId: userId, communityId }, () => true);
  if (!own) return { allowed: false, reason: '账号或社群已切换，请重新打开此页面' };
  if (!own.isHere) return { allowed: false, reason: '当前社群已发生变化，请重新选择' };
  return isKeyOf(publishCapabilityByMode, mode) && own.capabilities.includes(publishCapabilityByMode[mode])
    ? { allowed: true, reason: null }
    : { allowed: false, reason: '暂时不能发布，请联系社群主' };
}

/** A screen that is no management screen may always be shown. */
export function canRenderManagementScreen(access: Access, userId: string, route: Route): boolean {
  const capabilities = SCREEN_CAPABILITIES[route.screen];
  if (!capabilities) return true;
  const holder = { accountId: userId, communityId: route.entityId };
  return grantedAccess(access, holder, holds(...capabilities)) !== null;
}
