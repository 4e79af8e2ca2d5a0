import { isSafeInteger } from '../../../core/json';
import { pagesOf } from '../../../core/paging/checkedPage';
import type { Page } from '../../../core/paging/pages';
import { is } from '../../../core/shape';

export type CountedPage<Item> = Required<Page<Item>>;

/** The frame of the very page that was asked for, also of one behind the end. Its items are still unchecked. */
export const pageFrame = (page: number, pageSize: number) =>
  is
    .record({
      items: is.readBy((items) => items),
      page: is.equal(page),
      pageSize: is.equal(pageSize),
      total: is.integer(0),
      pageCount: is.integer(1),
    })
    .where(() => isSafeInteger(page, 1) && isSafeInteger(pageSize, 1))
    .where(({ total, pageCount }) => pageCount === pagesOf(total, pageSize));

/** How many items the page must hold. */
export const itemCountOf = ({ page, pageSize, total }: Omit<Page<unknown>, 'items'>): number =>
  Math.max(0, Math.min(pageSize, total - (page - 1) * pageSize));

export const hasRepeatedId = (records: readonly { id: string }[]): boolean =>
  new Set(records.map(({ id }) => id)).size < records.length;
