/*
 * Holds the state of the comment pages and decides which answers may still change it. A load
 * empties the list, asks the client, and then puts in either the page or an error. Loads and reply
 * checks have separate requests: a load ends a running check, but a check leaves the load and the
 * visible state alone. The function that open returns aborts both.
 */
import { createViewState } from '../../../core/createViewState';
import { createLatestRequest } from '../../../core/currentness/createLatestRequest';
import type { Lease } from '../../../core/currentness/useLease';
import { labelFor } from '../../../core/labels';
import { UserInputError } from '../../../core/messages/inputErrors';
import { PAGE_SIZE } from '../../../core/paging/pages';
import { fieldsOf } from '../../../core/request/apiError';
import type { ReaderCommentsClient } from './createAndroidReaderCommentsClient';
import type { ReaderCommentPage } from './readerCommentPage';

/**
 * Outside 'ready' the list is empty and the counts are placeholders, so they must not be read as
 * facts about the post.
 */
export interface ReaderCommentsState extends ReaderCommentPage {
  status: 'disabled' | 'loading' | 'ready' | 'error' | 'suspended';
  error: string;
}

/**
 * Keyed by the status of the failed request. A failure with another status, or with none, gets the
 * general sentence in load.
 */
const FAILURES = {
  401: '登录已过期，请重新登录后查看评论。',
  403: '当前无权查看评论，请返回并核对社群权限。',
  404: '这篇内容已不可用，请返回列表。',
  409: '评论列表已变化，请重新加载。',
};

const empty = (status: ReaderCommentsState['status']): ReaderCommentsState => ({
  status,
  items: [],
  total: 0,
  page: 1,
  pageSize: PAGE_SIZE,
  pageCount: 1,
  error: '',
});

/** A post's comments, one numbered page at a time, for one stay in the foreground. Without a client they are off. */
export function createReaderComments(client: ReaderCommentsClient | null, { active, isCurrent }: Lease) {
  const first = active ? 'loading' : 'suspended';
  const { getSnapshot, subscribe, change } = createViewState(empty(client ? first : 'disabled'));
  const loading = createLatestRequest();
  const checking = createLatestRequest();

  async function load(page: number): Promise<void> {
    if (!client || !isCurrent()) return;
    // A check that is still running would speak for a list about to be replaced.
    checking.abort();
    const signal = loading.begin();
    change({ ...empty('loading'), page });
    // Both outcomes become a complete state, so nothing of the earlier page is left over. The
    // number in the answer replaces the one asked for: asking for page 7 of 3 ends with page 3 in
    // the state.
    const next = await client.page(page, PAGE_SIZE, signal).then(
      (read) => ({ ...empty('ready'), ...read }),
      (error: unknown) => ({
        ...empty('error'),
        error: labelFor(FAILURES, String(fieldsOf(error).status), '评论暂时无法加载，请重试。'),
      }),
    );
    // A late result must not overwrite what a newer load, or the end of the stay, has left behind.
    if (!signal.aborted && isCurrent()) change(next);
  }

  return {
    getSnapshot,
    subscribe,
    open(): () => void {
      void load(1);
      return () => {
        loading.abort();
        checking.abort();
      };
    },
    refresh: () => void load(1),
    refreshCurrent: () => void load(getSnapshot().page),
    go(page: number): void {
      const { status, pageCount } = getSnapshot();
      // The page count is real only in 'ready', which also keeps a second press from starting
      // another load while one is running.
      if (status === 'ready' && page >= 1 && page <= pageCount) void load(page);
    },
    /** Whether the comment still stands on the page where it was chosen. Any load meanwhile voids the answer. */
    async checkReplyTarget(commentId: string, page: number, signal: AbortSignal): Promise<boolean> {
      const changed = () => new UserInputError('评论信息已变化，请刷新后再回复。');
      if (!client || !isCurrent() || signal.aborted) throw changed();
      const own = checking.begin();
      // Ties the caller's signal to this check. Once the check has ended by abort, the shared
      // request is left alone.
      const abort = () => {
        if (!own.aborted) checking.abort();
      };
      signal.addEventListener('abort', abort);
      // A failure after an abort is reported as a change in the comments. Other failures pass
      // through untouched, because the sender reads their status.
      const { items } = await client
        .page(page, PAGE_SIZE, own)
        .catch((error: unknown) => Promise.reject(own.aborted ? changed() : error))
        .finally(() => signal.removeEventListener('abort', abort));
      if (own.aborted || !isCurrent()) throw changed();
      return items.some(({ id }) => id === commentId);
    },
  };
}
