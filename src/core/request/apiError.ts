import { isOneOf } from '../json';
import { isReadMethod } from './methods';

export type ApiErrorKind =
  | 'session'
  | 'permission'
  | 'conflict'
  | 'rate_limit'
  | 'server'
  | 'business'
  | 'timeout'
  | 'network';

/**
 * Every failed request; the message is the one sentence to show, never a text of the server.
 * `code` and `requestId` are texts as a rule, but come from the reply as they stand.
 */
export class ApiError extends Error {
  constructor(
    message: string,
    readonly kind: ApiErrorKind,
    readonly status?: number,
    readonly code?: unknown,
    readonly requestId?: unknown,
    readonly retryable = false,
  ) {
    super(message);
    this.name = 'ApiError';
  }
}

/** The fields of an `ApiError`, as far as whatever was caught has them. */
export function fieldsOf(caught: unknown): Partial<Record<keyof ApiError, unknown>> {
  return Object(caught) as Partial<Record<keyof ApiError, unknown>>;
}

export function classifyHttpStatus(status: number): ApiErrorKind {
  if (status === 401) return 'session';
  if (status === 403) return 'permission';
  if (status === 409 || status === 410) return 'conflict';
  if (status === 429) return 'rate_limit';
  return status >= 500 ? 'server' : 'business';
}

export function isRetryableHttpStatus(status: number): boolean {
  return status === 408 || status === 429 || status >= 500;
}

export function defaultRetryCount(method: string, idempotencyKey?: string): number {
  return isReadMethod(method) || idempotencyKey ? 1 : 0;
}

/** The pause before the n-th retry. */
export function retryDelayMs(n: number): number {
  return Math.min(1500, 250 * 2 ** Math.max(0, n - 1));
}

export function userMessageForStatus(status: number): string {
  if (status === 401) return '登录已过期，请重新登录';
  if (status === 403) return '当前账号不能执行此操作，请确认账号或联系管理员';
  if (status === 404) return '内容可能已移除，请刷新后重新打开';
  if (status === 409) return '内容或状态已变化，请刷新查看，先不要重复提交';
  if (status === 410) return '访问已到期，请重新打开页面确认';
  if (status === 429) return '操作过于频繁，请稍后再试';
  if (status >= 500) return '服务暂时不可用，请稍后重试';
  return '操作暂未完成，请检查填写的信息后重试';
}

export function isAuthenticationError(error: unknown): boolean {
  return error instanceof ApiError && error.status === 401;
}

/**
 * The server has answered that it did nothing, so what was recorded about the write can go. A 401 isn't one: with the
 * session the caller has gone too. Nor is a conflict whose code says that the server itself doesn't know.
 */
export function isRefusal(error: unknown): boolean {
  const { status, code } = fieldsOf(error);
  const isUnknown = isOneOf(['RESULT_UNKNOWN', 'PROVIDER_RESULT_UNKNOWN'], code);
  return isOneOf([400, 403, 409, 422, 429], status) && !isUnknown;
}

/** A request that failed on its way, or whose reply did, has no status. */
export const isAnswered = (error: unknown): boolean => fieldsOf(error).status !== undefined;

/** The file has arrived, and its safety check goes on. */
export function isBeingScanned(error: unknown): boolean {
  const { status, code } = fieldsOf(error);
  return status === 425 && (!code || code === 'OBJECT_SCAN_PENDING');
}

/** The server refused the session or the right. */
export function isAccessRefusal(error: unknown): boolean {
  const { status } = fieldsOf(error);
  return status === 401 || status === 403;
}
