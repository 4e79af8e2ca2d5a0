import { createViewState } from '../../core/createViewState';
import { recordOf } from '../../core/json';
import { mergePageById, PAGE_SIZE, withPageParams } from '../../core/paging/pages';
import type { ApiRequestOptions } from '../../core/request/apiClient';
import { scopedRequest } from '../../core/request/scopedRequest';
import { type BlockedUser, readBlockedUsers, readBlockedUsersPage } from './blockedUsers';

export interface BlockedUsersOptions {
  /** Whether account and session are still those that the client was made for. */
  current: () => boolean;
  /** Sends with the member's token. */
  request: (path: string, options?: ApiRequestOptions) => Promise<unknown>;
  expireSession: () => void;
}

export interface BlockedUsersState {
  items: readonly BlockedUser[];
  total: number;
  /** The last page loaded, 0 before the first. */
  page: number;
  hasMore: boolean;
  loading: boolean;
  /** The member whose unblocking is being asked about or sent. */
  busyUserId: string;
  /** The member whose unblocking has no known outcome. Nobody else is unblocked until a refresh settles it. */
  unknownUserId: string;
  message: string;
  error: string;
}

const NO_ITEMS = { items: [], page: 0, hasMore: false };

/** The list of blocked members. A block counts as lifted when the reply and the whole list both say so. */
export function createAndroidBlockedUsersClient({ current, request, expireSession }: BlockedUsersOptions) {
  const { getSnapshot, subscribe, change } = createViewState<BlockedUsersState>({
    ...NO_ITEMS,
    total: 0,
    loading: false,
    busyUserId: '',
    unknownUserId: '',
    message: '',
    error: '',
  });
  let isDisposed = false;
  let isActive = true;
  /** The one load, question or write under way. It's aborted when the app comes or goes. */
  let running: { controller: AbortController; isWriting: boolean } | null = null;

  const holds = (signal?: AbortSignal) => !isDisposed && isActive && current() && !signal?.aborted;
  function check(signal?: AbortSignal): void {
    if (!holds(signal)) throw new Error('页面已变化');
  }
  const send = scopedRequest(
    { request, check, onSessionExpired: expireSession },
    { retryCount: 0, cache: 'no-store' },
  );

  function begin() {
    running = { controller: new AbortController(), isWriting: false };
    return { operation: running, signal: running.controller.signal };
  }

  function end(signal: AbortSignal, outcome?: Partial<BlockedUsersState>): void {
    if (!holds(signal)) return;
    running = null;
    change({ ...outcome, loading: false, busyUserId: '' });
  }

  async function isBlocked(id: string, signal: AbortSignal): Promise<boolean> {
    const all = readBlockedUsers(await send('/me/blocked-users', { signal }));
    return all.some(({ userId }) => userId === id);
  }

  async function readPage(page: number, signal: AbortSignal): Promise<Partial<BlockedUsersState>> {
    const reply = await send(withPageParams('/me/blocked-users/page', page), { signal });
    const { items, total } = readBlockedUsersPage(reply, page);
    const merged = mergePageById(page === 1 ? [] : getSnapshot().items, items, ({ userId }) => userId);
    return { items: merged, page, total, hasMore: page * PAGE_SIZE < total };
  }

  async function load(page: number): Promise<void> {
    const { hasMore, unknownUserId } = getSnapshot();
    if (!holds() || running || (page > 1 && (!hasMore || unknownUserId))) return;
    const { signal } = begin();
    change({ ...(page === 1 && NO_ITEMS), loading: true, error: '' });
    try {
      if (unknownUserId) {
        const message = (await isBlocked(unknownUserId, signal))
          ? '已核对，仍在屏蔽名单中；如需解除，请重新确认。'
          : '已核对，已解除屏蔽。';
        check(signal);
        change({ unknownUserId: '', message });
      }
      end(signal, await readPage(page, signal));
    } catch {
      end(signal, { error: '屏蔽名单加载失败，请刷新后重试。' });
    }
  }

  async function unblock(userId: string, signal: AbortSignal): Promise<void> {
    try {
      const reply = await send(`/users/${encodeURIComponent(userId)}/block`, { method: 'DELETE', signal });
      if (recordOf(reply).blocked !== false || (await isBlocked(userId, signal))) {
        throw new Error('解除结果尚未确认');
      }
      check(signal);
    } catch {
      return end(signal, {
        unknownUserId: userId,
        message: '解除结果尚未确认，请刷新名单核对，勿重复操作。',
      });
    }
    change({ ...NO_ITEMS, message: '已解除屏蔽。' });
    end(signal, await readPage(1, signal).catch(() => ({ error: '解除已确认，名单加载失败，请刷新。' })));
  }

  /** Holds the list still while the member is asked. Only the first answer counts. */
  function prepareUnblock(userId: string) {
    const { items, error, unknownUserId } = getSnapshot();
    if (!holds() || running || error || unknownUserId || !items.some((item) => item.userId === userId))
      return;
    const { operation, signal } = begin();
    change({ busyUserId: userId, message: '' });
    const isUnanswered = () => holds(signal) && running === operation && !operation.isWriting;
    return {
      cancel(): void {
        if (isUnanswered()) end(signal);
      },
      async confirm(): Promise<void> {
        if (!isUnanswered()) return;
        operation.isWriting = true;
        await unblock(userId, signal);
      },
    };
  }

  function setActive(active: boolean): void {
    if (isDisposed || active === isActive) return;
    isActive = active;
    const { busyUserId, unknownUserId } = getSnapshot();
    const cutShort = running?.isWriting ? busyUserId : unknownUserId;
    running?.controller.abort();
    running = null;
    change({ ...NO_ITEMS, loading: false, busyUserId: '', unknownUserId: cutShort });
    if (active) void load(1);
  }

  return {
    snapshot: getSnapshot,
    /** What changes in the background is heard of with the first change after the return. */
    subscribe: (listener: (state: BlockedUsersState) => void) =>
      subscribe(() => {
        if (holds()) listener(getSnapshot());
      }),
    refresh: () => load(1),
    loadMore: () => load(getSnapshot().page + 1),
    prepareUnblock,
    setActive,
    dispose(): void {
      isDisposed = true;
      running?.controller.abort();
      running = null;
    },
  };
}
