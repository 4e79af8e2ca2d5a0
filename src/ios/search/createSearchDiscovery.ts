import { createViewState } from '../../core/createViewState';
import { createLatestRequest } from '../../core/currentness/createLatestRequest';
import type { Stay } from '../openScreenRequest';
import { readClearedHistory, readSearchDiscovery, type SearchDiscovery } from './searchReplies';

interface DiscoveryState {
  data: SearchDiscovery | null;
  loading: boolean;
  clearing: boolean;
  cleared: boolean;
  error: string;
}

const idle = { loading: false, clearing: false, cleared: false, error: '' };

/** The member's recent searches and everybody's popular ones. */
export function createSearchDiscovery() {
  const { getSnapshot, subscribe, change } = createViewState<DiscoveryState>({
    ...idle,
    data: null,
    loading: true,
  });
  const request = createLatestRequest();
  let stay: Stay | null = null;

  const isUsable = () => stay !== null && stay.isCurrent() && !getSnapshot().clearing;

  /** Takes the place of the running request. */
  async function run(
    phase: 'loading' | 'clearing',
    work: (stay: Stay, signal: AbortSignal) => Promise<Partial<DiscoveryState>>,
    failed: Partial<DiscoveryState>,
  ): Promise<void> {
    const own = stay;
    if (!own || !isUsable()) return;
    const signal = request.begin();
    change({ ...idle, [phase]: true });
    const next = await work(own, signal).catch(() => failed);
    if (!signal.aborted && own.isCurrent()) change({ ...idle, ...next });
  }

  function load(): void {
    void run(
      'loading',
      async ({ send }, signal) => ({
        data: readSearchDiscovery(await send('/search/discovery', { signal })),
      }),
      { data: null, error: '搜索推荐暂时无法加载，请稍后重试' },
    );
  }

  function clearHistory(): void {
    const { data } = getSnapshot();
    if (!data?.history.length) return;
    void run(
      'clearing',
      async ({ send }, signal) => {
        readClearedHistory(await send('/search/history', { method: 'DELETE', signal }));
        return { data: { ...data, history: [] }, cleared: true };
      },
      { error: '暂时无法确认清除结果，请重新加载后查看' },
    );
  }

  return {
    getSnapshot,
    subscribe,
    /** Works during this stay, until the returned function is called. */
    open(current: Stay): () => void {
      stay = current;
      load();
      return () => {
        stay = null;
        request.abort();
        change(idle);
      };
    },
    isUsable,
    load,
    clearHistory,
  };
}
