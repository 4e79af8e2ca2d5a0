/*
 * Loads one list of managed content page by page, and remembers the reader and the page of each
 * record beside the view state. Page 1 sets the total and empties the map; later pages are
 * measured against both, so reading has to begin with page 1. A page that arrives after the caller
 * has moved on is returned without touching any of this.
 */
import { createViewState } from '../../core/createViewState';
import { ensure } from '../../core/ensure';
import type { ManagedContentRow } from './managedContentRows';
import {
  ManagedContentAccessError,
  type ManagedContentRequest,
  readManagedContentPage,
} from './readManagedContentPage';

interface PagesState {
  actorId?: string;
  denied: boolean;
  /** What the last action or query found. */
  observed: string;
  selected: ManagedContentRow | null;
}

/** What is known of one list during one visit: who reads it, and which page each record came from. */
export function createContentPages(list: Pick<ManagedContentRequest, 'token' | 'communityId' | 'kind'>) {
  const view = createViewState<PagesState>({ denied: false, observed: '', selected: null });
  const sourcePages = new Map<string, number>();
  let firstTotal = 0;

  async function loadPage(page: number, pageSize: number, signal: AbortSignal, isCurrent: () => boolean) {
    try {
      const { actorId } = view.getSnapshot();
      const read = await readManagedContentPage({ ...list, page, pageSize, actorId }, signal, isCurrent);
      if (!isCurrent()) return read;
      if (page === 1) {
        firstTotal = read.total;
        sourcePages.clear();
      }
      // With a total of 45 from page 1, a page 2 that says 46, or that repeats an id already in
      // the map, throws before anything of it is stored.
      ensure(
        read.total === firstTotal && !read.items.some(({ id }) => sourcePages.has(id)),
        '内容分页已变化，请刷新后继续读取',
      );
      for (const { id } of read.items) sourcePages.set(id, page);
      view.change({ actorId: read.actorId, denied: false });
      return read;
    } catch (failure) {
      if (isCurrent() && failure instanceof ManagedContentAccessError) view.change({ denied: true });
      throw failure;
    }
  }

  return { ...view, sourcePages, loadPage };
}
