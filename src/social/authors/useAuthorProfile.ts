import { useEffect, useState } from 'react';

import { apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { userFacingError } from '../../core/messages/userFacing';
import { fieldsOf } from '../../core/request/apiError';
import { type AuthorProfile, readAuthorProfile } from './authorProfile';

export interface AuthorProfileOptions {
  token: string;
  authorId: string;
  /** What was read for one scope isn't shown in another. */
  scope: string;
  /** Another function whenever the profile has to be read again. */
  isCurrent: () => boolean;
}

interface Shown {
  scope: string;
  profile: AuthorProfile | null;
  error: string;
}

function failureText(error: unknown): string {
  const { status } = fieldsOf(error);
  if (status === 404) return '作者不存在或暂不可见';
  if (status === 403) return '暂时无法查看这位作者的资料';
  return userFacingError(error, '作者资料加载失败', { operation: 'read' });
}

export function useAuthorProfile({ token, authorId, scope, isCurrent }: AuthorProfileOptions) {
  const [shown, setShown] = useState<Shown>({ scope, profile: null, error: '' });
  const [attempt, setAttempt] = useState(0);

  useEffect(() => {
    if (!isCurrent()) return;
    const reading = new AbortController();
    const { signal } = reading;
    const isWanted = () => !signal.aborted && isCurrent();
    setShown((now) => ({ scope, profile: now.scope === scope ? now.profile : null, error: '' }));
    const options = { signal, retryCount: 0, suppressSessionExpiry: true };
    apiRequest(`/search/people/${encodeURIComponent(authorId)}`, options, token)
      .then((reply) => {
        if (isWanted()) setShown({ scope, profile: readAuthorProfile(reply, authorId), error: '' });
      })
      .catch((error: unknown) => {
        if (!isWanted()) return;
        setShown((now) => ({ ...now, error: failureText(error) }));
        if (fieldsOf(error).status === 401) notifySessionExpiredFromExternal();
      });
    return () => reading.abort();
  }, [token, authorId, scope, isCurrent, attempt]);

  return { ...shown, readAgain: () => setAttempt(attempt + 1) };
}
