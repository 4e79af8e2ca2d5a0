/*
 * Lists, ranks and shows communities, and gives the other community routes their shared checks.
 * communityOf turns an unknown id into a refusal, and managedCommunity builds on it to demand a
 * capability. The public page shows active communities only, while a single one is shown in any
 * status. The member's own communities carry the member's role in addition.
 */
import { countedPageOf, found, pageOf } from '../answers';
import { openRoutes, refuse, routes } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import {
  capabilitiesOf,
  type Community,
  communityView,
  memberCount,
  membershipOf,
  type RankingKind,
} from '../world/communities';
import { DAY_MS, timeText } from '../world/time';

export const communityOf = ({ communities }: World, id: string): Community =>
  found(communities.byId(id), 'COMMUNITY_NOT_FOUND', '社群不存在');

/** Answers the community, or a 403 if it is suspended or the account holds none of these capabilities there. */
export function managedCommunity(world: World, id: string, account: Account, ...anyOf: string[]): Community {
  const community = communityOf(world, id);
  const held = capabilitiesOf(community, account.id);
  // One of the named capabilities is enough. A call that names none is refused for everybody, as
  // some is false for an empty list.
  if (community.status === 'suspended' || !anyOf.some((capability) => held.includes(capability))) {
    throw refuse(403, 'PERMISSION_DENIED', '没有管理权限');
  }
  return community;
}

const ownCommunities = (world: World, { id }: Account) =>
  world.communities.of(id).map((community) => ({
    ...communityView(world, community),
    currentUserRole: membershipOf(community, id)?.role,
  }));

/**
 * The keys are the kinds that a ranking may have, so this table serves both as the check of the
 * query and as the name of the figure in the answer.
 */
const METRICS: Record<RankingKind, string> = {
  active: 'qualifiedActivityPoints',
  influence: 'qualifiedEngagementPoints',
  bestseller: 'qualifiedOrderCount',
};

/** How people find communities. */
export const communityRoutes = [
  ...openRoutes({
    'GET /communities/page': (request, world) =>
      pageOf(
        request,
        world.communities.all.filter(({ status }) => status === 'active'),
        (community) => communityView(world, community),
      ),

    'GET /communities/{id}': ({ params }, world) => communityView(world, communityOf(world, params.id)),

    'GET /communities/rankings': (request, world) => {
      const kind = request.query.kind as RankingKind;
      // hasOwn looks at the table's own keys only, so an inherited name such as 'toString' doesn't
      // pass as a kind.
      if (!Object.hasOwn(METRICS, kind)) throw refuse(400, 'VALIDATION_ERROR', 'kind 无效');
      // The rank has to go on across pages, so it is counted from the page's start: on page 2 with
      // 20 per page, the first item gets (2 - 1) * 20 + 0 + 1 = 21.
      const page = countedPageOf(request, world.communities.ranked(kind));
      const endedAt = world.communities.rankingWindowEnd;
      // The page is spread first so that items, further down, replaces the raw communities with
      // their public fields.
      return {
        ...page,
        kind,
        metricVersion: 'community-ranking-v1',
        window: { startedAt: timeText(Date.parse(endedAt) - 30 * DAY_MS), endedAt },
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
  }),

  ...routes({
    'GET /me/communities': ({ account }, world) => ownCommunities(world, account),

    'GET /me/communities/page': (request, world) => pageOf(request, ownCommunities(world, request.account)),
  }),
];
