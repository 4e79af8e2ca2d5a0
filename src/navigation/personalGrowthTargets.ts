/** In the place of a community's id, this makes the route `growth` open the member's own referrals. */
export const androidPersonalPromotionTarget = 'android-personal-promotion';

/** In the place of a community's id, this makes the route `contributions` open the member's own records. */
export const androidPersonalContributionTarget = 'android-personal-contributions';
