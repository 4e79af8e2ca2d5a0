import { pageOf } from '../answers';
import { openRoutes, refuse, routes } from '../route';
import type { World } from '../world';
import { type Community, memberCount, membershipOf, type RankingKind } from '../world/communities';
import { hasBlockBetween } from '../world/safety';
import { activityView, communityView, courseView, postView } from '../world/views';

export function communityOf(world: World, id: string): Community {
  const community = world.communities.byId(id);
  if (!community) throw refuse(404, 'COMMUNITY_NOT_FOUND', '社群不存在');
  return community;
}

const METRICS: Record<RankingKind, string> = {
  active: 'qualifiedActivityPoints',
  influence: 'qualifiedEngagementPoints',
  bestseller: 'qualifiedOrderCount',
};

const openCommunityRoutes = openRoutes({
  'GET /communities/page': (request, world) => {
    const page = pageOf(request, world.communities.all);
    return { ...page, items: page.items.map((community) => communityView(world, community)) };
  },

  'GET /communities/{id}': ({ params }, world) => communityView(world, communityOf(world, params.id)),

  'GET /communities/rankings': (request, world) => {
    const kind = request.query.kind as RankingKind;
    if (!Object.hasOwn(METRICS, kind)) throw refuse(400, 'VALIDATION_ERROR', 'kind 无效');
    const page = pageOf(request, world.communities.ranked(kind));
    const endedAt = world.communities.rankingWindowEnd;
    return {
      ...page,
      kind,
      metricVersion: 'community-ranking-v1',
      pageCount: Math.max(1, Math.ceil(page.total / page.pageSize)),
      window: { startedAt: new Date(Date.parse(endedAt) - 30 * 86_400_000).toISOString(), endedAt },
      coldStart: false,
      methodology: { summary: '按近 30 天通过审核的内容、互动与订单计算，每天零点更新。' },
      items: page.items.map((community, i) => ({
        kind,
        rank: (page.page - 1) * page.pageSize + i + 1,
        community: {
          id: community.id,
          name: community.name,
          description: community.description,
          memberCount: memberCount(community),
        },
        metrics: { [METRICS[kind]]: community.points[kind] },
      })),
    };
  },
});

const memberCommunityRoutes = routes({
  'GET /me/communities/page': (request, world) => {
    const { id } = request.account;
    const page = pageOf(request, world.communities.of(id));
    const view = (community: Community) => ({
      ...communityView(world, community),
      currentUserRole: membershipOf(community, id)?.role,
    });
    return { ...page, items: page.items.map(view) };
  },

  'GET /communities/{id}/posts/page': (request, world) => {
    const { account, params } = request;
    const posts = world.posts.of(communityOf(world, params.id).id);
    const page = pageOf(
      request,
      posts.filter(({ authorId }) => !hasBlockBetween(world, authorId, account.id)),
    );
    return { ...page, items: page.items.map((post) => postView(world, post, account)) };
  },

  // Everyone may see these two; without a community they are the whole platform's.
  'GET /activities/page': (request, world) => {
    const { communityId } = request.query;
    const page = pageOf(request, communityId ? world.activities.of(communityId) : world.activities.all);
    return { ...page, items: page.items.map((activity) => activityView(world, activity)) };
  },

  'GET /courses/page': (request, world) => {
    const { communityId } = request.query;
    const page = pageOf(request, communityId ? world.courses.of(communityId) : world.courses.all);
    return { ...page, items: page.items.map((course) => courseView(world, course)) };
  },

  'POST /communities/{id}/join': ({ account, params }, world) => {
    const community = communityOf(world, params.id);
    const outcome = (value: string) => ({ outcome: value, community: communityView(world, community) });
    if (membershipOf(community, account.id)) return outcome('already_member');
    if (community.joinFeeMinor > 0) return outcome('checkout_required');
    if (community.joinMode === 'approval') return outcome('application_required');
    community.members.push({ accountId: account.id, role: 'member', capabilities: [] });
    return outcome('joined');
  },
});

/** Communities with what is in them, and how members find and join them. */
export const communityRoutes = [...openCommunityRoutes, ...memberCommunityRoutes];
