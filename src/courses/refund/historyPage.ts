import { areDistinct } from '../../core/areDistinct';
import { ensure } from '../../core/ensure';
import { isRecord, isSafeInteger, type JsonRecord } from '../../core/json';
import { itemCountOf, pagesOf } from '../../core/paging/checkedPage';
import { type Page, PAGE_SIZE } from '../../core/paging/pages';
import { is } from '../../core/shape';

export type HistoryPage<T> = Required<Page<T>>;

const LAST_PAGE = 100_000;

export function historyRecord(value: unknown): JsonRecord {
  ensure(isRecord(value), '课程购买或售后记录暂时无法确认，请刷新后查询');
  return value;
}

export function pageQuery(page: number): string {
  ensure(isSafeInteger(page, 1, LAST_PAGE), '分页参数无效');
  return `page=${page}&pageSize=${PAGE_SIZE}`;
}

const countedPage = is
  .record({
    items: is.list(is.unknown),
    page: is.integer(1, LAST_PAGE),
    pageSize: is.integer(1, 100),
    total: is.integer(0),
    pageCount: is.integer(1),
  })
  .where(
    ({ page, pageSize, total, pageCount }) => page <= pageCount && pageCount === pagesOf(total, pageSize),
  )
  .where((read) => read.items.length === itemCountOf(read));

/** A page is used whole or not at all. It may be another than the one asked for. */
export function readHistoryPage<T>(
  reply: unknown,
  readItem: (item: JsonRecord) => T,
  identify: (item: T) => string,
): HistoryPage<T> {
  const miscounted = () => new Error('课程记录分页暂时无法确认，请重新查询');
  const page = countedPage.require(historyRecord(reply), miscounted);
  const items = page.items.map((item) => readItem(historyRecord(item)));
  ensure(areDistinct(items.map(identify)), '课程记录出现重复，请重新查询');
  return { ...page, items };
}
