/*
 * Checks referral replies of unknown type against declared shapes and derives the static types
 * from those same shapes, so type and check can't drift apart. The profile shape serves alone and
 * inside the overview, and every reader passes referralFault, so a mismatch gives the same kind of
 * error everywhere.
 */
import { areDistinct } from '../../core/areDistinct';
import { isIsoDateTime } from '../../core/dateTime';
import { pagesOf } from '../../core/paging/checkedPage';
import { PRODUCTION_WEB_ORIGIN } from '../../core/settings';
import { type Checked, is } from '../../core/shape';
import { PersonalReferralError } from './personalReferralError';

export const referralFault = () => new PersonalReferralError('推广资料未能确认，请重新查询');

export const referralCode = is.matching(/^ZTV[2-9A-HJ-NP-Z]{20}$/);
const displayName = is.filled(128);

/**
 * The link has to equal the one built from the profile's own code, so a reply whose link has
 * another origin or another member's code is refused.
 */
const profile = is
  .exact({ referralCode, referralUrl: is.string, displayName, createdAt: isIsoDateTime })
  .where((read) => read.referralUrl === `${PRODUCTION_WEB_ORIGIN}/r/${read.referralCode}`);
export type PersonalReferralProfile = Checked<typeof profile>;
export const readPersonalReferralProfile = (value: unknown) => profile.require(value, referralFault);

const overview = is.exact({
  /** Null until the member has opened one. */
  profile: is.nullable(profile),
  invitedRegistrationCount: is.nullable(is.integer(0)),
});
export type PersonalReferralOverview = Checked<typeof overview>;
export const readPersonalReferralOverview = (reply: unknown) => overview.require(reply, referralFault);

const invitedUser = is.exact({
  publicId: is.matching(/^ZTV\d{1,20}$/),
  displayName,
  registeredAt: isIsoDateTime,
});

/**
 * Page and size must echo the request. With 20 a page and a total of 45, page 3 may hold 5 items
 * (40 + 5 = 45), but 6 would pass the total and fail. An empty list skips that range test.
 */
const invitedPageOf = (page: number, pageSize: number) =>
  is
    .exact({
      page: is.equal(page),
      pageSize: is.equal(pageSize),
      pageCount: is.integer(1),
      total: is.integer(0),
      items: is.list(invitedUser, 0, pageSize),
    })
    .where(
      ({ pageCount, total, items }) =>
        pageCount === pagesOf(total, pageSize) &&
        (items.length === 0 || (page - 1) * pageSize + items.length <= total) &&
        areDistinct(items.map(({ publicId }) => publicId)),
    );
export type InvitedUsersPage = Checked<typeof invitedPageOf>;
export const readInvitedUsersPage = (reply: unknown, page: number, pageSize: number) =>
  invitedPageOf(page, pageSize).require(reply, referralFault);
