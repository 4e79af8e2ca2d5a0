import { isUuidText } from '../core/ids';
import type { Route } from './routes';

/** Whose member events are shown: a whole community's, or one member's. */
export interface MemberReportTarget {
  communityId: string;
  memberUserId?: string;
}

export function parseMemberReportTarget(text: string | null | undefined): MemberReportTarget | null {
  const ids = (text ?? '').split('|');
  const [communityId, memberUserId] = ids;
  if (ids.length > 2 || !ids.every(isUuidText) || communityId === undefined) return null;
  return memberUserId === undefined ? { communityId } : { communityId, memberUserId };
}

export function memberReportParent(text: string | null | undefined): Route {
  const target = parseMemberReportTarget(text);
  if (!target) return { screen: 'management' };
  return {
    screen: target.memberUserId ? 'communitySettings' : 'management',
    entityId: target.communityId,
  };
}

/** The entity of the route to one member's events; null when it wouldn't lead there. */
export function createMemberReportTarget(communityId: string, memberUserId?: string | null): string | null {
  const text = `${communityId}|${memberUserId ?? ''}`;
  return parseMemberReportTarget(text) ? text : null;
}
