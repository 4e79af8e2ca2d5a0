import { apiRequest } from '../../core/api';
import { type JsonRecord, recordOf } from '../../core/json';
import type { ApiRequestOptions } from '../../core/request/apiClient';
import { accessContextPath } from '../../core/session/memberAccess';
import { clearCurrentCommunityId, saveCurrentCommunityId } from '../../core/session/sessionStorage';
import type { AccessContext } from '../../navigation/access';

/** What a user may do in a community; without one the server chooses. */
export async function fetchAccessContext(
  token: string,
  communityId: string | null,
  options: ApiRequestOptions,
): Promise<AccessContext> {
  const context = recordOf(await apiRequest(accessContextPath(communityId), options, token));
  // The server may leave both out for a member of nothing.
  const { currentCommunity, contextVersion } = context;
  const communities = context.communities ?? [];
  if (!Array.isArray(communities) || typeof (contextVersion ?? '') !== 'string') throw unconfirmed();
  return {
    ...context,
    currentCommunity: currentCommunity ? readMembership(currentCommunity) : null,
    communities: communities.map(readMembership),
  } as unknown as AccessContext;
}

const unconfirmed = () => new Error('当前成员资格尚未确认，请重新查询');

/** The community bar draws it above every screen: if that fails, the whole app is gone. */
function readMembership(value: unknown): JsonRecord {
  const membership = recordOf(value);
  const name = membership.name ?? '';
  if (typeof membership.communityId !== 'string' || typeof name !== 'string') throw unconfirmed();
  return { ...membership, name };
}

/** The next start asks for the same community again. */
export async function rememberCurrentCommunity(access: AccessContext): Promise<void> {
  const communityId = access.currentCommunity?.communityId;
  if (communityId) await saveCurrentCommunityId(access.userId, communityId);
  else await clearCurrentCommunityId(access.userId);
}
