import type { AppScreen } from '../navigation/routes';

export type Presentation = 'android' | 'ios';

/** Money and management: closed unless a presentation opens them. */
const closed: readonly AppScreen[] = [
  'communityAnalytics',
  'memberEvents',
  'communityAudit',
  'earnings',
  'diamonds',
  'growth',
  'manageRedemptions',
  'contributions',
  'creationCodes',
  'redemption',
  'refunds',
  'merchant',
  'finance',
  'resources',
  'orders',
  'management',
];

const opened: Record<Presentation, readonly AppScreen[]> = {
  android: closed.filter((screen) => screen !== 'redemption'),
  ios: [
    'diamonds',
    'orders',
    'refunds',
    'earnings',
    'growth',
    'redemption',
    'contributions',
    'creationCodes',
    'merchant',
    'finance',
    'resources',
    'management',
  ],
};

/** Whether this release shows the screen at all. */
export function candidateRouteAvailable(platform: Presentation, screen: AppScreen): boolean {
  return opened[platform].includes(screen) || !closed.includes(screen);
}
