import { areDistinct } from '../areDistinct';
import { isRecord, isSafeInteger } from '../json';
import { type Identify, normalizePage, type Page } from './pages';

/**
 * How strictly a reply is taken. "exact" also takes a bare list and lets counts be absent; "clamp" wants
 * every count, and answers a page beyond the end with the last one.
 */
export type PagePolicy = 'exact' | 'clamp';

export const pagesOf = (total: number, pageSize: number) => Math.max(1, Math.ceil(total / pageSize));

/** How many items a page of a counted list must hold. */
export const itemCountOf = ({ page, pageSize, total }: Omit<Page<unknown>, 'items'>): number =>
  Math.max(0, Math.min(pageSize, total - (page - 1) * pageSize));

export function followsPolicy(reply: unknown, page: number, pageSize: number, policy: PagePolicy): boolean {
  if (Array.isArray(reply)) return policy === 'exact';
  if (!isRecord(reply) || !Array.isArray(reply.items)) return false;
  const { items, total } = reply;
  if (policy === 'exact') {
    return (
      (reply.page === undefined || reply.page === page) &&
      (total === undefined || isSafeInteger(total, items.length)) &&
      (reply.pageSize === undefined || isSafeInteger(reply.pageSize, 1))
    );
  }
  if (!isSafeInteger(total, 0)) return false;
  const pageCount = pagesOf(total, pageSize);
  const answered = Math.min(page, pageCount);
  return (
    reply.pageSize === pageSize &&
    reply.pageCount === pageCount &&
    reply.page === answered &&
    items.length === Math.min(pageSize, total - (answered - 1) * pageSize)
  );
}

/** The reply as a page, or a refusal: nothing of a reply that doesn't fit is used. */
export function checkedPage<T>(
  reply: unknown,
  page: number,
  pageSize: number,
  identify: Identify<T>,
  policy: PagePolicy,
): Page<T> {
  if (!followsPolicy(reply, page, pageSize, policy)) throw new Error('列表数据未能正确读取，请重试');
  const checked = normalizePage<T>(reply, page, pageSize);
  const ids = checked.items.map((item): unknown => identify(item));
  if (policy === 'clamp' && !areDistinct(ids)) throw new Error('列表数据未能正确读取，请重试');
  if (!ids.every((id) => typeof id === 'string' && id !== '')) {
    throw new Error('列表内容未能正确读取，请重试');
  }
  return checked;
}
