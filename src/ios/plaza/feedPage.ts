import { recordOf } from '../../core/json';
import { hasNextPage, normalizePage, type Page } from '../../core/paging/pages';
import { textOf } from '../../core/text';
import { FEED_PAGE_SIZE } from '../../social/plaza/plazaFilters';
import { type PlazaItem, readPlazaItem } from '../../social/plaza/plazaItem';

/** An entry of the plaza with what only these rows show. Each of the texts may be empty. */
export interface FeedItem extends PlazaItem {
  href: string;
  coverUrl: string;
  publishedAt: string;
  communityAvatarUrl: string;
}

/** Its `page` is 0 until one has been loaded. */
export type FeedPage = Page<FeedItem>;

export const emptyFeedPage: FeedPage = { items: [], page: 0, pageSize: FEED_PAGE_SIZE, total: 0 };

export const submissionIdOf = ({ submissionId }: FeedItem) => submissionId;

/** Entries that were left out never fill the total, so the page's number has to end the list as well. */
export const feedHasMore = (feed: FeedPage): boolean =>
  hasNextPage(feed) && feed.page * feed.pageSize < feed.total;

function readFeedItem(value: unknown): FeedItem | null {
  const item = readPlazaItem(value);
  const { href, coverUrl, publishedAt, community } = recordOf(value);
  return (
    item && {
      ...item,
      href: textOf(href),
      coverUrl: textOf(coverUrl),
      publishedAt: textOf(publishedAt),
      communityAvatarUrl: textOf(recordOf(community).avatarUrl),
    }
  );
}

/** Takes any reply, and leaves out the entries that no row could show. */
export function readFeedPage(reply: unknown, page: number): FeedPage {
  const list = normalizePage<unknown>(reply, page, FEED_PAGE_SIZE);
  return { ...list, items: list.items.map(readFeedItem).filter((item) => item !== null) };
}

export function readAskedFeedPage(reply: unknown, page: number): FeedPage {
  const { items, page: answered } = recordOf(reply);
  if (!Array.isArray(items) || answered !== page) throw new Error('内容分页异常，请重试');
  return readFeedPage(reply, page);
}
