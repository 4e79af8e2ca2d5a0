import { useCallback, useEffect, useRef, useState } from 'react';

import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import { accessContextPath } from '../../core/session/memberAccess';
import type { CommunityRead } from '../createCommunityReads';
import { type HomeView, readHomeView } from './homeCommunity';

/** The community with the member's place in it; null until both are read, and after a failure. */
export function useHomeView(accountId: string, communityId: string, read: CommunityRead) {
  const [state, setState] = useState<{ view: HomeView | null; error: string }>({ view: null, error: '' });
  const running = useRef<AbortController>(null);

  const load = useCallback(async (): Promise<void> => {
    running.current?.abort();
    const own = new AbortController();
    running.current = own;
    let next;
    try {
      const [community, access] = await Promise.all([
        read(`/communities/${encodeURIComponent(communityId)}`, own.signal, false),
        read(accessContextPath(communityId), own.signal),
      ]);
      next = { view: readHomeView(community, access, { communityId, accountId }), error: '' };
    } catch (error) {
      next = { view: null, error: mobileErrorMessage(error, '社群资料读取失败，请重试') };
    }
    if (running.current === own) setState(next);
  }, [accountId, communityId, read]);

  useEffect(() => {
    void load();
    return () => {
      running.current?.abort();
      running.current = null;
    };
  }, [load]);

  /** Forgets the failure and reads again. */
  const retry = () => {
    setState({ view: null, error: '' });
    void load();
  };
  return { ...state, load, retry };
}
