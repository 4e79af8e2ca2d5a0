import { createLatestRequest } from '../../../core/currentness/createLatestRequest';
import { UserInputError } from '../../../core/messages/inputErrors';
import { PAGE_SIZE } from '../../../core/paging/pages';
import { type ManagedActivity, readManagedActivities, readManagedActivitiesPage } from './managedActivities';
import {
  failure,
  holdsInput,
  localPage,
  NO_LIST,
  NO_REGISTRATIONS,
  NO_SELECTION,
  warned,
  type WorkspaceCore,
} from './workspaceState';

/** Reads a community's activities. The right is proved around every read, and a read is all or nothing. */
export function createActivityList(core: WorkspaceCore, cancelRegistrations: () => void) {
  const { communityId, send, authorizeManagement, getSnapshot, change, isShown } = core;
  const reading = createLatestRequest();
  /** A reload reads as many pages as were held, so that the organiser keeps their place. */
  let pagesHeld = 1;

  const fetchPage = (page: number) =>
    send(`/communities/${communityId}/activities/page?page=${page}&pageSize=${PAGE_SIZE}`, {
      retryCount: 0,
      cache: 'no-store',
    });

  async function withPage(page: number, earlier: readonly ManagedActivity[], total: number) {
    const next = readManagedActivitiesPage(await fetchPage(page), communityId, page);
    if (next.total !== total) throw new UserInputError('活动列表已有变化，请下拉刷新后重试');
    return readManagedActivities([...earlier, ...next.items], communityId);
  }

  /** Nobody can be checked in for an activity that is no longer there. */
  function forgetCodesOfGone(): void {
    const { activities, total, selected, codes, codeActivities } = getSnapshot();
    const isGone = (activityId?: string) =>
      (activities.length >= total || activityId === selected?.id) &&
      !activities.some(({ id }) => id === activityId);
    change({
      codes: Object.fromEntries(Object.entries(codes).filter(([id]) => !isGone(codeActivities[id]))),
    });
  }

  function show(activities: readonly ManagedActivity[], total: number): void {
    const { selected } = getSnapshot();
    const { page } = localPage({ ...getSnapshot(), activities });
    const fresh = activities.find(({ id }) => id === selected?.id);
    change({ activities, total, page, ready: true, loading: false });
    forgetCodesOfGone();
    if (fresh) return change({ selected: fresh });
    if (!selected) return;
    change({ registrationsOpen: false, lastViewedId: null });
    change(
      holdsInput(getSnapshot())
        ? warned('原活动暂时无法确认，未保存的填写仍保留；请重新核对后继续。')
        : NO_SELECTION,
    );
  }

  async function load(): Promise<void> {
    if (!isShown()) return;
    cancelRegistrations();
    const signal = reading.begin();
    change({ ...NO_LIST, ...NO_REGISTRATIONS, loading: true });
    try {
      await authorizeManagement();
      if (signal.aborted) return;
      const reply = await fetchPage(1);
      if (signal.aborted) return;
      await authorizeManagement();
      if (signal.aborted) return;
      const { items, total, pageCount } = readManagedActivitiesPage(reply, communityId, 1);
      const pages = Math.min(pagesHeld, pageCount);
      let activities = items;
      for (let page = 2; page <= pages; page++) {
        activities = await withPage(page, activities, total);
        if (signal.aborted) return;
      }
      await authorizeManagement();
      if (signal.aborted) return;
      pagesHeld = pages;
      show(activities, total);
    } catch (error) {
      if (signal.aborted) return;
      // The next reload can bring unsaved input back.
      if (!holdsInput(getSnapshot())) {
        pagesHeld = 1;
        change(NO_SELECTION);
      }
      change({ total: 0, lastViewedId: null, loading: false, ...failure(error, '活动经营数据读取失败') });
    }
  }

  /** With `advance`, the list also turns to its next page, unless filter or search have changed meanwhile. */
  async function loadNextPage(advance = false): Promise<void> {
    const before = getSnapshot();
    const isIdle = isShown() && before.ready && !before.selected && !before.loadingMore;
    if (!isIdle || before.activities.length >= before.total) return;
    const signal = reading.begin();
    change({ loadingMore: true });
    try {
      await authorizeManagement();
      if (signal.aborted) return;
      const activities = await withPage(pagesHeld + 1, before.activities, before.total);
      if (signal.aborted) return;
      await authorizeManagement();
      if (signal.aborted) return;
      pagesHeld += 1;
      change({ activities, loadingMore: false });
      const now = getSnapshot();
      if (advance && now.filter === before.filter && now.query === before.query) {
        change({ page: localPage({ ...now, page: before.page + 1 }).page });
      }
    } catch (error) {
      if (signal.aborted) return;
      cancelRegistrations();
      pagesHeld = 1;
      change({ ...NO_LIST, ...NO_REGISTRATIONS, ...NO_SELECTION, total: 0 });
      change(failure(error, '活动列表暂时无法加载，请下拉重试'));
    }
  }

  return { load, loadNextPage, cancel: reading.abort };
}
