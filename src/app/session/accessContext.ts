import { apiRequest } from '../../core/api';
import type { ApiRequestOptions } from '../../core/request/apiClient';
import { accessContextPath } from '../../core/session/memberAccess';
import { clearCurrentCommunityId, saveCurrentCommunityId } from '../../core/session/sessionStorage';
import type { AccessContext } from '../../navigation/access';

/** What a user may do in a community; without one the server chooses. Only the user's id gets checked. */
export async function fetchAccessContext(
  token: string,
  communityId: string | null,
  options: ApiRequestOptions,
): Promise<AccessContext> {
  return (await apiRequest(accessContextPath(communityId), options, token)) as AccessContext;
}

/** The next start asks for the same community again. */
export async function rememberCurrentCommunity(access: AccessContext): Promise<void> {
  const communityId = access.currentCommunity?.communityId;
  if (communityId) await saveCurrentCommunityId(access.userId, communityId);
  else await clearCurrentCommunityId(access.userId);
}
