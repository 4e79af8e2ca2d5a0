/*
 * Lets those with the members.manage right list, search and change the members of a community. A
 * change comes either as a plain PATCH or as a keyed request with an expected version, and both go
 * through targetOf and apply, which checks rank, makes the change and writes the audit record. The
 * keyed way runs applyOnce under oncePerKey and answers a receipt, which the last route finds
 * again by its key.
 */
import { randomUUID } from 'node:crypto';

import { isKeyOf, isRecord } from '../../src/core/json';
import { is } from '../../src/core/shape';
import { found, oncePerKey, originalOf, pageOf } from '../answers';
import { digestOf } from '../ids';
import { refuse, routes, type SandboxRequest } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import { recordAudit } from '../world/audit';
import { type Community, membershipOf } from '../world/communities';
import {
  changeMember,
  type MemberPatch,
  memberVersionOf,
  memberView,
  PERMISSIONS,
  type RosterEntry,
  rosterOf,
} from '../world/roster';
import { managedCommunity } from './communities';

/**
 * Names the route and also the place where its receipts are looked up, so both must use this one
 * text.
 */
const CHANGES = 'POST /communities/{id}/members/{member}/changes';

/**
 * The owner role isn't among the choices, so nobody becomes owner through a patch. Permissions may
 * name only keys of PERMISSIONS; their values aren't checked here.
 */
const patchShape = is.exact({
  role: is.optional(is.oneOf(['member', 'creator', 'promoter', 'admin'])),
  status: is.optional(is.oneOf(['active', 'left', 'blacklisted'])),
  customRoleLabel: is.optional(is.text(0, 32)),
  permissions: is.optional(
    is.either(isRecord).where((map) => Object.keys(map).every((key) => isKeyOf(PERMISSIONS, key))),
  ),
});
const readPatch = (sent: unknown) =>
  patchShape.require(sent, () => refuse(400, 'VALIDATION_ERROR', '成员修改内容无效'));

interface Target {
  actor: Account;
  community: Community;
  entry: RosterEntry;
}

/**
 * The right to manage is checked before the member is looked for, so someone without it doesn't
 * learn whether the member exists.
 */
function targetOf(world: World, actor: Account, params: { id: string; member: string }): Target {
  const community = managedCommunity(world, params.id, actor, 'members.manage');
  const entry = rosterOf(world, community).find(({ membership }) => membership.accountId === params.member);
  return { actor, community, entry: found(entry, 'MEMBER_NOT_FOUND', '成员不存在') };
}

const identityOf = ({ actor, community, entry }: Target) => ({
  actorUserId: actor.id,
  communityId: community.id,
  memberUserId: entry.membership.accountId,
});

/**
 * The capabilities are copied into a new list. The standing before a change would otherwise follow
 * any edit made to the original list, and the audit would show no difference.
 */
const standingOf = ({ membership, status }: RosterEntry) => ({
  role: membership.role,
  status,
  customRoleLabel: membership.customRoleLabel ?? null,
  permissions: [...membership.capabilities],
});

/** Answers the id of the change in the audit. */
function apply(world: World, { actor, community, entry }: Target, patch: MemberPatch): string {
  const before = standingOf(entry);
  const isByOwner = membershipOf(community, actor.id)?.role === 'owner';
  // The owner can't be changed by anyone, and just the owner may touch an admin or appoint one.
  // Another manager is refused when sending role admin for a creator, and equally when changing
  // only the label of someone who is already an admin.
  if (before.role === 'owner' || (!isByOwner && [before.role, patch.role].includes('admin'))) {
    throw refuse(403, 'PERMISSION_DENIED', '没有管理权限');
  }
  changeMember(world, community, entry, patch);
  const auditId = randomUUID();
  recordAudit(world, {
    id: auditId,
    communityId: community.id,
    action: 'community.member.updated',
    actorId: actor.id,
    memberId: entry.membership.accountId,
    before,
    after: standingOf(entry),
  });
  return auditId;
}

function applyOnce(world: World, target: Target, body: SandboxRequest['body']) {
  const { community, entry } = target;
  const { idempotencyKey, expectedVersion } = body;
  const patch = readPatch(body.patch);
  // Checked before anything is changed. A client that read the member before someone else's edit
  // gets the conflict and has to read again.
  if (expectedVersion !== memberVersionOf(community, entry)) {
    throw refuse(409, 'MEMBER_VERSION_CONFLICT', '成员资料已变化');
  }
  const auditId = apply(world, target, patch);
  const { role, status, customRoleLabel } = patch;
  // Sorted so that the fingerprint doesn't depend on the order sent: { b: true, a: false } and {
  // a: false, b: true } become the same record. A patch without permissions stays without them.
  const permissions =
    patch.permissions &&
    Object.fromEntries(Object.entries(patch.permissions).sort(([a], [b]) => (a < b ? -1 : 1)));
  const { communityId, memberUserId } = identityOf(target);
  const canonical = {
    version: 1,
    communityId,
    memberUserId,
    expectedVersion,
    patch: { role, status, customRoleLabel, permissions },
  };
  // The version is worked out again after apply, so beforeVersion and afterVersion enclose this
  // one change.
  return {
    id: randomUUID(),
    ...identityOf(target),
    requestKey: idempotencyKey,
    requestFingerprint: digestOf(canonical),
    beforeVersion: expectedVersion,
    afterVersion: memberVersionOf(community, entry),
    auditId,
    appliedAt: world.timestamp(),
  };
}

type Receipt = ReturnType<typeof applyOnce>;

/**
 * The receipt is fixed, but the member is read at the time of the answer. After a later edit by
 * someone else the status is still found, while currentMatchesAppliedVersion turns false. It is
 * false without a receipt as well, there being no afterVersion to match.
 */
function changeView(target: Target, requestKey: unknown, receipt: Receipt | null) {
  const currentVersion = memberVersionOf(target.community, target.entry);
  return {
    contractVersion: 'community-member-change-v1',
    ...identityOf(target),
    requestKey,
    status: receipt ? 'found' : 'not_found',
    requestFingerprint: receipt?.requestFingerprint ?? null,
    receipt,
    currentMember: memberView(target.community, target.entry),
    currentVersion,
    currentMatchesAppliedVersion: currentVersion === receipt?.afterVersion,
    canSubmitNewRequest: false,
  };
}

/** How managers find their members and change them. */
export const memberRoutes = routes({
  'GET /communities/{id}/members'(request, world) {
    const community = managedCommunity(world, request.params.id, request.account, 'members.manage');
    const view = (entry: RosterEntry) => memberView(community, entry);
    const roster = rosterOf(world, community);
    // Without a page in the query the answer is the bare list of all members, not a page of them.
    return request.query.page ? pageOf(request, roster, view) : roster.map(view);
  },

  'GET /communities/{id}/members/query'(request, world) {
    const community = managedCommunity(world, request.params.id, request.account, 'members.manage');
    const { q = '', role, status } = request.query;
    // A role or status left out narrows nothing. The line breaks keep a search from matching
    // across two fields: nickname Ann and number 12 aren't found by n1.
    const matches = rosterOf(world, community).filter(
      (one) =>
        (!role || one.membership.role === role) &&
        (!status || one.status === status) &&
        `${one.nickname}\n${one.number}\n${one.phone}`.toLowerCase().includes(q.toLowerCase()),
    );
    return pageOf(request, matches, (entry) => memberView(community, entry));
  },

  'PATCH /communities/{id}/members/{member}'({ account, params, body }, world) {
    const target = targetOf(world, account, params);
    // No version or key is asked for here. The patch applies to the member as it is now, and
    // sending it twice writes two audit records.
    apply(world, target, readPatch(body));
    return memberView(target.community, target.entry);
  },

  'GET /communities/{id}/members/{member}/change-state'({ account, params }, world) {
    const target = targetOf(world, account, params);
    return {
      contractVersion: 'community-member-state-v1',
      ...identityOf(target),
      memberVersion: memberVersionOf(target.community, target.entry),
      member: memberView(target.community, target.entry),
    };
  },

  [CHANGES](request, world) {
    const target = targetOf(world, request.account, request.params);
    // The target is found before the key is looked at, so a repeated request too must come from
    // someone who may still manage the members.
    const receipt = oncePerKey(request, world, () => applyOnce(world, target, request.body));
    return changeView(target, receipt.requestKey, receipt);
  },

  'GET /communities/{id}/members/{member}/changes/{key}'(request, world) {
    const { key } = request.params;
    // The key is part of the path here, while originalOf is given it as the idempotencyKey of a
    // query.
    const receipt = originalOf<Receipt>({ ...request, query: { idempotencyKey: key } }, world, CHANGES);
    return changeView(targetOf(world, request.account, request.params), key, receipt);
  },
});
