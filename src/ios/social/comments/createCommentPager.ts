import { apiRequest, notifySessionExpiredFromExternal } from '../../../core/api';
import { createViewState } from '../../../core/createViewState';
import { createLatestRequest } from '../../../core/currentness/createLatestRequest';
import { withPageParams } from '../../../core/paging/pages';
import { fieldsOf } from '../../../core/request/apiError';
import { postPath } from '../socialPost';
import {
  LAST_COMMENT_PAGE,
  parseReaderCommentList,
  parseReaderCommentPage,
  type ReaderComment,
  readerCommentError,
} from './readerComments';

export interface ReaderCommentState {
  items: readonly ReaderComment[];
  total: number;
  /** These three are null unless the server has answered a page. */
  page: number | null;
  pageSize: number | null;
  pageCount: number | null;
  loading: boolean;
  loaded: boolean;
  error: string;
}

const empty: ReaderCommentState = {
  items: [],
  total: 0,
  page: null,
  pageSize: null,
  pageCount: null,
  loading: false,
  loaded: false,
  error: '',
};

export const hasLaterPage = ({ page, pageCount }: ReaderCommentState): boolean =>
  page !== null && pageCount !== null && page < Math.min(pageCount, LAST_COMMENT_PAGE);

interface CommentPagerOptions {
  token: string;
  postId: string;
  serverPaging: boolean;
  isCurrent: () => boolean;
}

/** Holds one page of a post's comments at a time, or without paging all of them. */
export function createCommentPager({ token, postId, serverPaging, isCurrent }: CommentPagerOptions) {
  const { getSnapshot, subscribe, change } = createViewState(empty);
  const reading = createLatestRequest();

  async function read(page: number, signal: AbortSignal): Promise<Partial<ReaderCommentState>> {
    const get = (path: string) =>
      apiRequest(path, { signal, retryCount: 0, suppressSessionExpiry: true }, token);
    const path = `${postPath(postId)}/comments`;
    if (serverPaging)
      return parseReaderCommentPage(await get(withPageParams(`${path}/page`, page)), postId, page);
    const items = parseReaderCommentList(await get(path), postId);
    return { items, total: items.length };
  }

  async function load(page: number): Promise<void> {
    if (!isCurrent()) return;
    const signal = reading.begin();
    const counts = () => !signal.aborted && isCurrent();
    change({ ...empty, loading: true });
    try {
      const content = await read(page, signal);
      if (counts()) change({ ...empty, ...content, loaded: true });
    } catch (error) {
      if (!counts()) return;
      change({ ...empty, error: readerCommentError(error) });
      if (fieldsOf(error).status === 401) {
        notifySessionExpiredFromExternal('登录已失效，请重新登录', 'READER_COMMENT_SESSION_EXPIRED');
      }
    }
  }

  /** Only the page that is held can be turned, and none is held while one loads. */
  function turn(shown: ReaderCommentState, step: 1 | -1): void {
    const { page } = getSnapshot();
    if (page === null || page !== shown.page) return;
    if (step === 1 ? hasLaterPage(shown) : page > 1) void load(page + step);
  }

  function open(): () => void {
    void load(1);
    return reading.abort;
  }

  return { getSnapshot, subscribe, open, turn, refresh: () => load(1) };
}
