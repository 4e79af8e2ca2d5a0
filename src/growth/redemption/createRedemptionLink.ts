/*
 * Sends one operator's requests for one community, and stops once the session, server or rights
 * have changed. Reads and writes pass through `guarded`, which checks the context before and after
 * the call and translates failures. `authorize` reads the rights and pins their version for the
 * life of the link. Writes go to the isolated port if one is given, and otherwise need the
 * production conditions to hold.
 */
import { apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { recordOf } from '../../core/json';
import { androidRedemptionOperationProtocol, runtimeConfig } from '../../core/release/runtimeConfig';
import type { ApiRequest } from '../../core/request/apiClient';
import { fieldsOf } from '../../core/request/apiError';
import { accessContextPath, readMemberAccess } from '../../core/session/memberAccess';
import { loadAccessToken } from '../../core/session/sessionStorage';
import { PRODUCTION_API_BASE } from '../../core/settings';
import { textOf } from '../../core/text';
import { growthReadAccess } from '../growthReadAccess';
import type { RedemptionSlot } from './createRedemptionJournal';
import { LOOK_FIRST, redemptionWriteGaps } from './redemptionFailures';

export interface RedemptionLinkOptions extends RedemptionSlot {
  currentApiUrl: () => string;
  token: string;
  isCurrent: () => boolean;
  /** Makes the reads only. */
  request: ApiRequest;
  /** Takes the writes in place of the production server. */
  isolatedMutationPort?: ApiRequest;
}

/**
 * With no retries, a write isn't repeated behind the caller's back. Session expiry is suppressed
 * in the request because `guarded` reports it.
 */
const ONCE = { retryCount: 0, suppressSessionExpiry: true };
const WRITE_PATH = /^\/(?:batch-operations|codes\/[a-f0-9-]{36}\/disable-operations)$/;

export type RedemptionLink = ReturnType<typeof createRedemptionLink>;

/** An operator's requests about one community's codes. Once the right is lost, no more of them leave. */
export function createRedemptionLink(options: RedemptionLinkOptions) {
  const { apiUrl, currentApiUrl, accountId, token, communityId, isCurrent, isolatedMutationPort } = options;
  const base = `/communities/${communityId}/redemption-codes`;
  const shut = () => new Error(redemptionWriteGaps[options.action]);
  let isAccessLost = false;
  /** Of the access context at the first look. A preview and its confirmation stand under the same rights. */
  let knownVersion: string | null = null;

  // Answers without throwing, for callers that choose between two paths. `check` asks the same,
  // also wants a token, and throws.
  const holds = () => isCurrent() && currentApiUrl() === apiUrl && !isAccessLost;

  function check(): void {
    if (!holds() || !token) throw new Error('登录账号或社群已切换，请重新进入，原记录会保留，请勿重复提交');
  }

  // The context can change while the call waits, so it's checked again on both outcomes. An answer
  // that arrives after a switch is dropped, even though the server may have acted on it.
  async function guarded<T>(call: () => Promise<T>): Promise<T> {
    check();
    const answer = await call().catch((failure: unknown) => {
      // Comes before the status is read, so a 401 that arrives after an account switch doesn't end
      // the session of the new account.
      check();
      const { status } = fieldsOf(failure);
      // Other failures leave the outcome open, so the message tells the operator to look first
      // instead of trying again.
      if (status !== 401 && status !== 403) throw new Error(LOOK_FIRST);
      // Not reset anywhere, so a link that lost access stays closed and a new one is needed.
      isAccessLost = true;
      if (status === 401) notifySessionExpiredFromExternal();
      throw new Error('登录或管理权限已变化，请重新进入');
    });
    check();
    return answer;
  }

  const get = (path: string) => guarded(() => options.request(path, { method: 'GET', ...ONCE }, token));

  async function authorize(): Promise<{ communityName: string }> {
    const access = await get(accessContextPath(communityId));
    const { contextVersion } = readMemberAccess(access);
    // The first look sets the version and later looks must match it. If the preview saw one
    // version and the confirmation sees another, access counts as lost, even when the new rights
    // would suffice.
    knownVersion ??= contextVersion;
    if (contextVersion !== knownVersion || !growthReadAccess(access, accountId, communityId, 'growth')) {
      isAccessLost = true;
      throw new Error('管理权限或当前社群已变化，请重新进入，原记录会保留');
    }
    return { communityName: textOf(recordOf(recordOf(access).currentCommunity).name) };
  }

  // Worked out anew at each call, because `holds` and `currentApiUrl` can change while the link
  // lives.
  const productionWriteAvailable = () =>
    androidRedemptionOperationProtocol === 1 &&
    runtimeConfig.appEnvironment === 'production' &&
    runtimeConfig.androidDistribution === 'domestic' &&
    apiUrl === PRODUCTION_API_BASE &&
    runtimeConfig.apiUrl === apiUrl &&
    holds();
  const writeAvailable = () => isolatedMutationPort !== undefined || productionWriteAvailable();

  function requireWrites(): void {
    if (!writeAvailable()) throw shut();
  }

  /** The path stands under `base`. */
  const post = (path: string, body: object) =>
    guarded(async () => {
      const init = { method: 'POST', body: JSON.stringify(body), ...ONCE };
      if (isolatedMutationPort) return isolatedMutationPort(base + path, init, token);
      if (!productionWriteAvailable() || !WRITE_PATH.test(path)) throw shut();
      // The stored token may have been replaced since this link was made. Without this comparison,
      // the write could go out for an account that is no longer signed in.
      if ((await loadAccessToken()) !== token) throw new Error('登录账号已切换，请重新进入，原记录会保留');
      // Loading the token was a wait, so the context and the write conditions are checked again.
      // Nothing is awaited between these checks and the request.
      check();
      requireWrites();
      return apiRequest(base + path, init, token);
    });

  return { communityId, base, holds, check, guarded, get, post, authorize, writeAvailable, requireWrites };
}
