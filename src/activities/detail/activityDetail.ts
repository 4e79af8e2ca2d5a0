import { haveDistinctIds } from '../../core/areDistinct';
import { isDateTime } from '../../core/dateTime';
import { paidPostUuid } from '../../core/ids';
import { recordOf } from '../../core/json';
import { UserInputError } from '../../core/messages/inputErrors';
import { STATUS_LABELS } from '../../core/messages/statusLabels';
import { type Checked, is } from '../../core/shape';
import { textOf } from '../../core/text';
import { filledText, plainText } from './replyRules';

export const detailFault = () => new UserInputError('活动或报名信息暂不完整，请重新加载');

const ticket = is.record({ id: is.readBy(paidPostUuid), name: filledText(200), priceMinor: is.integer(0) });

const detailOf = (activityId: string) =>
  is.record({
    // Only the certification strip needs these three, and it does without them.
    badges: is.readBy(recordOf),
    communityId: is.readBy(textOf),
    organizerUserId: is.readBy(textOf),
    id: is.equal(activityId),
    title: filledText(300),
    description: plainText(100_000),
    mode: is.oneOf(['online', 'offline']),
    location: plainText(2000),
    startsAt: filledText(64).where(isDateTime),
    status: is.keyOf(STATUS_LABELS.activity),
    tickets: is.list(ticket).where(haveDistinctIds),
  });

export type ActivityDetailRecord = Checked<typeof detailOf>;

export const readActivityDetail = (reply: unknown, activityId: string): ActivityDetailRecord =>
  detailOf(activityId).require(reply, detailFault);
