import { financialRequest } from '../core/finance/financialRequest';
import type { Send } from '../core/request/scopedRequest';

/** The requests of one operation: each goes out once, and only while the operation lasts. */
export const operationRequests =
  (session: { token: string }, signal: AbortSignal, isCurrent?: () => boolean): Send =>
  (path, options) =>
    financialRequest(session, path, { ...options, signal, retryCount: 0 }, isCurrent);
