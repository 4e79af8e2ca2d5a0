import { isSafeInteger } from '../../../core/json';
import { pagesOf } from '../../../core/paging/checkedPage';
import type { Page } from '../../../core/paging/pages';
import { is } from '../../../core/shape';

export type CountedPage<Item> = Required<Page<Item>>;

/** The frame of the very page that was asked for, also of one behind the end. Its items are still unchecked. */
export const pageFrame = (page: number, pageSize: number) =>
  is
    .record({
      items: is.unknown,
      page: is.equal(page),
      pageSize: is.equal(pageSize),
      total: is.integer(0),
      pageCount: is.integer(1),
    })
    .where(() => isSafeInteger(page, 1) && isSafeInteger(pageSize, 1))
    .where(({ total, pageCount }) => pageCount === pagesOf(total, pageSize));
