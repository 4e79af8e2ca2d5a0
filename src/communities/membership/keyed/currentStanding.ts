import { freeEntryId, nativeEntityId } from '../../../core/ids';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import type { Send } from '../../../core/request/scopedRequest';
import { accessContextPath } from '../../../core/session/memberAccess';
import { is } from '../../../core/shape';
import { isJoinApplicationStatus } from '../joinApplication';

export type CurrentApplication = Awaited<ReturnType<typeof readCurrentApplication>>;

/** Whether the account belongs to the community now. `idOf` is how strictly the listed ids are taken. */
export async function readCurrentStatus(
  get: Send,
  { accountId, communityId }: { accountId: string; communityId: string },
  idOf = (id: string) => id,
): Promise<boolean> {
  // The server may leave the list out for a member of nothing.
  const { communities = [] } = is
    .record({
      userId: is.equal(accountId),
      communities: is.optional(is.list(is.record({ communityId: is.string }))),
    })
    .require(
      await get(accessContextPath(communityId)),
      () => new NonpaymentInputError('当前成员资格尚未确认，请重新查询'),
    );
  return communities.map((community) => idOf(community.communityId)).includes(communityId);
}

/** The member's latest application to the community, if there is one. */
export async function readCurrentApplication(get: Send, communityId: string) {
  const reply = await get(`/communities/${communityId}/join-application`);
  if (reply === null || reply === undefined) return null;
  const { id, status } = is
    .record({
      communityId: is.equal(communityId),
      status: isJoinApplicationStatus,
      id: is.readBy(nativeEntityId),
    })
    .require(reply, () => new NonpaymentInputError('当前申请状态尚未确认，请重新查询'));
  return { id: freeEntryId(id), status };
}
