import type { ApiRequest } from '../core/request/apiClient';
import { scopedRequest } from '../core/request/scopedRequest';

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
  const check = (signal?: AbortSignal) => {
    if (!isCurrent() || signal?.aborted) throw new Error('社群请求已失效');
  };
  const scope = { request, check, failureFirst: true };
  const options = { retryCount: 0, suppressSessionExpiry: true };
  const readAsMember = scopedRequest({ ...scope, token, onSessionExpired }, options);
  const readAsStranger = scopedRequest(scope, options);

  const read: CommunityRead = async (path, signal, withToken = true) => {
    const own = new AbortController();
    const abort = () => own.abort();
    if (signal?.aborted) abort();
    signal?.addEventListener('abort', abort);
    running.add(own);
    try {
      return await (withToken ? readAsMember : readAsStranger)(path, { signal: own.signal });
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
