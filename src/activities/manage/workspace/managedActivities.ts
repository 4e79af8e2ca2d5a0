import { haveDistinctIds } from '../../../core/areDistinct';
import { nativeEntityId } from '../../../core/ids';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import { STATUS_LABELS } from '../../../core/messages/statusLabels';
import { itemCountOf, pagesOf } from '../../../core/paging/checkedPage';
import { PAGE_SIZE } from '../../../core/paging/pages';
import { serverNow } from '../../../core/serverClock';
import { type Checked, is } from '../../../core/shape';
import { isFilledText, textOf } from '../../../core/text';
import { type CountedPage, pageFrame } from './strictPage';

export const activityManagementFilters = [
  ['all', '全部'],
  ['draft', '草稿'],
  ['published', '已发布'],
  ['ongoing', '进行中'],
  ['completed', '已完成'],
  ['cancelled', '已取消'],
] as const;

export type ActivityFilter = (typeof activityManagementFilters)[number][0];

const activityOf = (communityId: string) =>
  is.record({
    communityId: is.equal(communityId),
    title: isFilledText,
    status: is.keyOf(STATUS_LABELS.activity),
    id: is.readBy(nativeEntityId),
    // An activity stays in the list when one of these is missing.
    mode: is.readBy(textOf),
    startsAt: is.readBy(textOf),
    endsAt: is.readBy(textOf),
    registrationCount: is.readBy(is.integer(0).read),
    waitlistCount: is.readBy(is.integer(0).read),
  });

export type ManagedActivity = Checked<typeof activityOf>;

/** Also for a list that was joined from several pages, in which an activity may stand twice. */
export function readManagedActivities(items: unknown, communityId: string): ManagedActivity[] {
  const activity = activityOf(nativeEntityId(communityId));
  if (!Array.isArray(items)) throw new NonpaymentInputError('活动列表格式无法核对，请刷新');
  const foreign = refusal('活动记录与当前社群不匹配，请重新加载');
  const activities = items.map((item) => activity.require(item, foreign));
  if (!haveDistinctIds(activities)) throw new NonpaymentInputError('活动列表含重复记录，请重新加载');
  return activities;
}

export function readManagedActivitiesPage(
  reply: unknown,
  communityId: string,
  page: number,
  pageSize = PAGE_SIZE,
): CountedPage<ManagedActivity> {
  const incomplete = refusal('活动列表暂时无法完整显示，请重新加载');
  const frame = pageFrame(page, pageSize).require(reply, incomplete);
  const items = readManagedActivities(frame.items, communityId);
  if (items.length !== itemCountOf(frame)) throw incomplete();
  return { ...frame, items };
}

/** One page of the loaded activities that pass the filter and the search. */
export function activityManagementPage(
  activities: readonly ManagedActivity[],
  filter: ActivityFilter,
  query: string,
  wanted: number,
) {
  const search = query.trim().toLowerCase();
  const matches = activities.filter(
    ({ status, title }) => (filter === 'all' || filter === status) && title.toLowerCase().includes(search),
  );
  const pageCount = pagesOf(matches.length, PAGE_SIZE);
  const page = Math.max(1, Math.min(wanted, pageCount));
  const items = matches.slice((page - 1) * PAGE_SIZE, page * PAGE_SIZE);
  return { items, total: matches.length, page, pageCount };
}

/** Filter, search and page share one position. A new one starts at the top, a long form away from the list. */
export function activityManagementScrollKey(
  scope: string,
  selectedId: string | null,
  registrationsOpen: boolean,
): string {
  return `activity-management:${JSON.stringify([scope, selectedId, registrationsOpen])}`;
}

/** Why fulfilment can't be confirmed; "" when it can. */
export function fulfillmentUnavailableReason({ status, endsAt }: ManagedActivity): string {
  if (status === 'cancelled') return '已取消活动不能完成履约';
  if (status === 'completed') return '活动已完成履约，无需重复确认';
  const end = Date.parse(endsAt);
  if (Number.isNaN(end)) return '活动结束时间暂无法确认，请刷新活动后重试';
  return end > serverNow() ? '活动结束后才能确认履约完成，请结束后刷新活动。' : '';
}
