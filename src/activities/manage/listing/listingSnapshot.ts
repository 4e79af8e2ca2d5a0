import { refusal } from '../../../core/messages/inputErrors';
import { STATUS_LABELS } from '../../../core/messages/statusLabels';
import { serverNow } from '../../../core/serverClock';
import { type Checked, is } from '../../../core/shape';
import { isFilledText } from '../../../core/text';
import { isNormalTime } from '../draft/draftValues';

const snapshotOf = (activityId: string, communityId: string) =>
  is.record({
    id: is.equal(activityId),
    communityId: is.equal(communityId),
    title: isFilledText,
    status: is.keyOf(STATUS_LABELS.activity),
    isListed: is.boolean,
    endsAt: isNormalTime,
    updatedAt: isNormalTime,
  });

export type ListingSnapshot = Checked<typeof snapshotOf>;

export const readListingSnapshot = (reply: unknown, activityId: string, communityId: string) =>
  snapshotOf(activityId, communityId).require(reply, refusal('活动资料或所属社群无法核对，请重新加载'));

/** Why an activity can't be listed or unlisted now; empty when it can. */
export function activityListingBlockReason(activity: ListingSnapshot, toListed: boolean, now = serverNow()) {
  if (!['published', 'registration_closed', 'postponed'].includes(activity.status)) {
    return '当前活动状态不能调整上下架。';
  }
  if (activity.isListed === toListed) return '活动已是目标状态，请先核对当前资料。';
  return toListed && Date.parse(activity.endsAt) <= now ? '活动已结束，不能重新上架。' : '';
}
