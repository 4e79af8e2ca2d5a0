/*
 * Gives each member a personal referral code and shows who came through it. The referrals map is
 * keyed by account id and shared by the member's routes and the open one. An entry is made when
 * the member first asks for a code by POST; until then the reads answer with null, zero or an
 * empty page.
 */
import { countedPageOf, found } from '../answers';
import { openRoutes, routes } from '../route';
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
    // Asking again returns the existing referral, so a code already shared keeps working.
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

/** What an invited stranger is told of a code. */
export const publicReferralRoutes = openRoutes({
  'GET /referrals/{code}': ({ params }, { accounts, referrals }) => {
    // The map is keyed by account and not by code, so the accounts are searched for the one whose
    // referral bears this code. Only the nickname is told.
    const inviter = accounts.all.find(({ id }) => referrals.get(id)?.code === params.code);
    return {
      referralCode: params.code,
      inviterDisplayName: found(inviter, 'REFERRAL_NOT_FOUND', '邀请不存在').nickname,
      description: '来这里找到同好，一起读书、上课、参加活动。',
    };
  },
});
