import { followsPolicy } from '../../../core/paging/checkedPage';
import { is } from '../../../core/shape';
import { readerOf, requireDistinct } from '../records/refusals';
import { corporateObject } from './corporateValues';
import { corporateReadSummary } from './corporateWithdrawal';

export const HISTORY_PAGE_SIZE = 10;
export const LAST_HISTORY_PAGE = 100_000;

const page = is.record({
  items: is.list(is.unknown),
  total: is.integer(),
  page: is.integer(),
  pageSize: is.integer(),
  pageCount: is.integer(),
});

/** For a page behind the end, the server answers with the last one. */
export function readCorporateHistoryPage(reply: unknown, asked: number) {
  const fitting = page.where((sent) => followsPolicy(sent, asked, HISTORY_PAGE_SIZE, 'clamp'));
  const sent = readerOf(fitting, '企业历史分页信息不完整，请重新加载')(corporateObject(reply));
  const items = sent.items.map((item) => corporateReadSummary(item));
  return { ...sent, items: requireDistinct(items, '企业历史记录重复，请重新加载') };
}
