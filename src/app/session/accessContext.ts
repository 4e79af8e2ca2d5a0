import { apiRequest } from '../../core/api';
import { recordOf } from '../../core/json';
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
  const { currentCommunity, communities, contextVersion } = context;
  // The community bar draws these above every screen: if it fails, the whole app is gone.
  const canBeDrawn =
    Array.isArray(communities) && communities.concat(currentCommunity ?? []).every(hasNameAndId);
  if (!canBeDrawn || typeof (contextVersion ?? '') !== 'string') {
    throw new Error('当前成员资格尚未确认，请重新查询');
  }
  return context as unknown as AccessContext;
}

function hasNameAndId(community: unknown): boolean {
  const { communityId, name } = recordOf(community);
  return typeof communityId === 'string' && typeof name === 'string';
}

/** The next start asks for the same community again. */
export async function rememberCurrentCommunity(access: AccessContext): Promise<void> {
  const communityId = access.currentCommunity?.communityId;
  if (communityId) await saveCurrentCommunityId(access.userId, communityId);
  else await clearCurrentCommunityId(access.userId);
}
