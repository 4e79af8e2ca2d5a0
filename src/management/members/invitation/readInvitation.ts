import { apiRequest, notifySessionExpiredFromExternal } from '../../../core/api';
import type { RunningOperation } from '../../../core/currentness/createOperations';
import { nativeEntityId } from '../../../core/ids';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { scopedRequest } from '../../../core/request/scopedRequest';
import { holdsActively, requireRight } from '../../../core/session/requireRight';
import { accessRefusal } from '../../createActorProof';
import { communityInvitation, type CommunityInvitation } from './communityInvitation';

export interface Inviter {
  accountId: string;
  token: string;
  communityId: string;
}

/** The invitation as it stands now, for someone who holds the right before and after the read. */
export async function readInvitation(
  { accountId, token, communityId }: Inviter,
  { signal, isCurrent }: RunningOperation,
): Promise<CommunityInvitation> {
  function check(): void {
    if (!isCurrent()) throw new NonpaymentInputError('本次邀请操作已停止');
  }
  const send = scopedRequest(
    { request: apiRequest, token, check, onSessionExpired: notifySessionExpiredFromExternal },
    { signal, retryCount: 0, cache: 'no-store' },
  );
  const holder = { accountId: nativeEntityId(accountId), communityId };
  const authorize = () => requireRight(send, holder, holdsActively('members.manage'), accessRefusal);
  await authorize();
  const invitation = communityInvitation(await send(`/communities/${communityId}`), communityId);
  await authorize();
  return invitation;
}
