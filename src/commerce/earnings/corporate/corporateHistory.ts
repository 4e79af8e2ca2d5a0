import { is } from '../../../core/shape';
import { readerOf, requireDistinct } from '../records/refusals';
import { corporateObject } from './corporateValues';
import { corporateReadSummary } from './corporateWithdrawal';

export const HISTORY_PAGE_SIZE = 10;
export const LAST_HISTORY_PAGE = 100_000;

/** For a page behind the end, the server answers with the last one. */
const pageFor = (asked: number) =>
  is
    .record({
      items: (value: unknown): value is unknown[] => Array.isArray(value),
      total: is.integer(0),
      page: is.integer(),
      pageSize: is.equal(HISTORY_PAGE_SIZE),
      pageCount: is.integer(),
    })
    .where(
      ({ items, total, page, pageSize, pageCount }) =>
        pageCount === Math.max(1, Math.ceil(total / pageSize)) &&
        page === Math.min(asked, pageCount) &&
        items.length === Math.min(pageSize, total - (page - 1) * pageSize),
    );

export function readCorporateHistoryPage(reply: unknown, asked: number) {
  const page = readerOf(pageFor(asked), '企业历史分页信息不完整，请重新加载')(corporateObject(reply));
  const items = page.items.map((item) => corporateReadSummary(item));
  return { ...page, items: requireDistinct(items, '企业历史记录重复，请重新加载') };
}
