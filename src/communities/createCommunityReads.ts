import { scopedRequest } from '../core/journal/scopedRequest';
import type { ApiRequest } from '../core/request/apiClient';

/** Without the token a read is a stranger's, and never tells of an expired session. */
export type CommunityRead = (path: string, signal?: AbortSignal, withToken?: boolean) => Promise<unknown>;

export interface CommunityReadScope {
  token: string;
  request: ApiRequest;
  isCurrent: () => boolean;
  onSessionExpired: () => void;
}

/** The reads of one page, which are all given up with it. */
export function createCommunityReads({ token, request, isCurrent, onSessionExpired }: CommunityReadScope) {
  const running = new Set<AbortController>();

  const read: CommunityRead = async (path, signal, withToken = true) => {
    const own = new AbortController();
    const abort = () => own.abort();
    if (signal?.aborted) abort();
    signal?.addEventListener('abort', abort);
    running.add(own);
    const check = () => {
      if (!isCurrent() || own.signal.aborted) throw new Error('社群请求已失效');
    };
    try {
      return await scopedRequest(
        { check, failureFirst: true, ...(withToken && { onSessionExpired }) },
        () => {
          const options = { signal: own.signal, retryCount: 0, suppressSessionExpiry: true };
          return request(path, options, withToken ? token : undefined);
        },
      );
    } finally {
      running.delete(own);
      signal?.removeEventListener('abort', abort);
    }
  };

  return {
    read,
    stop(): void {
      for (const own of running) own.abort();
    },
  };
}
