import { type ClientContext, scopedRequest } from '../core/request/scopedRequest';

/** Without the token a read is a stranger's, and never tells of an expired session. */
export type CommunityRead = (path: string, signal?: AbortSignal, withToken?: boolean) => Promise<unknown>;

/** The reads of one page, which are all given up with it. */
export function createCommunityReads(context: ClientContext) {
  const running = new Set<AbortController>();
  const check = (signal?: AbortSignal) => {
    if (!context.isCurrent() || signal?.aborted) throw new Error('社群请求已失效');
  };
  const options = { retryCount: 0, suppressSessionExpiry: true };
  const readAsMember = scopedRequest({ ...context, check, failureFirst: true }, options);
  const readAsStranger = scopedRequest({ request: context.request, check, failureFirst: true }, options);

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
