import { readEntries } from '../../core/paging/listReply';
import { withPageParams } from '../../core/paging/pages';
import { usePagedList } from '../../core/paging/usePagedList';
import { type DirectoryCommunity, readDirectoryCommunity } from './directoryCommunity';

type Read = (path: string, signal: AbortSignal) => Promise<unknown>;

/** A list of communities; it rests, with what it has, while the page may not be used. */
export function useCommunityList(path: string, read: Read, isReady: boolean) {
  const list = usePagedList<DirectoryCommunity>({
    scopeKey: path,
    identify: ({ id }) => id,
    paused: !isReady,
    loadPage: async (page, pageSize, signal) =>
      readEntries(await read(withPageParams(path, page, pageSize), signal), readDirectoryCommunity),
  });
  // The first load begins only after the page is drawn; until then it mustn't look empty.
  return { ...list, loading: list.loading || !(list.loaded || list.error) };
}
