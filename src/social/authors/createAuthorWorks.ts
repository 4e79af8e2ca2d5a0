import { createViewState } from '../../core/createViewState';
import { createLatestRequest } from '../../core/currentness/createLatestRequest';
import { isUuidText } from '../../core/ids';
import { userFacingError } from '../../core/messages/userFacing';
import { mergePageById, PAGE_SIZE } from '../../core/paging/pages';
import type { ApiRequest } from '../../core/request/apiClient';
import { fieldsOf } from '../../core/request/apiError';
import { type AuthorWork, type AuthorWorkFilter, checkedAuthorWorks } from './authorWorks';

export interface AuthorWorksPorts {
  token: string;
  authorId: string;
  request: ApiRequest;
  onSessionExpired: () => void;
}

export interface AuthorWorksList {
  items: readonly AuthorWork[];
  /** The last page read, or 0 before the first. */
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

export interface AuthorWorksState extends AuthorWorksList {
  filter: AuthorWorkFilter;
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

/** The works of one author, a list for each filter. It reads while it's open, one page at a time. */
export function createAuthorWorks({ token, authorId, request, onSessionExpired }: AuthorWorksPorts) {
  const { getSnapshot, subscribe, change } = createViewState<AuthorWorksState>({ filter: 'all', ...unread });
  const lists = new Map<AuthorWorkFilter, AuthorWorksList>();
  const reading = createLatestRequest();
  let isCurrent = () => false;

  function stop(): void {
    reading.abort();
    if (getSnapshot().loading) change({ loading: false, refreshing: false });
  }

  async function load(page: number, refreshing = false): Promise<void> {
    const { filter, pageSize, loading } = getSnapshot();
    if (!isCurrent() || loading) return;
    if (!token || !isUuidText(authorId)) {
      change({ error: '作者信息不完整，请返回后重试' });
      return;
    }
    const signal = reading.begin();
    const isWanted = () => !signal.aborted && isCurrent();
    change({ loading: true, refreshing, error: '', failedPage: page });

    const type = filter === 'all' ? '' : `&subjectType=${filter}`;
    const path = `/search/people/${encodeURIComponent(authorId)}/works?page=${page}&pageSize=${pageSize}${type}`;
    let next: Partial<AuthorWorksList>;
    try {
      const reply = await request(path, { signal, retryCount: 0, suppressSessionExpiry: true }, token);
      const { items, ...place } = checkedAuthorWorks(reply, authorId, filter, page);
      if (!isWanted()) return;
      const known = page > 1 && place.page === page ? getSnapshot().items : [];
      next = { ...place, items: mergePageById(known, items, (work) => work.submissionId), loaded: true };
    } catch (error) {
      if (!isWanted()) return;
      next = { error: failureText(error) };
      if (fieldsOf(error).status === 401) onSessionExpired();
    }
    change({ ...next, loading: false, refreshing: false });
  }

  return {
    getSnapshot,
    subscribe,
    /** Reads as long as the check holds, until the returned function is called. What is there stays as it is. */
    open(check: () => boolean): () => void {
      isCurrent = check;
      if (!getSnapshot().loaded) void load(1);
      return stop;
    },
    select(filter: AuthorWorkFilter): void {
      if (!isCurrent() || filter === getSnapshot().filter) return;
      stop();
      lists.set(getSnapshot().filter, getSnapshot());
      change({ ...(lists.get(filter) ?? unread), filter });
      if (!getSnapshot().loaded) void load(1);
    },
    loadMore(): void {
      const { loaded, page, pageCount } = getSnapshot();
      if (loaded && page < pageCount) void load(page + 1);
    },
    refresh(): void {
      if (!isCurrent()) return;
      stop();
      void load(1, true);
    },
    retry(): void {
      const { failedPage, loaded } = getSnapshot();
      void load(failedPage, failedPage === 1 && loaded);
    },
  };
}
