import { recordOf } from '../json';
import { NonpaymentInputError } from '../messages/inputErrors';
import type { ApiRequestOptions } from '../request/apiClient';
import type { Send } from '../request/scopedRequest';
import { accessContextPath, type MemberAccess, readMemberAccess } from './memberAccess';

/** Who asks for a right, and in which community. */
export interface RightHolder {
  accountId: string;
  communityId?: string | null;
}

export interface ProvenAccess extends MemberAccess {
  /** Whether the current community is the one that was asked about. */
  isHere: boolean;
  /** Whether the current community's status is "active". */
  isActive: boolean;
}

/** A rule on the access context of the account itself; someone else's context never reaches it. */
export type Right = (access: ProvenAccess) => boolean;

/** Any one of the capabilities, in the community that was asked about. */
export const holds =
  (...anyOf: readonly string[]): Right =>
  ({ isHere, capabilities }) =>
    isHere && anyOf.some((capability) => capabilities.includes(capability));

/** As `holds`, and the community is active and the context has a version. */
export const holdsActively =
  (...anyOf: readonly string[]): Right =>
  (access) =>
    access.isActive && access.contextVersion !== null && holds(...anyOf)(access);

/** What an access context says, if it's the account's own and grants the right; else null. */
export function grantedAccess(context: unknown, holder: RightHolder, right: Right): ProvenAccess | null {
  const member = readMemberAccess(context);
  const access = {
    ...member,
    isHere: member.communityId !== null && member.communityId === holder.communityId,
    isActive: recordOf(recordOf(context).currentCommunity).status === 'active',
  };
  return member.userId === holder.accountId && right(access) ? access : null;
}

/**
 * Proves a right on an access context that is read now: the one that the shell holds may be hours old. A failed
 * request passes through. The answer's `contextVersion` can be compared with that of a later proof.
 */
export async function requireRight(
  send: Send,
  holder: RightHolder,
  right: Right,
  refusal: () => Error,
  options?: ApiRequestOptions,
): Promise<ProvenAccess> {
  const access = grantedAccess(await send(accessContextPath(holder.communityId), options), holder, right);
  if (!access) throw refusal();
  return access;
}

export const notAuthorised = () => new NonpaymentInputError('未获得授权，请联系管理员或社群主');
