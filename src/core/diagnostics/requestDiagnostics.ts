import { systemClock } from '../../platform/clock';
import { http } from '../../platform/http';
import type { Http, HttpInit, HttpResponse } from '../../platform/ports';
import { isUuidText } from '../ids';
import { type JsonRecord, parseJsonRecord } from '../json';
import { headerValue } from '../request/headers';
import { parseUrl } from '../url';

// Watches a few reads of sign-in, search and playback. An entry holds no token and no search text.

export interface RequestDiagnosticsEntry {
  schemaVersion: 1;
  at: string;
  method: string;
  path: string;
  status: number | null;
  errorCode: string | null;
  errorCategory: string | null;
  requestId: string | null;
  accountId: string;
  tokenMatchesAccountSession: boolean;
  sessionAccountVerified: boolean;
  durationMs: number;
  parameters: JsonRecord;
  serverAccountId?: string;
}

/** Whatever sends the app's requests. */
export interface WatchedHost {
  fetch: Http['fetch'];
}

export interface RequestDiagnosticsOptions {
  enabled: boolean;
  scope: { accountId: string; token: string };
  host?: WatchedHost;
  record: (entry: RequestDiagnosticsEntry) => void;
  baseUrl: string;
}

const MAX_REQUEST_BODY = 8000;
const MAX_REPLY_BODY = 16_384;

const WATCHED_PATHS = [
  '/auth/me',
  '/search',
  '/courses/{id}',
  '/courses/{id}/progress',
  '/course-lessons/{id}/access',
  '/course-lessons/{id}/heartbeat',
  '/player/sessions',
  '/player/sessions/{id}/heartbeat',
  '/player/sessions/{id}/progress',
  '/player/sessions/{id}/refresh',
  '/player/sessions/{id}/close',
];
const SEARCH_TYPES = ['all', 'post', 'activity', 'course', 'community', 'user'];

function isWatched(path: string): boolean {
  const segments = path.toLowerCase().split('/');
  return WATCHED_PATHS.includes(segments.map((part) => (isUuidText(part) ? '{id}' : part)).join('/'));
}

function searchParameters(query: URLSearchParams): JsonRecord {
  const text = query.get('q') ?? '';
  const found: JsonRecord = { queryLength: text.length };
  if (text === 'ZTV') found.diagnosticQuery = text;
  for (const name of ['page', 'pageSize']) {
    const value = query.get(name) ?? '';
    if (/^\d{1,4}$/.test(value)) found[name] = Number(value);
  }
  const type = query.get('type') ?? '';
  if (SEARCH_TYPES.includes(type)) found.type = type;
  return found;
}

function bodyParameters(body: unknown): JsonRecord {
  const sent = typeof body === 'string' && body.length <= MAX_REQUEST_BODY ? parseJsonRecord(body) : null;
  if (!sent) return {};
  const found: JsonRecord = { hasSessionToken: typeof sent.sessionToken === 'string' };
  for (const name of ['assetId', 'lessonId']) {
    if (isUuidText(sent[name])) found[name] = sent[name];
  }
  for (const name of ['positionSeconds', 'durationSeconds', 'sequence']) {
    const value = sent[name];
    if (typeof value === 'number' && Number.isFinite(value) && value >= 0) found[name] = value;
  }
  if (['android', 'ios', 'web'].includes(sent.platform as string)) found.platform = sent.platform;
  return found;
}

/** Path and harmless parameters of a watched request, null for any other. */
function describe(address: string, init: HttpInit, baseUrl: string) {
  const url = parseUrl(address);
  const base = parseUrl(baseUrl);
  if (!url || base?.protocol !== 'https:' || url.origin !== base.origin) return null;
  if (url.username || url.password || /^https:\/\/[^/?#]*@/i.test(address)) return null;
  const basePath = base.pathname.replace(/\/$/, '');
  const path = url.pathname.slice(basePath.length);
  if (!url.pathname.startsWith(`${basePath}/`) || !isWatched(path)) return null;
  const parameters = {
    ...(path.toLowerCase() === '/search' && searchParameters(url.searchParams)),
    ...(path.toLowerCase() !== '/auth/me' && bodyParameters(init.body)),
  };
  return { path, parameters };
}

function categoryOf(message: unknown): string | null {
  const text = Array.isArray(message) ? message.join(' ') : typeof message === 'string' ? message : '';
  if (/试看|trial|preview/i.test(text)) return 'TRIAL_RESTRICTION';
  if (/权益|entitlement|access denied/i.test(text)) return 'ENTITLEMENT_RESTRICTION';
  if (/property.*should not exist|whitelist|未知字段/is.test(text)) return 'REQUEST_WHITELIST';
  return /internal server error/i.test(text) ? 'SERVER_INTERNAL' : null;
}

const safeCode = (value: unknown) =>
  typeof value === 'string' && /^[A-Z][A-Z0-9_]{1,63}$/.test(value) ? value : null;
const safeRequestId = (value: unknown) =>
  typeof value === 'string' && /^[A-Za-z0-9_-]{6,96}$/.test(value) ? value : null;

/** A reply's body can be read beside its caller only where the client can copy a response. */
type CopyableResponse = HttpResponse & { clone?(): HttpResponse };

/** Puts itself in the place of the host's `fetch`; returns what takes it out again. */
export function installAndroidRequestDiagnostics(options: RequestDiagnosticsOptions): () => void {
  const { enabled, scope, record, baseUrl } = options;
  const host: WatchedHost = options.host ?? http;
  if (!enabled || !isUuidText(scope.accountId) || !scope.token) return () => undefined;

  const original = host.fetch;
  let live = true;
  let accountVerified = false;

  function handOver(entry: RequestDiagnosticsEntry): void {
    if (!live) return;
    try {
      record(entry);
    } catch {
      // A recorder that fails must not fail the request.
    }
  }

  async function addReply(entry: RequestDiagnosticsEntry, response: CopyableResponse): Promise<void> {
    const text = await response.clone?.().text();
    const body = text !== undefined && text.length <= MAX_REPLY_BODY ? parseJsonRecord(text) : null;
    if (!body) return;
    if (response.ok && isUuidText(body.id)) {
      accountVerified = entry.tokenMatchesAccountSession && body.id === scope.accountId;
      entry.sessionAccountVerified = accountVerified;
      entry.serverAccountId = body.id;
    }
    entry.errorCode = safeCode(body.code) ?? safeCode(body.errorCode);
    entry.errorCategory = categoryOf(body.message);
    entry.requestId = safeRequestId(body.requestId) ?? entry.requestId;
  }

  const watching: Http['fetch'] = async (address, init = {}) => {
    const startedAt = systemClock.now();
    const watched = describe(address, init, baseUrl);
    const send = () => original.call(host, address, init);
    if (!watched) return send();

    const authorization = headerValue(init.headers, 'Authorization');
    const makeEntry = (response: HttpResponse | null): RequestDiagnosticsEntry => ({
      schemaVersion: 1,
      at: new Date().toISOString(),
      method: (init.method ?? 'GET').toUpperCase(),
      path: watched.path,
      status: response?.status ?? null,
      errorCode: null,
      errorCategory: response ? null : 'TRANSPORT_REJECTED',
      requestId: safeRequestId(response?.headers.get('x-request-id')),
      accountId: scope.accountId,
      tokenMatchesAccountSession: authorization === `Bearer ${scope.token}`,
      sessionAccountVerified: accountVerified,
      durationMs: systemClock.now() - startedAt,
      parameters: watched.parameters,
    });

    let response: HttpResponse;
    try {
      response = await send();
    } catch (failure) {
      handOver(makeEntry(null));
      throw failure;
    }
    const entry = makeEntry(response);
    const telling = !response.ok || watched.path.toLowerCase() === '/auth/me';
    if (telling && Number(response.headers.get('content-length') ?? 0) < MAX_REPLY_BODY) {
      // Beside the caller, who has the response at once.
      void addReply(entry, response).then(
        () => handOver(entry),
        () => handOver(entry),
      );
    } else {
      handOver(entry);
    }
    return response;
  };

  host.fetch = watching;
  return () => {
    live = false;
    if (host.fetch === watching) host.fetch = original;
  };
}
