import { androidDateTime, isDateTime } from '../../core/dateTime';
import { DEFAULT_COURSE_CATEGORIES } from '../../core/finance/domainConstants';
import { isListReply, withItems } from '../../core/paging/listReply';
import { type Checked, is } from '../../core/shape';
import { isFilledText, textOf } from '../../core/text';
import { socialCount } from '../../social/socialFormatters';

export const ALL_CATEGORIES = '全部分类';

const anyText = is.readBy(textOf);
const entry = is.record({
  id: is.text(1, Infinity),
  title: is.string,
  description: is.string,
  category: anyText,
  coverUrl: anyText,
  lessonCount: is.readBy(socialCount),
  learnerCount: is.readBy(socialCount),
  posterUrl: anyText,
  mode: anyText,
  startsAt: anyText,
  location: anyText,
});

/** A course or an activity. */
export type CatalogEntry = Checked<typeof entry>;

const unreadable = () => new Error('列表内容未能正确读取，请重试');

/** The page's numbers are for the paged list to check. */
export function readCatalogPage(reply: unknown) {
  if (!isListReply(reply)) throw unreadable();
  return withItems(reply, (items) => is.list(entry).require(items, unreadable));
}

const joined = (...parts: string[]) => parts.filter((part) => part !== '').join(' · ');

export const activityLine = ({ mode, startsAt, location }: CatalogEntry): string =>
  joined(
    mode === 'online' ? '线上活动' : '线下活动',
    isDateTime(startsAt) ? androidDateTime(startsAt) : '时间待公布',
    location,
  );

export const courseLine = ({ lessonCount, learnerCount }: CatalogEntry): string =>
  joined(
    lessonCount === null ? '课节待公布' : `${lessonCount} 节`,
    learnerCount === null ? '' : `${learnerCount} 人学习`,
  );

export function matchingCourses(
  courses: readonly CatalogEntry[],
  category: string,
  search: string,
): CatalogEntry[] {
  const lower = (text: string) => text.toLowerCase();
  const words = lower(search.trim());
  return courses.filter(
    (course) =>
      (category === ALL_CATEGORIES || course.category === category) &&
      lower(`${course.title} ${course.description} ${course.category}`).includes(words),
  );
}

/** The chosen one stays, also when a refresh has taken its courses away. */
export function categoriesOf(courses: readonly CatalogEntry[], chosen: string): string[] {
  const loaded = courses.map(({ category }) => category).filter(isFilledText);
  return [...new Set([ALL_CATEGORIES, ...DEFAULT_COURSE_CATEGORIES, ...loaded, chosen])];
}
