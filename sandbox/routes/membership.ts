import { randomUUID } from 'node:crypto';

import { pageOf } from '../answers';
import { refuse, routes } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import { membershipOf } from '../world/communities';
import { type JoinApplication, joinApplicationView } from '../world/joinApplications';
import { communityOf } from './communities';

const textOf = (value: unknown) => (typeof value === 'string' && value ? value : null);

/** The latest one counts. */
const applicationOf = (world: World, communityId: string, applicantId: string) =>
  world.joinApplications.findLast(
    (one) => one.communityId === communityId && one.applicantId === applicantId,
  );

function managedCommunity(world: World, id: string, account: Account) {
  const community = communityOf(world, id);
  if (!membershipOf(community, account.id)?.capabilities.includes('members.manage')) {
    throw refuse(403, 'PERMISSION_DENIED', '没有管理成员的权限');
  }
  return community;
}

/** Applying to a community, the answer of its managers, and leaving. */
export const membershipRoutes = routes({
  'GET /communities/{id}/join-application': ({ account, params }, world) => {
    const application = applicationOf(world, communityOf(world, params.id).id, account.id);
    return application ? joinApplicationView(world, application) : null;
  },

  'POST /communities/{id}/join-applications': ({ account, params, body }, world) => {
    const community = communityOf(world, params.id);
    if (membershipOf(community, account.id)) throw refuse(409, 'ALREADY_MEMBER', '已经是社群成员');
    if (community.joinMode !== 'approval') throw refuse(409, 'APPLICATION_NOT_REQUIRED', '社群可以直接加入');
    if (community.joinAgreement && body.agreementAccepted !== true) {
      throw refuse(400, 'AGREEMENT_REQUIRED', '请先同意社群加入协议');
    }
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
      createdAt: new Date(world.now()).toISOString(),
      reviewedAt: null,
    };
    world.joinApplications.push(application);
    return { outcome: 'submitted', application: joinApplicationView(world, application) };
  },

  'GET /communities/{id}/join-applications/page': (request, world) => {
    const { id } = managedCommunity(world, request.params.id, request.account);
    const { status = 'all' } = request.query;
    const applications = world.joinApplications.filter(
      (one) => one.communityId === id && (status === 'all' || one.status === status),
    );
    const page = pageOf(request, applications.toReversed());
    return { ...page, items: page.items.map((one) => joinApplicationView(world, one)) };
  },

  'POST /communities/{id}/join-applications/{application}/review': ({ account, params, body }, world) => {
    const community = managedCommunity(world, params.id, account);
    const application = world.joinApplications.find(({ id }) => id === params.application);
    if (application?.communityId !== community.id) throw refuse(404, 'APPLICATION_NOT_FOUND', '申请不存在');
    if (application.status !== 'pending') throw refuse(409, 'APPLICATION_REVIEWED', '申请已经处理');
    application.status = body.decision === 'approved' ? 'approved' : 'rejected';
    application.reviewReason = textOf(body.reason);
    application.reviewedAt = new Date(world.now()).toISOString();
    if (application.status === 'approved') {
      community.members.push({ accountId: application.applicantId, role: 'member', capabilities: [] });
    }
    return joinApplicationView(world, application);
  },

  'POST /communities/{id}/leave': ({ account, params }, world) => {
    const community = communityOf(world, params.id);
    const membership = membershipOf(community, account.id);
    if (!membership) throw refuse(404, 'MEMBERSHIP_NOT_FOUND', '不是社群成员');
    if (membership.role === 'owner') throw refuse(409, 'OWNER_CANNOT_LEAVE', '群主不能退出社群');
    community.members.splice(community.members.indexOf(membership), 1);
    return { left: true, communityId: community.id, automaticRefund: false };
  },
});
