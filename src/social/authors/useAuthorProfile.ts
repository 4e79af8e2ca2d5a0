import { apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { userFacingError } from '../../core/messages/userFacing';
import { fieldsOf } from '../../core/request/apiError';
import { useReading } from '../../core/useReading';
import { type AuthorProfile, readAuthorProfile } from './authorProfile';

export interface AuthorProfileOptions {
  token: string;
  authorId: string;
  /** What was read during one visit to the app isn't shown during the next. */
  generation: number;
  /** The profile is read again whenever the page comes back into sight. */
  isInSight: boolean;
  isCurrent: () => boolean;
}

function failureText(error: unknown): string {
  const { status } = fieldsOf(error);
  if (status === 404) return '作者不存在或暂不可见';
  if (status === 403) return '暂时无法查看这位作者的资料';
  return userFacingError(error, '作者资料加载失败', { operation: 'read' });
}

export function useAuthorProfile(options: AuthorProfileOptions) {
  const { token, authorId, generation, isInSight, isCurrent } = options;
  async function read(signal: AbortSignal): Promise<AuthorProfile> {
    const path = `/search/people/${encodeURIComponent(authorId)}`;
    try {
      const reply = await apiRequest(path, { signal, retryCount: 0, suppressSessionExpiry: true }, token);
      return readAuthorProfile(reply, authorId);
    } catch (error) {
      if (fieldsOf(error).status === 401 && !signal.aborted && isCurrent())
        notifySessionExpiredFromExternal();
      throw error;
    }
  }
  const scope = [token, authorId, generation];
  return useReading(scope, { read, failure: failureText, paused: !isInSight, keepsValue: true });
}
