import { isDateTime } from '../../../core/dateTime';
import { isRecord, type JsonRecord } from '../../../core/json';
import { type Checked, is } from '../../../core/shape';
import { MEMBER_ROLES, MEMBER_STATUSES } from '../communityMember';
import { contractId, digest, requireRecord, saying } from './memberChangePatch';

/** The change that a reply must be about. */
export interface ExpectedChange {
  targetId: string;
  requestKey: string;
  expectedVersion: string;
  fingerprint: string;
}

const aboutMember = (actorUserId: string, communityId: string, memberUserId: string) => ({
  actorUserId: is.equal(actorUserId),
  communityId: is.equal(communityId),
  memberUserId: is.equal(memberUserId),
});

export const receiptOf = (actorUserId: string, communityId: string, change: ExpectedChange) =>
  is.record({
    id: contractId,
    ...aboutMember(actorUserId, communityId, change.targetId),
    requestKey: is.equal(change.requestKey),
    requestFingerprint: is.equal(change.fingerprint),
    beforeVersion: is.equal(change.expectedVersion),
    afterVersion: digest,
    auditId: contractId,
    appliedAt: isDateTime,
  });

export type MemberChangeReceipt = Checked<typeof receiptOf>;

/** Answers the member as it was sent. */
export function verifyScopedMember(member: unknown, communityId: string, userId?: string): JsonRecord {
  const scoped = is.record({
    communityId: is.equal(communityId),
    userId: contractId.where((id) => id === (userId ?? id)),
    nickname: is.string,
    role: is.keyOf(MEMBER_ROLES),
    status: is.keyOf(MEMBER_STATUSES),
    permissions: is
      .either(isRecord)
      .where((map) => Object.values(map).every((one) => typeof one === 'boolean')),
  });
  if (!isRecord(member) || !scoped.read(member)) throw new Error('成员资料与当前社群不一致，请重新读取');
  return member;
}

export function verifyMemberChangeState(
  value: unknown,
  actorUserId: string,
  communityId: string,
  memberUserId: string,
) {
  const reply = requireRecord(value);
  const { memberVersion } = is
    .record({
      contractVersion: is.equal('community-member-state-v1'),
      ...aboutMember(actorUserId, communityId, memberUserId),
      memberVersion: digest,
    })
    .require(reply, saying('成员状态与原操作不一致，请重新读取'));
  return { member: verifyScopedMember(reply.member, communityId, memberUserId), version: memberVersion };
}

/** The receipt of a change, or null when the server knows nothing of its key. */
export function parseMemberChangeRecovery(
  value: unknown,
  actorUserId: string,
  communityId: string,
  change: ExpectedChange,
): MemberChangeReceipt | null {
  const reply = requireRecord(value);
  const { currentMatchesAppliedVersion: isUnchanged } = is
    .record({
      contractVersion: is.equal('community-member-change-v1'),
      ...aboutMember(actorUserId, communityId, change.targetId),
      requestKey: is.equal(change.requestKey),
      canSubmitNewRequest: is.equal(false),
      currentMatchesAppliedVersion: is.boolean,
    })
    .require(reply, saying('原成员修改回执暂时无法核对'));

  const { status, requestFingerprint, currentMember, currentVersion } = reply;
  if (currentMember !== null) verifyScopedMember(currentMember, communityId, change.targetId);
  const isConsistent =
    currentMember === null ? currentVersion === null && !isUnchanged : digest.read(currentVersion);
  if (!isConsistent) throw new Error('当前成员状态暂时无法核对');
  if (status === 'not_found' && reply.receipt === null && requestFingerprint === null && !isUnchanged)
    return null;

  return receiptOf(actorUserId, communityId, change)
    .where(() => status === 'found' && requestFingerprint === change.fingerprint)
    .where(({ afterVersion }) => isUnchanged === (currentVersion === afterVersion))
    .require(requireRecord(reply.receipt), saying('返回的回执不属于原成员修改，请保留原记录'));
}
