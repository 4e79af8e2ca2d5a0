import type { AppScreen } from '../navigation/routes';

export type Presentation = 'android' | 'ios';

/** The screens that this release keeps shut. */
const shut: Record<Presentation, readonly AppScreen[]> = {
  android: ['redemption'],
  ios: ['communityAnalytics', 'memberEvents', 'communityAudit', 'manageRedemptions'],
};

export const candidateRouteAvailable = (platform: Presentation, screen: AppScreen): boolean =>
  !shut[platform].includes(screen);
