import { readEntries } from '../../../core/paging/listReply';
import { type Checked, is } from '../../../core/shape';
import { textOf } from '../../../core/text';

const text = is.readBy(textOf);
const count = is.readBy((value) => is.integer(0).read(value) ?? 0);

const listedActivity = is.record({
  id: is.string,
  title: text,
  status: text,
  mode: text,
  startsAt: text,
  isListed: is.readBy((value) => value === true),
  registrationCount: count,
  waitlistCount: count,
});

const listedRegistration = is.record({
  id: is.string,
  activityId: is.string,
  attendeeName: text,
  attendeePhoneMasked: text,
  status: text,
});

export type ListedActivity = Checked<typeof listedActivity>;
export type ListedRegistration = Checked<typeof listedRegistration>;

const unreadable = () => new Error('列表内容未能正确读取，请重试');

export const readActivitiesPage = (reply: unknown) => readEntries(reply, listedActivity.read);
export const readActivities = (reply: unknown) => is.list(listedActivity).require(reply, unreadable);
export const readRegistrations = (reply: unknown) => is.list(listedRegistration).require(reply, unreadable);

export const activitiesPath = (communityId: string): string =>
  `/communities/${encodeURIComponent(communityId)}/activities`;
