import { nativeEntityId } from '../../core/ids';
import { exclusive } from '../../core/journal/exclusive';
import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { fieldsOf } from '../../core/request/apiError';
import {
  type ClientContext,
  ONCE_AND_FRESH,
  scopedRequest,
  type Send,
} from '../../core/request/scopedRequest';
import type { TextStorage } from '../../core/session/sessionStorage';
import { is } from '../../core/shape';
import { accessRefusal, createActorProof } from '../createActorProof';
import { createLegacyMemberChange } from './change/createLegacyMemberChange';
import {
  createMemberChangeRecovery,
  type MemberChangePorts,
  type MemberState,
} from './change/createMemberChangeRecovery';
import { type MemberDraft, memberUpdate, ownerUnchangeable } from './change/memberUpdate';
import { type CommunityMember, incompleteMember, readCommunityMember } from './communityMember';
import { type MemberQuery, memberQueryText, readMemberPage } from './memberQuery';

export interface MembersClientOptions extends ClientContext {
  communityId: string;
  onPermissionDenied?: () => void;
  storage: TextStorage;
  /** Without it, members are changed the legacy way. */
  recovery?: { apiUrl: string; ports: MemberChangePorts };
}

interface Actor {
  actorId: string;
  /** Whether the actor owns the community. */
  owner: boolean;
}

export type MemberView = Actor & MemberState;
export type MemberPage = Actor & ReturnType<typeof readMemberPage>;

export function createCommunityMembersClient(options: MembersClientOptions) {
  const { token, isCurrent, onPermissionDenied, storage, recovery } = options;
  const communityId = nativeEntityId(options.communityId);

  function current(): void {
    if (!token || !isCurrent()) throw new NonpaymentInputError('账号或页面已变化，请重新进入');
  }
  const request = scopedRequest({ ...options, check: current }, ONCE_AND_FRESH);
  const send: Send = (path, given) =>
    request(path, given).catch((failure: unknown) => {
      if (fieldsOf(failure).status === 403) onPermissionDenied?.();
      throw failure;
    });
  const proveActor = createActorProof(send, communityId, 'members.manage');

  async function authorize() {
    const proven = await proveActor();
    if (proven === null) {
      onPermissionDenied?.();
      throw accessRefusal();
    }
    const actorId = nativeEntityId(proven);
    const { ownerUserId: ownerId } = is
      .record({ id: is.equal(communityId), ownerUserId: is.readBy(nativeEntityId) })
      .require(await send(`/communities/${communityId}`), incompleteMember);
    return { actorId, ownerId, owner: actorId === ownerId };
  }

  async function page(query: MemberQuery): Promise<MemberPage> {
    const path = `/communities/${communityId}/members/query?${memberQueryText(query)}`;
    const { actorId, owner } = await authorize();
    return { ...readMemberPage(await send(path), communityId, query), actorId, owner };
  }

  /** The two ways of changing this member, for an actor who has just proved the right. */
  async function reach(memberUserId: string) {
    const actor = await authorize();
    const shared = { ...actor, communityId, memberUserId, storage, current, authorize };
    const legacy = createLegacyMemberChange({ ...shared, send });
    const conditional =
      recovery &&
      createMemberChangeRecovery({
        ...shared,
        ...recovery,
        legacyPending: legacy.isPending,
        readMember: (raw) => readCommunityMember(raw, communityId),
        call: (path, body) => send(path, body && { method: 'POST', body: JSON.stringify(body) }),
      });
    return { ...actor, legacy, conditional };
  }
  type Reached = Awaited<ReturnType<typeof reach>>;

  async function inTurn(
    memberUserId: string,
    operation: (reached: Reached) => Promise<MemberState>,
  ): Promise<MemberView> {
    const reached = await reach(nativeEntityId(memberUserId));
    const { actorId, owner, legacy } = reached;
    const lock = { space: 'community member', key: `${recovery?.apiUrl ?? 'legacy'}:${legacy.key}` };
    const busy = () => new NonpaymentInputError('正在处理这位成员，请勿重复操作');
    return { actorId, owner, ...(await exclusive(lock, busy, () => operation(reached))) };
  }

  async function read({ legacy, conditional }: Reached): Promise<MemberState> {
    if (!conditional) return legacy.load();
    return (await conditional.load()) ?? { ...(await legacy.load()), mutationAvailable: false };
  }

  async function save(
    shown: CommunityMember,
    edited: MemberDraft,
    expectedVersion = '',
  ): Promise<MemberView> {
    const member = readCommunityMember(shown, communityId);
    const draft = { ...edited, permissions: { ...edited.permissions } };
    return inTurn(member.userId, async (reached) => {
      const { ownerId, owner, legacy, conditional } = reached;
      if (!conditional) return legacy.save(member, draft);
      if (member.userId === ownerId) throw ownerUnchangeable();
      const { patch } = memberUpdate(member, draft, owner);
      // A blank in the label makes a draft differ without changing anything.
      return Object.keys(patch).length === 0
        ? read(reached)
        : conditional.save(member, patch, expectedVersion);
    });
  }

  return { page, load: (memberUserId: string) => inTurn(memberUserId, read), save };
}
