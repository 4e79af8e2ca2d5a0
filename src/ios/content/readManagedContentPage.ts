import { apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { ensure } from '../../core/ensure';
import { withPageParams } from '../../core/paging/pages';
import { fieldsOf, isAccessRefusal } from '../../core/request/apiError';
import { accessContextPath, readMemberAccess } from '../../core/session/memberAccess';
import type { ManagedContentQuery } from '../../management/content/managedContentPage';
import { readManagedRows, validId } from './managedContentRows';

/** The operator's right to manage content is no longer confirmed. */
export class ManagedContentAccessError extends Error {}

/** Every request for content is sent once, and its caller reports an expired session. */
export const SENT_ONCE = { retryCount: 0, suppressSessionExpiry: true };

export function reportExpiry(failure: unknown, code: string): void {
  if (fieldsOf(failure).status === 401) notifySessionExpiredFromExternal('登录已失效，请重新登录', code);
}

/** The user whom an access context lets manage the community's content; null if it doesn't. */
export function contentManagerIn(context: unknown, communityId: string): string | null {
  const access = readMemberAccess(context);
  const manages = access.communityId === communityId && access.capabilities.includes('content.manage');
  return manages ? validId.read(access.userId) : null;
}

export interface ManagedContentRequest extends ManagedContentQuery {
  token: string;
  /** The user that earlier pages were read by. */
  actorId?: string;
}

/** One page of posts or comments, between two proofs that the same user may manage them. */
export async function readManagedContentPage(
  request: ManagedContentRequest,
  signal: AbortSignal,
  isCurrent: () => boolean,
) {
  const { token, communityId, kind, page, pageSize } = request;
  const isWanted = () => !signal.aborted && isCurrent();
  const check = () => ensure(isWanted(), '页面已变化，本次读取已停止');

  async function get(path: string): Promise<unknown> {
    check();
    try {
      const reply = await apiRequest(path, { ...SENT_ONCE, signal }, token);
      check();
      return reply;
    } catch (failure) {
      if (!isWanted() || !isAccessRefusal(failure)) throw failure;
      reportExpiry(failure, 'CONTENT_MANAGEMENT_SESSION_EXPIRED');
      throw new ManagedContentAccessError('内容访问权限已变化，请重新进入原社群');
    }
  }

  async function authorise(): Promise<string> {
    const userId = contentManagerIn(await get(accessContextPath(communityId)), communityId);
    if (userId && userId === (request.actorId ?? userId)) return userId;
    throw new ManagedContentAccessError('内容管理权限已变化，请重新进入原社群');
  }

  const actorId = await authorise();
  const path = `/communities/${encodeURIComponent(communityId)}/${kind}/manage/page`;
  const read = readManagedRows(await get(withPageParams(path, page, pageSize)), request);
  if ((await authorise()) !== actorId) throw new ManagedContentAccessError('登录账号已变化，本次内容不显示');
  check();
  return { ...read, actorId };
}
