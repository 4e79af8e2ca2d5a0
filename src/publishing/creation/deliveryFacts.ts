import type { ActivityDraft } from '../../activities/manage/draft/activityDraft';

/** The fen of a price as it's being typed: nothing is 0, and what is no number is NaN. */
export const roughFen = (typed: string): number => Math.round(Number(typed) * 100);

/** What the declaration of a course is judged by. Buying one always unlocks something inside the app. */
export const courseDelivery = (priceMinor: number) =>
  ({ priceMinor, subjectType: 'course', grantsInAppDigitalAccess: true }) as const;

/** What the declaration of an activity is judged by. Its price is that of its dearest ticket. */
export const activityDelivery = ({ tickets, location, startsAt, endsAt }: ActivityDraft) =>
  ({
    priceMinor: Math.max(0, ...tickets.map(({ price }) => roughFen(price))),
    subjectType: 'activity',
    grantsInAppDigitalAccess: false,
    location,
    startsAt,
    endsAt,
  }) as const;
