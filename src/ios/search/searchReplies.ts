import { isRecord } from '../../core/json';
import { type Checked, is } from '../../core/shape';
import { detailScreens } from '../../social/plaza/plazaItem';
import { MAX_QUERY_LENGTH } from '../../social/search/createSearch';

export const resultScreens = { ...detailScreens, community: 'community', user: 'author' } as const;

export const isSearchTerm = (text: string): boolean =>
  text.length <= MAX_QUERY_LENGTH && text.trim().length >= 2;

const unreadable = () => new Error('搜索结果未能正确读取，请重试');

const results = is.list(
  is.record({
    kind: is.keyOf(resultScreens),
    id: is.matching(/^[\w-]{1,160}$/),
    title: is.string,
    excerpt: is.string,
  }),
);

/** The page's numbers are for the paged list to check. */
export function readSearchResults(reply: unknown) {
  if (!isRecord(reply)) throw unreadable();
  return { ...reply, items: results.require(reply.items, unreadable) };
}

const term = is.string.where(isSearchTerm);
const discovery = is.record({
  history: is.list(term),
  popular: is.list(is.record({ query: term, searchCount: is.integer(0) })),
});

export type SearchDiscovery = Checked<typeof discovery>;

export const readSearchDiscovery = (reply: unknown): SearchDiscovery => discovery.require(reply, unreadable);

export const readClearedHistory = (reply: unknown) =>
  is.record({ cleared: is.equal(true), count: is.integer(0) }).require(reply, unreadable);
