import { useEffect, useState } from 'react';

import { accessContextPath, readMemberAccess } from '../../core/session/memberAccess';
import type { AccessContext } from '../../navigation/access';
import type { CommunityRead } from '../createCommunityReads';

export interface AccessCheckOptions {
  accountId: string;
  /** What the shell holds. */
  access: AccessContext | null;
  /** Another one each time that the page is shown or hidden. */
  occasion: string;
  isVisible: boolean;
  /** The page is on show for the first time, and what the shell holds is fresh. */
  isFresh: boolean;
  read: CommunityRead;
}

/** Keeps a page that has come back closed until the server says that the member's access is as it was. */
export function useAccessCheck(options: AccessCheckOptions) {
  const { accountId, access, occasion, isVisible, isFresh, read } = options;
  const [result, setResult] = useState({ occasion, isReady: isFresh, error: '' });
  const [attempt, setAttempt] = useState(0);
  const known = readMemberAccess(access);
  const expected = JSON.stringify({ ...known, userId: accountId });
  const path = accessContextPath(known.communityId);

  useEffect(() => {
    if (isFresh || !isVisible) return;
    const reading = new AbortController();
    const { signal } = reading;
    const settle = (isReady: boolean) => {
      const error = isReady ? '' : '请重新核对社群权限，或返回当前社群后重新进入。';
      if (!signal.aborted) setResult({ occasion, isReady, error });
    };
    setResult({ occasion, isReady: false, error: '' });
    read(path, signal).then(
      (reply) => settle(JSON.stringify(readMemberAccess(reply)) === expected),
      () => settle(false),
    );
    return () => reading.abort();
  }, [expected, path, occasion, isVisible, isFresh, read, attempt]);

  const { isReady, error } = result.occasion === occasion ? result : { isReady: false, error: '' };
  return { isReady, error, checkAgain: () => setAttempt(attempt + 1) };
}
