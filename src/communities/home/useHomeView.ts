import { useCallback, useEffect, useRef, useState } from 'react';

import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import { accessContextPath } from '../../core/session/memberAccess';
import type { CommunityRead } from '../createCommunityReads';
import { type HomeView, readHomeView } from './homeCommunity';

/** The community with the member's place in it; null until both are read, and after a failure. */
export function useHomeView(accountId: string, communityId: string, read: CommunityRead) {
  const [state, setState] = useState<{ view: HomeView | null; error: string }>({ view: null, error: '' });
  const reading = useRef<AbortController>(null);

  const load = useCallback(async (): Promise<void> => {
    reading.current?.abort();
    const { signal } = (reading.current = new AbortController());
    let next;
    try {
      const [community, access] = await Promise.all([
        read(`/communities/${encodeURIComponent(communityId)}`, signal, false),
        read(accessContextPath(communityId), signal),
      ]);
      next = { view: readHomeView(community, access, { communityId, accountId }), error: '' };
    } catch (error) {
      next = { view: null, error: mobileErrorMessage(error, '社群资料读取失败，请重试') };
    }
    if (!signal.aborted) setState(next);
  }, [accountId, communityId, read]);

  useEffect(() => {
    void load();
    return () => reading.current?.abort();
  }, [load]);

  /** Forgets the failure and reads again. */
  const retry = () => {
    setState({ view: null, error: '' });
    void load();
  };
  return { ...state, load, retry };
}
