/*
 * Checks one page of a community's managed courses against the page that was asked for, and
 * returns it without the community id on each course. Field checks come first, then the counts,
 * then duplicate ids, and a failed check refuses the page.
 */
import { haveDistinctIds } from '../../core/areDistinct';
import { nativeEntityId } from '../../core/ids';
import { refusal } from '../../core/messages/inputErrors';
import { STATUS_LABELS } from '../../core/messages/statusLabels';
import { type Checked, is } from '../../core/shape';
import { isFilledText } from '../../core/text';

const itemOf = (communityId: string) =>
  is
    .record({
      communityId: is.equal(communityId),
      id: is.string,
      title: isFilledText,
      status: is.keyOf(STATUS_LABELS.course),
      saleStatus: is.keyOf(STATUS_LABELS.sale),
      priceMinor: is.integer(0),
      lessonCount: is.integer(0),
      learnerCount: is.integer(0),
    })
    .where(({ id }) => Boolean(nativeEntityId(id)));

export type CoursePageItem = Omit<Checked<typeof itemOf>, 'communityId'>;

export interface CoursePage {
  items: CoursePageItem[];
  total: number;
  page: number;
  pageSize: number;
}

/** A page of a community's courses in every state. One wrong course refuses all of it. */
export function readCoursePage(
  reply: unknown,
  communityId: string,
  page: number,
  pageSize: number,
): CoursePage {
  // The total can't be below the number of items, and a first page can't be empty while the total
  // is above 0. A later page may be empty: page 2 with total 3 and no items passes.
  const checked = is
    .record({
      total: is.integer(0),
      page: is.equal(page),
      pageSize: is.equal(pageSize),
      items: is.list(itemOf(communityId), 0, pageSize),
    })
    .where(({ items, total }) => total >= items.length && (page > 1 || total === 0 || items.length > 0))
    .where(({ items }) => haveDistinctIds(items))
    .require(reply, refusal('课程列表暂不完整，请重新加载'));
  return { ...checked, items: checked.items.map(({ communityId: _, ...item }) => item) };
}
