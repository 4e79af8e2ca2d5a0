import { nativeEntityId } from '../../core/ids';
import { parseJsonRecord, recordOf } from '../../core/json';
import type { ApiRequest } from '../../core/request/apiClient';
import type { ClientContext } from '../../core/request/scopedRequest';
import { startTimeLimit } from '../../core/request/timeLimit';
import { isBareHttps, parseUrl } from '../../core/url';
import { systemClock } from '../../platform/clock';
import type { Http } from '../../platform/ports';
import { settingsVersion } from './settingsSnapshot';

const TIME_LIMIT_MS = 15_000;
const UNCONFIRMED = '保存结果尚未确认，请核对原社群设置';
const PRECONDITION_REQUIRED = 'COMMUNITY_SETTINGS_PRECONDITION_REQUIRED';

/** The only refusals that prove that nothing was saved. */
export const isDefiniteRefusal = (status: unknown, code: unknown): boolean =>
  (status === 409 && code === 'COMMUNITY_SETTINGS_CONFLICT') ||
  (status === 428 && code === PRECONDITION_REQUIRED);

const gone = () => new Error('账号或页面已变化，请重新进入');
const refusal = (message: string, status: number, code: unknown) =>
  Object.assign(new Error(message), { status, code });

interface TransportOptions extends Omit<ClientContext, 'token'> {
  apiUrl: string;
  communityId: string;
  fetch: Http['fetch'];
}

/** Sends a change of the settings by itself, once and only with a version. Every other request is handed on. */
export function createCommunitySettingsTransport(options: TransportOptions): ApiRequest {
  const { apiUrl, request, fetch, isCurrent, onSessionExpired } = options;
  const settingsPath = `/communities/${nativeEntityId(options.communityId)}/settings`;
  const base = parseUrl(apiUrl);
  if (!base || base.search || !isBareHttps(apiUrl)) throw new Error('社群设置服务地址不可用');
  const target = base.href.replace(/\/$/, '') + settingsPath;

  return async (path, given, token) => {
    const { method = 'GET', body, signal } = given ?? {};
    if (path !== settingsPath || method === 'GET') return request(path, given, token);
    if (!isCurrent() || signal?.aborted || !token) throw gone();
    if (method !== 'PATCH' || !settingsVersion.read(parseJsonRecord(body)?.expectedSettingsVersion)) {
      throw refusal('请先读取原社群设置版本，再确认保存', 428, PRECONDITION_REQUIRED);
    }

    const limit = startTimeLimit(systemClock, TIME_LIMIT_MS, signal);
    try {
      const headers = { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` };
      const response = await limit.within(() =>
        fetch(target, {
          method,
          headers,
          body,
          credentials: 'omit',
          redirect: 'error',
          cache: 'no-store',
          signal: limit.signal,
        }),
      );
      const reply = parseJsonRecord(await limit.within(() => response.text()).catch(() => null));
      if (!isCurrent() || limit.endedBy()) throw gone();
      if (response.ok && reply) return reply;
      if (response.ok) throw new Error(UNCONFIRMED);

      const { status } = response;
      const { code } = recordOf(reply?.error);
      if (status === 401) onSessionExpired?.();
      throw refusal(UNCONFIRMED, status, isDefiniteRefusal(status, code) ? code : null);
    } finally {
      limit.release();
    }
  };
}
