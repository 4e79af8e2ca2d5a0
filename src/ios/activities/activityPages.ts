/*
 * Checks paged replies about one activity and guards the joining of their pages. A page reader
 * proves a single reply: the page and size asked for, the number of rows that fits the total, and
 * distinct ids. A page memory then compares a page with the ones below it and throws before it
 * remembers anything.
 */
import { haveDistinctIds } from '../../core/areDistinct';
import { isDateTime } from '../../core/dateTime';
import { ensure } from '../../core/ensure';
import { itemCountOf, pagesOf } from '../../core/paging/checkedPage';
import type { Page } from '../../core/paging/pages';
import { is, type Shape } from '../../core/shape';
import { registrationOf } from './activityRegistration';

export type PageReader<Row> = (
  reply: unknown,
  activityId: string,
  page: number,
  pageSize: number,
) => Page<Row>;

/**
 * The row shape is built from the activity id at each read, so one row of another activity makes
 * the whole page fail.
 */
const pageReader =
  <Row extends { id: string }>(rowOf: (activityId: string) => Shape<Row>): PageReader<Row> =>
  (reply, activityId, page, pageSize) =>
    is
      .record({
        items: is.list(rowOf(activityId)),
        page: is.equal(page),
        pageSize: is.equal(pageSize),
        total: is.integer(0),
      })
      .where((read) => page <= pagesOf(read.total, pageSize) && read.items.length === itemCountOf(read))
      .where(({ items }) => haveDistinctIds(items))
      .require(reply, () => new Error('活动列表数据未能确认，请刷新后重试'));

export const activityRegistrationPage = pageReader(registrationOf);

export const activityChangePage = pageReader((activityId) =>
  is.record({
    id: is.text(1, Infinity),
    activityId: is.equal(activityId),
    type: is.oneOf(['postponed', 'cancelled', 'location_changed', 'unlisted', 'relisted']),
    message: is.string,
    createdAt: isDateTime,
  }),
);

/** Takes pages only in their order and from one state of the list, so that none is merged across a change. */
export function createPageMemory() {
  let earlier: Page<{ id: string }>[] = [];
  return function remember(next: Page<{ id: string }>): void {
    // Page 1 keeps nothing and so starts afresh. Page 2 after pages 1 to 3 keeps page 1 and
    // forgets the old 2 and 3. Page 3 straight after page 1 finds one page where two are needed
    // and is refused.
    const below = earlier.slice(0, next.page - 1);
    const follows =
      below.length === next.page - 1 &&
      below.every(({ total }) => total === next.total) &&
      haveDistinctIds([...below, next].flatMap(({ items }) => items));
    ensure(follows, '活动列表已变化，请刷新后重试');
    earlier = [...below, next];
  };
}
