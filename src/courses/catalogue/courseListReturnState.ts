import { isSafeInteger } from '../../core/json';
import type { ScrollOffsets } from '../../ui/scrollMemory/AndroidScrollMemoryContext';

/** The community that a list is narrowed to. */
export interface CourseListFilter {
  id: string;
  name: string;
}

interface ListState {
  page: number;
  selectedId: string | null;
  filter: CourseListFilter | null;
  offsets: ScrollOffsets;
}

interface ScopeRecord {
  scope: object;
  lists: Map<string, ListState>;
}

let records: WeakMap<object, ScopeRecord> | undefined;

export type CourseListReturnState = ReturnType<typeof androidCourseListReturnState>;

/**
 * How a list was left, for as long as its owner stays in the same scope. When another scope has begun, what was
 * handed out for the earlier one knows nothing any more and remembers nothing.
 */
export function androidCourseListReturnState(owner: object, scope: object, listName: string) {
  const known = (records ??= new WeakMap());
  const earlier = known.get(owner);
  const record = earlier?.scope === scope ? earlier : { scope, lists: new Map<string, ListState>() };
  known.set(owner, record);
  const list = record.lists.get(listName) ?? { page: 1, selectedId: null, filter: null, offsets: new Map() };
  record.lists.set(listName, list);
  const live = () => (known.get(owner) === record ? list : null);

  function reset(): void {
    if (!live()) return;
    list.page = 1;
    list.selectedId = null;
    list.offsets.clear();
  }

  return {
    offsets: list.offsets,
    page: () => live()?.page ?? 1,
    selectedId: () => live()?.selectedId ?? null,
    filter: () => live()?.filter ?? null,
    setFilter(filter: CourseListFilter | null): void {
      if (!live() || filter?.id === list.filter?.id) return;
      list.filter = filter && { id: filter.id, name: filter.name };
      reset();
    },
    savePage(page: number): void {
      if (live() && isSafeInteger(page, 1, 100_000)) list.page = page;
    },
    select(id: string | null): void {
      if (live()) list.selectedId = id;
    },
    reset,
  };
}

/** The same for the member's own courses, which have no filter. */
export function myCoursesReturnState(owner: object, scope: object) {
  const { filter: _, setFilter: __, ...state } = androidCourseListReturnState(owner, scope, 'my-courses');
  return state;
}
