import { haveDistinctIds } from '../../../core/areDistinct';
import { isDateTime } from '../../../core/dateTime';
import { nativeEntityId } from '../../../core/ids';
import { NonpaymentInputError, refusal } from '../../../core/messages/inputErrors';
import { itemCountOf } from '../../../core/paging/checkedPage';
import { PAGE_SIZE } from '../../../core/paging/pages';
import { type Checked, is } from '../../../core/shape';
import { REGISTRATION_STATUSES } from '../../registration/registrationStatus';
import { type CountedPage, pageFrame } from './strictPage';

const registration = is.record({
  id: is.readBy(nativeEntityId),
  activityId: is.string,
  ticketTypeId: is.readBy(nativeEntityId),
  attendeeName: is.string,
  attendeePhoneMasked: is.string.where((phone) => !/\d{7}/.test(phone)),
  status: is.oneOf(REGISTRATION_STATUSES),
  amountMinor: is.integer(0),
  paymentExpiresAt: is.nullable(isDateTime),
  checkinCode: is.nullable(is.string),
  checkedInAt: is.nullable(isDateTime),
  createdAt: isDateTime,
});

export type ManagedRegistration = Checked<typeof registration>;

/** Several pages are held as one: it has the number of the last and the rows of all. */
export type RegistrationPage = CountedPage<ManagedRegistration>;

const incomplete = refusal('报名名单暂时无法完整显示，请重新加载');
const foreign = refusal('报名记录与当前活动不匹配，请重新核对');

export function readManagedRegistration(item: unknown, activityId: string): ManagedRegistration {
  is.record({ activityId: is.equal(activityId) }).require(item, foreign);
  return registration.require(item, incomplete);
}

export function readActivityRegistrationPage(
  reply: unknown,
  activityId: string,
  page: number,
): RegistrationPage {
  nativeEntityId(activityId);
  const frame = pageFrame(page, PAGE_SIZE).require(reply, incomplete);
  if (!Array.isArray(frame.items) || frame.items.length !== itemCountOf(frame)) throw incomplete();
  const items = frame.items.map((item) => readManagedRegistration(item, activityId));
  if (!haveDistinctIds(items)) throw incomplete();
  return { ...frame, items };
}

export function appendActivityRegistrationPage(
  loaded: RegistrationPage,
  next: RegistrationPage,
): RegistrationPage {
  const items = [...loaded.items, ...next.items];
  const continues =
    next.page === loaded.page + 1 &&
    next.pageSize === loaded.pageSize &&
    next.total === loaded.total &&
    next.pageCount === loaded.pageCount &&
    loaded.items.length === Math.min(loaded.page * loaded.pageSize, loaded.total) &&
    haveDistinctIds(items) &&
    next.items.every(({ activityId }) => activityId === loaded.items[0]?.activityId);
  if (!continues) throw new NonpaymentInputError('报名名单已有变化，请下拉刷新后继续');
  return { ...next, items };
}

export const isCheckedIn = ({ status, checkedInAt }: ManagedRegistration): boolean =>
  (status === 'checked_in' || status === 'attended') && checkedInAt !== null;
