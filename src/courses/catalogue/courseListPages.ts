import { areDistinct } from '../../core/areDistinct';
import { isRecord } from '../../core/json';
import { UserInputError } from '../../core/messages/inputErrors';
import { itemCountOf } from '../../core/paging/checkedPage';
import { validateAndroidListPage } from '../../core/paging/listReply';
import type { Page } from '../../core/paging/pages';

/**
 * Checks the pages of one list as they come: each has as many records as its place in the list says, and no
 * record comes again on a later page. Reading page 1, or pages of another size, starts anew.
 */
export function createCourseListPages<Item extends { id: string }>() {
  let knownSize = 0;
  let idsByPage = new Map<number, string[]>();

  return (reply: unknown, page: number, pageSize: number, read: (item: unknown) => Item): Page<Item> => {
    const list = validateAndroidListPage(reply, page);
    if (!isRecord(list) || list.page !== page || list.pageSize !== pageSize) {
      throw new UserInputError('课程列表暂时不完整，请重新加载');
    }
    const { total } = list;
    if (list.items.length !== itemCountOf({ page, pageSize, total })) {
      throw new UserInputError('课程数量不一致，请重试或刷新列表');
    }
    const items = list.items.map(read);
    const ids = items.map(({ id }) => id);
    if (!areDistinct(ids)) throw new UserInputError('课程记录重复，请重试本页或刷新列表');

    const isNewList = page === 1 || pageSize !== knownSize;
    const earlier = [...idsByPage].filter(([number]) => !isNewList && number < page);
    const known = new Set(earlier.flatMap(([, of]) => of));
    if (ids.some((id) => known.has(id))) throw new UserInputError('课程列表出现重复，请重试或刷新列表');
    knownSize = pageSize;
    idsByPage = new Map([...earlier, [page, ids]]);
    return { items, total, page, pageSize };
  };
}
