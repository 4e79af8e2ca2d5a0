import type { Clock, Http, HttpInit } from '../../platform/ports';
import { parseJsonRecord } from '../json';
import { rememberAndroidError } from '../messages/mobileErrorMessage';
import { followServerClock } from '../serverClock';
import { PRODUCTION_API_BASE } from '../settings';
import { parseInSlices } from './parseInSlices';
import { ApiError, defaultRetryCount, retryDelayMs } from './apiError';
import { errorFromResponse } from './errorFromResponse';
import { androidRequestErrorMessage } from './errorMessages';
import { headerValue, requestHeaders } from './headers';
import { assertAndroidInternalRequest } from './internalTransactionBlocker';
import { isReadMethod } from './methods';
import { assertDomesticTransactionRequest } from './releaseTransactionGuard';
import { createSessionExpiryNotice, type SessionExpiryHandler } from './sessionExpiry';
import { pause, startTimeLimit } from './timeLimit';

/** The options of the HTTP port are handed on as they are. */
export interface ApiRequestOptions extends HttpInit {
  /** The time limit of each attempt, reading the reply included; at least a second. */
  timeoutMs?: number;
  retryCount?: number;
  /** Taken from a JSON body's `idempotencyKey` when absent. */
  idempotencyKey?: string;
  /** The caller deals with a 401 itself. */
  suppressSessionExpiry?: boolean;
}

/** Resolves with the decoded JSON, or with undefined for an empty reply. */
export type ApiRequest = (
  path: string,
  options?: ApiRequestOptions,
  token?: string | null,
) => Promise<unknown>;

export interface ApiClientPorts {
  http: Http;
  clock: Clock;
  loadAccessToken: () => Promise<string | null>;
  /** The release sends the money writes it knows; any other build sends none. */
  domesticRelease: boolean;
  /** The release's guard. Only tests give another. */
  assertTransaction?: typeof assertDomesticTransactionRequest;
}

/** An answered write is often followed by a read that checks what has become of it. */
const CHECKING_MS = 3000;

export function createApiClient(ports: ApiClientPorts) {
  const { http, clock, loadAccessToken, domesticRelease } = ports;
  const { assertTransaction = assertDomesticTransactionRequest } = ports;
  const sessionExpiry = createSessionExpiryNotice();
  let writes = 0;
  let answeredAt = -CHECKING_MS;

  const apiRequest: ApiRequest = async (path, options = {}, token) => {
    const { body, headers, signal } = options;
    const method = (options.method ?? 'GET').toUpperCase();
    if (!domesticRelease) assertAndroidInternalRequest(path, method, body);

    const idempotencyKey = options.idempotencyKey || keyInBody(body);
    const retryCount = options.retryCount ?? defaultRetryCount(method, idempotencyKey);
    for (let retries = 0; ; retries++) {
      // Before every attempt: the session may have changed during the pause.
      if (domesticRelease) {
        await assertTransaction({
          path,
          method,
          body,
          idempotencyKey: idempotencyKey ?? headerValue(headers, 'Idempotency-Key'),
          token: token ?? '',
          enabled: domesticRelease,
          loadToken: loadAccessToken,
        });
      }
      try {
        return await attempt(path, { ...options, idempotencyKey }, token);
      } catch (failure) {
        const error = failure instanceof ApiError ? failure : unexpectedFailure();
        if (!error.retryable || retries >= retryCount) throw error;
      }
      await pause(clock, retryDelayMs(retries + 1), signal);
    }
  };

  async function attempt(path: string, options: ApiRequestOptions, token?: string | null): Promise<unknown> {
    const {
      timeoutMs = 15_000,
      retryCount: _,
      idempotencyKey,
      suppressSessionExpiry,
      signal,
      ...init
    } = options;
    const method = init.method ?? 'GET';
    const headers = requestHeaders(init.headers, { hasBody: init.body != null, token, idempotencyKey });
    const limit = startTimeLimit(clock, Math.max(1000, timeoutMs), signal);
    const isWrite = !isReadMethod(method);
    if (isWrite) writes += 1;
    try {
      const url = PRODUCTION_API_BASE + path;
      const sentAt = clock.now();
      const response = await limit.within(() =>
        http.fetch(url, { ...init, method, headers, signal: limit.signal }),
      );
      if (response.status < 200 || response.status > 299) {
        const text = await limit.within(() => response.text()).catch(() => '');
        const body = parseJsonRecord(text) ?? {};
        const error = rememberAndroidError(errorFromResponse(response.status, body, path, method));
        if (error.status === 401 && token && !suppressSessionExpiry) sessionExpiry.refused(error, token);
        throw error;
      }
      // A reply to a stranger may come from a cache, and an error from something in between, with a date of its own.
      if (token) followServerClock(response.headers.get('date'), sentAt);
      if (response.status === 204) return undefined;
      const pieces = await limit.within(async () => response.textPieces?.() ?? [await response.text()]);
      return pieces.some(Boolean) ? await readJson(pieces, path, method) : undefined;
    } catch (failure) {
      if (failure instanceof ApiError) throw failure;
      const code = limit.endedBy() ?? 'CLIENT_NETWORK_ERROR';
      const kind = code === 'CLIENT_TIMEOUT' ? 'timeout' : 'network';
      const message = androidRequestErrorMessage({ path, method, code });
      throw rememberAndroidError(
        new ApiError(message, kind, undefined, code, undefined, code !== 'CLIENT_ABORTED'),
      );
    } finally {
      if (isWrite) {
        writes -= 1;
        answeredAt = clock.now();
      }
      limit.release();
    }
  }

  return {
    apiRequest,
    /** Something is being sent, or was a moment ago. */
    isWriting: (): boolean => writes > 0 || clock.now() - answeredAt < CHECKING_MS,
    /**
     * `token` is the session that the handler speaks for. Installing a handler doesn't arm the notice
     * again; installing none does.
     */
    setSessionExpiryHandler: (handler: SessionExpiryHandler | null, token?: string): void =>
      sessionExpiry.setHandler(handler, token),
    resetSessionExpiryNotification: (): void => sessionExpiry.rearm(),
    notifySessionExpiredFromExternal: (
      message = '登录已失效，请重新登录',
      code: unknown = 'EXTERNAL_SESSION_EXPIRED',
    ): void => sessionExpiry.raise(new ApiError(message, 'session', 401, code)),
  };
}

function keyInBody(body: unknown): string | undefined {
  const key = parseJsonRecord(body)?.idempotencyKey;
  return typeof key === 'string' && key ? key : undefined;
}

async function readJson(pieces: string[], path: string, method: string): Promise<unknown> {
  try {
    return await parseInSlices(pieces);
  } catch {
    const message = androidRequestErrorMessage({ path, method, status: 502 });
    throw rememberAndroidError(new ApiError(message, 'server', 502, undefined, undefined, true));
  }
}

function unexpectedFailure(): ApiError {
  return new ApiError('请求失败，请稍后重试', 'network', undefined, undefined, undefined, true);
}
