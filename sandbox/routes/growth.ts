/*
 * Answers reads of growth and contribution records held in the world, and changes none of them.
 * Routes that show a community's data first go through isOwner, which refuses strangers and tells
 * the owner from other members. Its answer decides whether a list is whole or narrowed to the
 * account's own rows. Routes for the account's own records skip that check and rely on a filter by
 * its id instead. The helpers return plain arrays, which a handler sends as they are or cuts into
 * a page.
 */
import { clampedPageOf, found, pageOf } from '../answers';
import { refuse, routes } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import { membershipOf } from '../world/communities';

const forbidden = () => refuse(403, 'PERMISSION_DENIED', '没有查看权限');

/** Whether the member owns the community. Strangers are refused. */
function isOwner(world: World, communityId: string, account: Account): boolean {
  const community = found(world.communities.byId(communityId), 'COMMUNITY_NOT_FOUND', '社群不存在');
  const membership = membershipOf(community, account.id);
  // An inactive community is closed to its owner too, with the same 403 that a stranger gets.
  if (!membership || community.status !== 'active') throw forbidden();
  return membership.role === 'owner';
}
/**
 * Called only for the refusal that isOwner throws; void drops the role.
 */
const requireMember = (world: World, communityId: string, account: Account) =>
  void isOwner(world, communityId, account);

const inCommunity = <Item extends { communityId: string }>(items: Item[], id: string) =>
  items.filter(({ communityId }) => communityId === id);

/**
 * Checks no membership itself: the filter by contributor limits the result, and an unknown
 * community gives an empty list.
 */
const ownEvents = (world: World, communityId: string, account: Account) =>
  inCommunity(world.contributions.events, communityId).filter(
    ({ contributorUserId }) => contributorUserId === account.id,
  );

/**
 * isOwner runs before any event is read, so a stranger is refused and never gets an empty list.
 */
const visibleEvents = (world: World, communityId: string, account: Account) =>
  isOwner(world, communityId, account)
    ? inCommunity(world.contributions.events, communityId)
    : ownEvents(world, communityId, account);

/**
 * Each binding is copied before the names are added, so the stored record stays without them. A
 * community or promoter that can't be found leaves its name undefined.
 */
const ownBindings = ({ growth, communities, accounts }: World, account: Account) =>
  growth.bindings
    .filter(({ userId }) => userId === account.id)
    .map((binding) => ({
      ...binding,
      communityName: communities.byId(binding.communityId)?.name,
      promoterNickname: accounts.byId(binding.promoterUserId)?.nickname,
    }));

/** Promotion, contribution rewards and creation codes, all only to be read. */
export const growthRoutes = routes({
  'GET /communities/{id}/growth/config'({ account, params }, world) {
    requireMember(world, params.id, account);
    return world.growth.configOf(params.id);
  },

  'GET /communities/{id}/growth/promoters/page'(request, world) {
    // Unlike requireMember, this turns away ordinary members as well.
    if (!isOwner(world, request.params.id, request.account)) throw forbidden();
    return pageOf(request, inCommunity(world.growth.promoters, request.params.id), (promoter) => ({
      ...promoter,
      nickname: world.accounts.byId(promoter.userId)?.nickname ?? '已注销用户',
    }));
  },

  'GET /growth/me/bindings': ({ account }, world) => ownBindings(world, account),

  'GET /growth/me/bindings/page': (request, world) => pageOf(request, ownBindings(world, request.account)),

  'GET /growth/me/promotion-orders/page': (request, { growth }) =>
    pageOf(
      request,
      growth.orders.filter(({ promoterUserId }) => promoterUserId === request.account.id),
    ),

  'GET /creation-codes/mine/page': (request, { growth }) =>
    pageOf(
      request,
      growth.creationCodes.filter(({ purchaserUserId }) => purchaserUserId === request.account.id),
    ),

  'GET /communities/{id}/growth/contribution/periods/page'(request, world) {
    requireMember(world, request.params.id, request.account);
    return pageOf(request, inCommunity(world.contributions.periods, request.params.id));
  },

  'GET /communities/{id}/growth/contribution/periods'({ account, params }, world) {
    requireMember(world, params.id, account);
    return inCommunity(world.contributions.periods, params.id);
  },

  'GET /communities/{id}/growth/contribution/events': ({ account, params }, world) =>
    visibleEvents(world, params.id, account),

  'GET /communities/{id}/growth/contribution/events/page': (request, world) =>
    pageOf(request, visibleEvents(world, request.params.id, request.account)),

  'GET /communities/{id}/growth/contribution/events/mine/page': (request, world) =>
    clampedPageOf(request, ownEvents(world, request.params.id, request.account)),

  'GET /communities/{id}/growth/contribution/periods/{periodId}/rewards/page'(request, world) {
    const { account, params } = request;
    const { periods, rewards } = world.contributions;
    // Asked before the period is looked up, so a stranger gets the 403 whether or not the period
    // exists.
    const seesAll = isOwner(world, params.id, account);
    // Searched among this community's periods only, so another community's period id is not found.
    // The rewards below can then be matched by period id alone.
    const period = found(
      inCommunity(periods, params.id).find(({ id }) => id === params.periodId),
      'CONTRIBUTION_PERIOD_NOT_FOUND',
      '贡献周期不存在',
    );
    return pageOf(
      request,
      rewards.filter(
        ({ periodId, contributorUserId }) =>
          periodId === period.id && (seesAll || contributorUserId === account.id),
      ),
    );
  },
});
