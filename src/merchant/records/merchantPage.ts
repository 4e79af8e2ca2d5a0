import { isSafeInteger } from '../../core/json';
import { is } from '../../core/shape';
import { MAX_ROWS, merchantDataError } from './merchantFields';

export interface MerchantPage<Item = unknown> {
  items: Item[];
  total: number;
  page: number;
  pageSize: number;
  pagination: 'local' | 'server';
}

const PAGE_SIZES = [10, 20, 50];

/** Cuts a whole list on the phone, or checks the server's own page. The items aren't read. */
export function merchantPage<Item>(body: readonly Item[], page: number, pageSize: number): MerchantPage<Item>;
export function merchantPage(body: unknown, page: number, pageSize: number): MerchantPage;
export function merchantPage(body: unknown, page: number, pageSize: number): MerchantPage {
  if (!isSafeInteger(page, 1) || !PAGE_SIZES.includes(pageSize)) throw merchantDataError();
  if (Array.isArray(body)) {
    if (body.length > MAX_ROWS) throw merchantDataError();
    const items = body.slice((page - 1) * pageSize, page * pageSize);
    return { items, total: body.length, page, pageSize, pagination: 'local' };
  }
  const served = is
    .record({
      items: is.list(is.unknown, 0, pageSize),
      total: is.integer(),
      page: is.equal(page),
      pageSize: is.equal(pageSize),
    })
    .where(({ items, total }) => total >= items.length);
  return { ...served.require(body, merchantDataError), pagination: 'server' };
}
