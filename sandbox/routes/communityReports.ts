/*
 * Reports on a community from its analytics and from world.audit, the log that other routes write
 * to. Each route checks the right to look first: analytics and member events go by capability, the
 * audit by ownership. Both logs go through deedsIn, which picks entries by community and by the
 * start of the action's name.
 */
import { pageOf } from '../answers';
import { refuse, routes } from '../route';
import type { World } from '../world';
import { communityAnalytics } from '../world/analytics';
import { membershipOf } from '../world/communities';
import { communityOf, managedCommunity } from './communities';

/**
 * A log outlives the accounts in it, so an id without an account still gets a name to show.
 */
const nicknameOf = ({ accounts }: World, id: string) => accounts.byId(id)?.nickname ?? '已注销用户';

/** A community's deeds, newest first. */
const deedsIn = ({ audit }: World, id: string, actionPrefix: string) =>
  audit
    .filter(({ communityId, action }) => communityId === id && action.startsWith(actionPrefix))
    .toReversed();

/** The figures and the logs of a community. */
export const communityReportRoutes = routes({
  'GET /communities/{id}/analytics'({ account, params, query }, world) {
    const community = managedCommunity(
      world,
      params.id,
      account,
      'finance.manage',
      'growth.manage',
      'data.export',
    );
    // A missing or malformed value becomes NaN, which isn't in the list and is refused like any
    // other period.
    const days = Number(query.days);
    if (![30, 90, 365].includes(days)) throw refuse(400, 'VALIDATION_ERROR', '统计周期无效');
    return communityAnalytics(world, community, days);
  },

  'GET /communities/{id}/member-events'(request, world) {
    const { id: communityId } = managedCommunity(world, request.params.id, request.account, 'members.manage');
    const { memberUserId = null } = request.query;
    // Events that concern all members have no memberId, so they show only when the query names no
    // member. The id in the query is lowered for the comparison.
    const events = deedsIn(world, communityId, 'community.member').filter(
      ({ memberId }) => memberUserId === null || memberId === memberUserId.toLowerCase(),
    );
    const page = pageOf(request, events, ({ id, action, actorId, memberId, createdAt }) => ({
      id,
      communityId,
      action,
      actorNickname: nicknameOf(world, actorId),
      memberUserId: memberId,
      memberNickname: memberId ? nicknameOf(world, memberId) : '全体成员',
      createdAt,
    }));
    // The scope repeats memberUserId as it was sent, not in the lowered form.
    return { ...page, scope: { version: 1, communityId, memberUserId } };
  },

  'GET /communities/{id}/audit'(request, world) {
    // A capability isn't enough here, so managedCommunity doesn't serve; suspension has to be
    // checked by hand.
    const community = communityOf(world, request.params.id);
    if (community.status === 'suspended' || membershipOf(community, request.account.id)?.role !== 'owner') {
      throw refuse(403, 'PERMISSION_DENIED', '仅社群主可以查看经营审计');
    }
    // The action works as a prefix: 'post.' brings both 'post.pinned' and 'post.deleted'.
    const deeds = deedsIn(world, community.id, request.query.action ?? '');
    return pageOf(request, deeds, ({ actorId, ...deed }) => ({
      ...deed,
      actorNickname: nicknameOf(world, actorId),
    }));
  },
});
