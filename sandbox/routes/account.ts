/*
 * Tells a signed-in account who it is, ends its session, and sums up the communities it belongs to
 * with its rights in each. The access context is worked out from the world on every request, and
 * one summary function serves both the current community and the list.
 */
import { routes } from '../route';
import { ownView } from '../world/accounts';
import {
  capabilitiesOf,
  contextVersionOf,
  isManager,
  membershipOf,
  type Community,
} from '../world/communities';

export const accountRoutes = routes({
  'GET /auth/me': ({ account }) => ownView(account),

  'POST /auth/logout': ({ token }, world) => {
    if (token) world.sessions.close(token);
  },

  // Someone who lost the community asked for gets another one or none, never an error: the app couldn't start.
  'GET /account/access-context': ({ account, query }, world) => {
    const communities = world.communities.of(account.id);
    const current = communities.find(({ id }) => id === query.communityId) ?? communities[0];
    const summary = (community: Community) => {
      // The `!` relies on `communities.of` giving only communities that have this account as a
      // member; for another one, `membership.role` would throw.
      const membership = membershipOf(community, account.id)!;
      return {
        communityId: community.id,
        name: community.name,
        membershipRole: membership.role,
        managementAvailable: isManager(membership),
        capabilities: [...capabilitiesOf(community, account.id), 'community.view'],
      };
    };
    return {
      userId: account.id,
      contextVersion: contextVersionOf(world, account.id),
      managementAvailable: communities.some((community) => isManager(membershipOf(community, account.id))),
      // A member of nothing gets neither.
      ...(current && {
        currentCommunity: { ...summary(current), status: current.status },
        communities: communities.map(summary),
      }),
    };
  },
});
