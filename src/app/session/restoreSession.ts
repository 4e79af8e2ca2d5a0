import { apiRequest } from '../../core/api';
import { loadAccessToken, loadCurrentCommunityId } from '../../core/session/sessionStorage';
import type { AccessContext } from '../../navigation/access';
import type { User } from '../../navigation/user';
import { fetchAccessContext, rememberCurrentCommunity } from './accessContext';

export interface RestoredSession {
  token: string;
  user: User;
  access: AccessContext;
}

/** The stored session as the server knows it now; null when none is stored. */
export async function restoreSession(signal: AbortSignal): Promise<RestoredSession | null> {
  async function during<T>(step: Promise<T>): Promise<T> {
    const result = await step;
    if (signal.aborted) throw new Error('本次登录恢复已停止');
    return result;
  }
  const options = { signal, suppressSessionExpiry: true, retryCount: 0 };
  const token = await during(loadAccessToken());
  if (!token) return null;
  const user = (await during(apiRequest('/auth/me', options, token))) as User;
  const communityId = await during(loadCurrentCommunityId(user.id));
  const access = await during(fetchAccessContext(token, communityId, options));
  if (access.userId !== user.id) throw new Error('账号或社群已切换，请重新打开此页面');
  await during(rememberCurrentCommunity(access));
  return { token, user, access };
}
