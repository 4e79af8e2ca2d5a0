import { createViewState } from '../../core/createViewState';
import { createLatestRequest } from '../../core/currentness/createLatestRequest';
import { UserInputError } from '../../core/messages/inputErrors';
import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import type { ApiRequest } from '../../core/request/apiClient';
import { RANKING_PAGE_SIZE, type RankingKind, type RankingPage, readRankingPage } from './rankingPage';

export interface RankingsState {
  kind: RankingKind;
  /** The last page, with the entries of all pages so far. */
  ranking: RankingPage | null;
  isRefreshing: boolean;
  isLoadingMore: boolean;
  error: string;
  /** Why there are no more entries than these. */
  moreError: string;
  /** The community that is being opened. */
  entering: string | null;
}

/** The rankings page by page. All pages of one reading are of the same days. */
export function createCommunityRankings(request: ApiRequest) {
  const { getSnapshot, subscribe, change } = createViewState<RankingsState>({
    kind: 'active',
    ranking: null,
    isRefreshing: true,
    isLoadingMore: false,
    error: '',
    moreError: '',
    entering: null,
  });
  let token = '';
  const reading = createLatestRequest();

  /** Adds a page to those before; without any it begins a new ranking. */
  async function load(before: RankingPage | null): Promise<void> {
    const signal = reading.signal();
    const { kind } = getSnapshot();
    const page = (before?.page ?? 0) + 1;
    const path = `/communities/rankings?kind=${kind}&page=${page}&pageSize=${RANKING_PAGE_SIZE}`;
    const window = before ? `&windowEnd=${encodeURIComponent(before.windowEnd)}` : '';
    let next: Partial<RankingsState>;
    try {
      const reply = await request(path + window, { signal }, token);
      const ranking = readRankingPage(reply, kind, page, before?.windowEnd);
      next = { ranking: before ? joined(before, ranking) : ranking };
    } catch (error) {
      next = before
        ? { moreError: mobileErrorMessage(error, '排行榜加载失败，请刷新后重试') }
        : { error: mobileErrorMessage(error, '排行榜暂时无法加载') };
    }
    if (!signal.aborted) change({ ...next, isRefreshing: false, isLoadingMore: false });
  }

  /** Begins the ranking anew, with the latest days. */
  function begin(kind: RankingKind): void {
    reading.begin();
    change({ kind, ranking: null, isRefreshing: true, isLoadingMore: false, error: '', moreError: '' });
    void load(null);
  }

  return {
    getSnapshot,
    subscribe,
    /** Reads for this session until the returned function is called. */
    open(sessionToken: string): () => void {
      token = sessionToken;
      begin(getSnapshot().kind);
      return reading.abort;
    },
    refresh: () => begin(getSnapshot().kind),
    choose(kind: RankingKind): void {
      if (kind !== getSnapshot().kind) begin(kind);
    },

    loadMore(): void {
      const { ranking, isLoadingMore } = getSnapshot();
      if (!ranking || isLoadingMore || ranking.page >= ranking.pageCount) return;
      change({ isLoadingMore: true, moreError: '' });
      void load(ranking);
    },

    /** One's own community has to be selected first; `show` follows unless the member has moved on. */
    async enter(communityId: string, show: () => void, select?: () => Promise<boolean>): Promise<void> {
      if (getSnapshot().entering !== null) return;
      const signal = reading.signal();
      change({ entering: communityId, error: '', moreError: '' });
      let error = '';
      try {
        if (select && !(await select())) throw new UserInputError('社群切换失败，请重试');
        if (!signal.aborted) show();
      } catch (failure) {
        error = mobileErrorMessage(failure, '社群暂时无法打开');
      }
      change({ entering: null, ...(!signal.aborted && { error }) });
    },
  };
}

function joined(before: RankingPage, next: RankingPage): RankingPage {
  const known = new Set(before.entries.map(({ id }) => id));
  if (next.total !== before.total || next.entries.some(({ id }) => known.has(id))) {
    throw new UserInputError('排行榜内容已更新，请刷新后查看');
  }
  return { ...next, entries: [...before.entries, ...next.entries] };
}
