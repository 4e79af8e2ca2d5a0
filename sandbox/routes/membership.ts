/*
 * Brings accounts into communities and lets them leave. joinCommunity admits at once or tells the
 * app which other way is needed: buying a community_membership, or sending an application that a
 * manager or a later verdict answers. Each of these ways starts at communityToJoin, which turns
 * blacklisted accounts away. Applications stay in world.joinApplications in the order they were
 * sent, and the last one of an account is the one that counts.
 */
import { randomUUID } from 'node:crypto';

import { found, pageOf, textOf } from '../answers';
import { refuse, routes, type SandboxRequest } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import { recordMembership } from '../world/audit';
import { type Community, communityView, membershipOf } from '../world/communities';
import { goods } from '../world/goods';
import { orderIntentView } from '../world/hostedCheckout';
import {
  type JoinApplication,
  joinApplicationSubmitted,
  joinApplicationView,
  reviewJoinApplication,
} from '../world/membership';
import { isBlacklisted } from '../world/roster';
import { communityOf, managedCommunity } from './communities';

/** A member's latest application to a community is the one that counts. */
const applicationOf = (world: World, communityId: string, applicantId: string) =>
  world.joinApplications.findLast(
    (one) => one.communityId === communityId && one.applicantId === applicantId,
  );

/**
 * The community is part of the search, so managing one community doesn't open an application to
 * another: its id answers APPLICATION_NOT_FOUND.
 */
function managedApplication(world: World, ids: { id: string; application: string }, manager: Account) {
  const community = managedCommunity(world, ids.id, manager, 'members.manage');
  return found(
    world.joinApplications.find((one) => one.id === ids.application && one.communityId === community.id),
    'APPLICATION_NOT_FOUND',
    '申请不存在',
  );
}

/** Whoever tries the app can sign in as such an owner and answer applications by hand. */
const hasDemoOwner = ({ accounts }: World, community: Community) =>
  [accounts.lin, accounts.chen].some(({ id }) => membershipOf(community, id)?.role === 'owner');

export function communityToJoin(world: World, id: string, accountId: string): Community {
  const community = communityOf(world, id);
  if (isBlacklisted(world, community, accountId))
    throw refuse(403, 'MEMBER_BLACKLISTED', '暂时无法加入该社群');
  return community;
}

/**
 * Does nothing for someone who is already a member, so an account that got in between ordering and
 * delivery is neither listed nor recorded twice.
 */
export function admit(world: World, community: Community, accountId: string): void {
  if (membershipOf(community, accountId)) return;
  community.members.push({ accountId, role: 'member', capabilities: [] });
  recordMembership(world, 'joined', community.id, accountId);
}

type JoinRequest = SandboxRequest<'id', Account>;

/**
 * Answers outcomes rather than refusals for the cases the app can act on, and changes nothing
 * except in the last one. The fee comes before the mode: a community with a fee of 500 that also
 * wants approval answers checkout_required.
 */
export function joinCommunity({ account, params }: JoinRequest, world: World) {
  const community = communityToJoin(world, params.id, account.id);
  // The view is built when outcome is called, so for joined it is taken after the admission.
  const outcome = (value: string) => ({ outcome: value, community: communityView(world, community) });
  if (membershipOf(community, account.id)) return outcome('already_member');
  if (community.joinFeeMinor > 0) return outcome('checkout_required');
  if (community.joinMode === 'approval') return outcome('application_required');
  admit(world, community, account.id);
  return outcome('joined');
}

goods.add('community_membership', {
  offer({ account, body }, world) {
    const community = communityToJoin(world, String(body.subjectId), account.id);
    if (membershipOf(community, account.id)) throw refuse(409, 'ALREADY_MEMBER', '已经是社群成员');
    // The counterpart of checkout_required: only a community with a fee is sold, and a free one is
    // entered by joining or applying.
    if (community.joinFeeMinor === 0) throw refuse(409, 'PRODUCT_UNAVAILABLE', '社群可以免费加入');
    return {
      subjectId: community.id,
      subjectTitle: community.name,
      communityId: community.id,
      priceMinor: community.joinFeeMinor,
      // Admits directly, because joinCommunity would answer checkout_required again for a
      // community with a fee.
      deliver: () => admit(world, community, account.id),
    };
  },
  view: orderIntentView,
});

export function applyToCommunity({ account, params, body }: JoinRequest, world: World) {
  const community = communityToJoin(world, params.id, account.id);
  if (membershipOf(community, account.id)) throw refuse(409, 'ALREADY_MEMBER', '已经是社群成员');
  if (community.joinMode !== 'approval') throw refuse(409, 'APPLICATION_NOT_REQUIRED', '社群可以直接加入');
  // Only the boolean true counts as consent, not the text "true". A community without an agreement
  // asks for none.
  if (community.joinAgreement && body.agreementAccepted !== true) {
    throw refuse(400, 'AGREEMENT_REQUIRED', '请先同意社群加入协议');
  }
  // Only a pending application stands in the way. Sending again while it waits answers that same
  // one and announces nothing, whereas after a rejection a new one is made and becomes the latest.
  const earlier = applicationOf(world, community.id, account.id);
  if (earlier?.status === 'pending') {
    return { outcome: 'already_pending', application: joinApplicationView(world, earlier) };
  }
  const application: JoinApplication = {
    id: randomUUID(),
    communityId: community.id,
    applicantId: account.id,
    status: 'pending',
    message: textOf(body.message),
    reviewReason: null,
    createdAt: world.timestamp(),
    reviewedAt: null,
  };
  // Added at the end, since applicationOf takes the last match as the latest, and before the
  // event, so that listeners already find it in the list.
  world.joinApplications.push(application);
  joinApplicationSubmitted.emit(application, world);
  if (!hasDemoOwner(world, community)) {
    world.later.add('join application', (verdict) => {
      // A manager may have answered before the verdict comes, and that answer stands.
      if (application.status === 'pending') reviewJoinApplication(world, application, verdict, null);
    });
  }
  return { outcome: 'submitted', application: joinApplicationView(world, application) };
}

/** Joining a community, or applying to it, the answer of its managers, and leaving. */
export const membershipRoutes = routes({
  'POST /communities/{id}/join': joinCommunity,

  'GET /communities/{id}/join-application': ({ account, params }, world) => {
    const application = applicationOf(world, communityOf(world, params.id).id, account.id);
    return application ? joinApplicationView(world, application) : null;
  },

  'POST /communities/{id}/join-applications': applyToCommunity,

  'GET /communities/{id}/join-applications/page': (request, world) => {
    const { id } = managedCommunity(world, request.params.id, request.account, 'members.manage');
    const { status = 'all' } = request.query;
    const applications = world.joinApplications.filter(
      (one) => one.communityId === id && (status === 'all' || one.status === status),
    );
    // Applications are appended as they come, so reversing the list puts the newest on the first
    // page.
    return pageOf(request, applications.toReversed(), (one) => joinApplicationView(world, one));
  },

  'GET /communities/{id}/join-applications/{application}': ({ account, params }, world) =>
    joinApplicationView(world, managedApplication(world, params, account)),

  'POST /communities/{id}/join-applications/{application}/review': ({ account, params, body }, world) => {
    const application = managedApplication(world, params, account);
    // An application is answered once; a second review is refused even if it would decide the
    // same.
    if (application.status !== 'pending') throw refuse(409, 'APPLICATION_REVIEWED', '申请已经处理');
    // Anything but the exact text approved counts as a rejection, a missing decision included.
    const verdict = body.decision === 'approved' ? 'approved' : 'rejected';
    reviewJoinApplication(world, application, verdict, textOf(body.reason));
    return joinApplicationView(world, application);
  },

  'POST /communities/{id}/leave': ({ account, params }, world) => {
    const community = communityOf(world, params.id);
    const membership = found(membershipOf(community, account.id), 'MEMBERSHIP_NOT_FOUND', '不是社群成员');
    if (membership.role === 'owner') throw refuse(409, 'OWNER_CANNOT_LEAVE', '群主不能退出社群');
    // This needs the very object that stands in the list, since indexOf compares by identity. For
    // a copy it would give -1, and splice would then remove the last member instead.
    community.members.splice(community.members.indexOf(membership), 1);
    recordMembership(world, 'left', community.id, account.id);
    return { left: true, communityId: community.id, automaticRefund: false };
  },
});
