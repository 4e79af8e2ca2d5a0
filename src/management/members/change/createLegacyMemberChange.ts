import { isDateTime } from '../../../core/dateTime';
import { isSameJson } from '../../../core/journal/fingerprints';
import { createTypedRecord } from '../../../core/journal/journalRecord';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import type { Send } from '../../../core/request/scopedRequest';
import type { TextStorage } from '../../../core/session/sessionStorage';
import { is } from '../../../core/shape';
import {
  type CommunityMember,
  incompleteMember,
  MAX_LABEL_LENGTH,
  MEMBER_ROLES,
  membersOf,
  permissionMap,
} from '../communityMember';
import type { MemberState } from './createMemberChangeRecovery';
import { type MemberDraft, memberProjection, memberUpdate, ownerUnchangeable } from './memberUpdate';

interface LegacyOptions {
  actorId: string;
  ownerId: string;
  communityId: string;
  memberUserId: string;
  storage: TextStorage;
  current: () => void;
  authorize: () => Promise<unknown>;
  send: Send;
}

const projection = is.exact({
  role: is.keyOf(MEMBER_ROLES).where((role) => role !== 'owner'),
  customRoleLabel: is.nullable(is.text(0, MAX_LABEL_LENGTH)),
  permissions: permissionMap,
  status: is.oneOf(['member', 'left', 'blacklisted']),
  expiresAt: is.nullable(isDateTime),
});

/** Changes a member without version or receipt, as earlier releases did. A record that they left still blocks. */
export function createLegacyMemberChange(options: LegacyOptions) {
  const {
    actorId,
    ownerId,
    communityId,
    memberUserId: memberId,
    storage,
    current,
    authorize,
    send,
  } = options;
  const key = `community-member.v1.${actorId}.${communityId}.${memberId}`;
  const record = createTypedRecord({
    storage,
    key,
    shape: is.exact({
      version: is.equal(1),
      actorId: is.equal(actorId),
      communityId: is.equal(communityId),
      memberId: is.equal(memberId),
      expected: projection,
    }),
    check: current,
    damaged: () => new NonpaymentInputError('上次成员操作无法确认，请保留记录并联系社群主'),
    unsaved: null,
  });
  const isPending = async () => (await record.read()) !== null;

  async function readMember(): Promise<CommunityMember> {
    const members = membersOf(communityId).require(
      await send(`/communities/${communityId}/members`),
      incompleteMember,
    );
    const member = members.find(({ userId }) => userId === memberId);
    if (!member) throw new NonpaymentInputError('成员已不存在，请刷新列表');
    return member;
  }

  const load = async (): Promise<MemberState> => ({
    member: await readMember(),
    state: (await isPending()) ? 'pending' : 'ready',
  });

  async function save(shown: CommunityMember, draft: MemberDraft): Promise<MemberState> {
    const fresh = await load();
    const { member } = fresh;
    if (fresh.state === 'pending') return fresh;
    if (memberId === ownerId) throw ownerUnchangeable();
    if (!isSameJson(memberProjection(member), memberProjection(shown))) {
      throw new NonpaymentInputError('成员信息已变化，请重新加载后再修改');
    }
    const { patch, expected } = memberUpdate(member, draft, actorId === ownerId);
    if (Object.keys(patch).length === 0) return fresh;

    await record.write({ version: 1, actorId, communityId, memberId, expected });
    try {
      await send(`/communities/${communityId}/members/${memberId}`, {
        method: 'PATCH',
        body: JSON.stringify(patch),
      });
      await authorize();
      const changed = await readMember();
      if (!isSameJson(memberProjection(changed), expected)) return { member: changed, state: 'pending' };
      await record.remove();
      return { member: changed, state: 'saved' };
    } catch {
      return { member, state: 'pending' };
    }
  }

  return { key, isPending, load, save };
}
