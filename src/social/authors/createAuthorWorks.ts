import { isUuidText } from '../../core/ids';
import { userFacingError } from '../../core/messages/userFacing';
import { mergePageById, PAGE_SIZE } from '../../core/paging/pages';
import type { ApiRequest } from '../../core/request/apiClient';
import { fieldsOf } from '../../core/request/apiError';
import { createListeners } from '../../platform/listeners';
import { type AuthorWork, type AuthorWorkFilter, checkedAuthorWorks } from './authorWorks';

export interface AuthorWorksPorts {
  token: string;
  authorId: string;
  request: ApiRequest;
  onSessionExpired: () => void;
}

export interface AuthorWorksList {
  items: readonly AuthorWork[];
  /** 0 before the first load. */
  page: number;
  pageCount: number;
  pageSize: number;
  total: number;
  loaded: boolean;
  loading: boolean;
  refreshing: boolean;
  error: string;
  /** The page asked for last, which a retry asks for again. */
  failedPage: number;
}

const unread: AuthorWorksList = {
  items: [],
  page: 0,
  pageCount: 1,
  pageSize: PAGE_SIZE,
  total: 0,
  loaded: false,
  loading: false,
  refreshing: false,
  error: '',
  failedPage: 1,
};

function failureText(error: unknown): string {
  const { status } = fieldsOf(error);
  if (status === 404) return '作者作品暂不可见，请稍后重试';
  if (status === 403) return '暂时无法查看这位作者的作品';
  return userFacingError(error, '作者作品加载失败，请重试', { operation: 'read' });
}

/** The works of one author, a list for each filter. It reads between `open` and `close`, one page at a time. */
export function createAuthorWorks({ token, authorId, request, onSessionExpired }: AuthorWorksPorts) {
  const changes = createListeners<void>();
  const lists = new Map<AuthorWorkFilter, AuthorWorksList>();
  let state = { filter: 'all' as AuthorWorkFilter, ...unread };
  let running: AbortController | null = null;
  let isCurrent = () => false;

  function change(next: Partial<AuthorWorksList>): void {
    state = { ...state, ...next };
    changes.emit();
  }

  function stop(): void {
    if (!running) return;
    running.abort();
    running = null;
    change({ loading: false, refreshing: false });
  }

  async function load(page: number, refreshing = false): Promise<void> {
    if (!isCurrent() || running) return;
    if (!token || !isUuidText(authorId)) {
      change({ error: '作者信息不完整，请返回后重试' });
      return;
    }
    const own = new AbortController();
    running = own;
    const isWanted = () => running === own && isCurrent();
    const { filter, pageSize } = state;
    change({ loading: true, refreshing, error: '', failedPage: page });

    const type = filter === 'all' ? '' : `&subjectType=${filter}`;
    const path = `/search/people/${encodeURIComponent(authorId)}/works?page=${page}&pageSize=${pageSize}${type}`;
    let next: Partial<AuthorWorksList>;
    try {
      const options = { signal: own.signal, retryCount: 0, suppressSessionExpiry: true };
      const { items, ...place } = checkedAuthorWorks(
        await request(path, options, token),
        authorId,
        filter,
        page,
      );
      if (!isWanted()) return;
      const known = page > 1 && place.page === page ? state.items : [];
      next = { ...place, items: mergePageById(known, items, (work) => work.submissionId), loaded: true };
    } catch (error) {
      if (!isWanted()) return;
      next = { error: failureText(error) };
      if (fieldsOf(error).status === 401) onSessionExpired();
    }
    running = null;
    change({ ...next, loading: false, refreshing: false });
  }

  return {
    getState: () => state,
    listen: changes.add,
    /** Reads from now on, as long as the check holds; a list that is there already stays as it is. */
    open(check: () => boolean): void {
      isCurrent = check;
      if (!state.loaded) void load(1);
    },
    close: stop,
    select(filter: AuthorWorkFilter): void {
      if (!isCurrent() || filter === state.filter) return;
      stop();
      const { filter: left, ...list } = state;
      lists.set(left, list);
      state = { filter, ...(lists.get(filter) ?? unread) };
      changes.emit();
      if (!state.loaded) void load(1);
    },
    loadMore(): void {
      if (state.loaded && state.page < state.pageCount) void load(state.page + 1);
    },
    refresh(): void {
      if (!isCurrent()) return;
      stop();
      void load(1, true);
    },
    retry: () => void load(state.failedPage, state.failedPage === 1 && state.loaded),
  };
}
