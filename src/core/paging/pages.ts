import { isSafeInteger, recordOf } from '../json';

export interface Page<T> {
  items: T[];
  total: number;
  /** The number of the page, counted from 1. */
  page: number;
  pageSize: number;
  pageCount?: number;
}

export type Identify<T> = (item: T) => string;

export const PAGE_SIZE = 10;

/** A count, perhaps written as text; 0 for anything else. An endless total would keep a list asking for ever. */
function countIn(value: unknown): number {
  const count = typeof value === 'string' ? Number(value) : value;
  return isSafeInteger(count, 0) ? count : 0;
}

/** A list endpoint answers a page or a bare list. */
export function normalizePage<T>(reply: unknown, page = 1, pageSize = PAGE_SIZE): Page<T> {
  if (Array.isArray(reply)) return { items: [...reply], total: reply.length, page, pageSize };
  const record = recordOf(reply);
  const items: T[] = Array.isArray(record.items) ? record.items : [];
  return {
    items,
    total: Math.max(items.length, countIn(record.total)),
    page: Math.max(1, countIn(record.page) || page),
    pageSize: Math.max(1, countIn(record.pageSize) || pageSize),
  };
}

export function withPageParams(path: string, page: number, pageSize = PAGE_SIZE): string {
  const join = path.includes('?') ? '&' : '?';
  return `${path}${join}page=${Math.max(1, page)}&pageSize=${Math.max(1, pageSize)}`;
}

/** Known records are replaced where they stand, new ones follow at the end. */
export function mergePageById<T>(list: readonly T[], pageItems: readonly T[], identify: Identify<T>): T[] {
  const merged = [...list];
  const places = new Map(list.map((item, place) => [identify(item), place]));
  for (const item of pageItems) {
    const id = identify(item);
    const place = places.get(id) ?? merged.length;
    merged[place] = item;
    places.set(id, place);
  }
  return merged;
}

/** The fresh first page, then what else was loaded before. */
export function refreshFirstPageById<T>(
  old: readonly T[],
  firstPage: readonly T[],
  identify: Identify<T>,
): T[] {
  const fresh = new Set(firstPage.map(identify));
  return [...firstPage, ...old.filter((item) => !fresh.has(identify(item)))];
}

export function hasNextPage(list: { items: readonly unknown[]; total: number }): boolean {
  return list.items.length < list.total;
}
