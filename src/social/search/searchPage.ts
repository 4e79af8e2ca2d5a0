import { nativeEntityId } from '../../core/ids';
import { isRecord, isSafeInteger } from '../../core/json';
import { type Page, PAGE_SIZE } from '../../core/paging/pages';

export const searchTabs = [
  { value: 'all', label: '全部' },
  { value: 'post', label: '图文' },
  { value: 'activity', label: '活动' },
  { value: 'course', label: '课程' },
  { value: 'community', label: '社群' },
  { value: 'user', label: '用户' },
] as const;

export type SearchTab = (typeof searchTabs)[number]['value'];
export type SearchKind = Exclude<SearchTab, 'all'>;

export const searchLabel = (tab: SearchTab): string =>
  searchTabs.find(({ value }) => value === tab)?.label ?? '';

export interface SearchResult {
  kind: SearchKind;
  id: string;
  title: string;
  excerpt: string;
}

export interface SearchQuestion {
  query: string;
  tab: SearchTab;
  page: number;
}

const unreadable = () => new Error('搜索结果未能正确读取，请重试');

const isKind = (value: unknown): value is SearchKind =>
  value !== 'all' && searchTabs.some((tab) => tab.value === value);

/** The reply has to repeat the question; one result that can't be read spoils the whole page. */
export function readSearchPage(reply: unknown, { query, tab, page }: SearchQuestion): Page<SearchResult> {
  if (
    !isRecord(reply) ||
    reply.query !== query ||
    reply.type !== tab ||
    reply.page !== page ||
    reply.pageSize !== PAGE_SIZE ||
    !Array.isArray(reply.items) ||
    !isSafeInteger(reply.total, reply.items.length)
  ) {
    throw unreadable();
  }
  return { items: reply.items.map(readResult), total: reply.total, page, pageSize: PAGE_SIZE };
}

function readResult(value: unknown): SearchResult {
  if (!isRecord(value)) throw unreadable();
  const { kind, id, title, excerpt } = value;
  if (!isKind(kind) || typeof title !== 'string' || typeof excerpt !== 'string') throw unreadable();
  return { kind, id: nativeEntityId(id), title, excerpt };
}
