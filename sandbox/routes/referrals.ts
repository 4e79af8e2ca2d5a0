import { countedPageOf } from '../answers';
import { routes } from '../route';
import { newReferral, referralView } from '../world/referrals';

/** A member's own referral code. It has nothing to do with a community's promoters. */
export const referralRoutes = routes({
  'GET /growth/me/referral': ({ account }, { referrals }) => {
    const referral = referrals.get(account.id);
    return {
      profile: referral ? referralView(account, referral) : null,
      invitedRegistrationCount: referral?.invited.length ?? 0,
    };
  },

  'POST /growth/me/referral': ({ account }, world) => {
    const referral = world.referrals.get(account.id) ?? newReferral(account, world.timestamp());
    world.referrals.set(account.id, referral);
    return referralView(account, referral);
  },

  'GET /growth/me/invited-users/page': (request, { referrals }) =>
    countedPageOf(request, referrals.get(request.account.id)?.invited ?? [], (friend) => ({
      publicId: friend.publicId,
      displayName: friend.nickname,
      registeredAt: friend.joinedAt,
    })),
});
