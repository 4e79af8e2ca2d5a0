/*
 * Builds the world's activities from the communities' texts and offers what other code needs to
 * judge and show them. Each text becomes one record with its tickets, the records are gathered
 * into a collection, and particulars are added to that collection last. Views and counts are
 * worked out from a record at each call, so they follow changes that are made in place.
 */
import { idOf } from '../ids';
import { pictureUrl } from '../pictures/pictureUrl';
import { addToWorld, type World } from '../world';
import type { Accounts } from './accounts';
import { addParticulars } from './activityParticulars';
import { badgesOf } from './badges';
import { chance } from './chance';
import type { Communities, Community } from './communities';
import type { Piece } from './readText';
import { recordsOf } from './records';
import { DAY_MS, HOUR_MS, timeInBeijing, timeText } from './time';

/**
 * `wasPublished` counts the first three as unpublished and the rest as published, so a new status
 * is visible to members unless it is added there.
 */
export type ActivityStatus =
  | 'draft'
  | 'pending_review'
  | 'rejected'
  | 'published'
  | 'registration_closed'
  | 'ongoing'
  | 'completed'
  | 'postponed'
  | 'cancelled';

export interface Activity {
  id: string;
  communityId: string;
  organizerUserId: string;
  title: string;
  description: string;
  /** The poster. */
  coverUrl: string | null;
  mode: 'online' | 'offline';
  location: string;
  startsAt: string;
  endsAt: string;
  registrationEndsAt: string;
  status: ActivityStatus;
  isListed: boolean;
  waitlistEnabled: boolean;
  tickets: Ticket[];
  registrationFields: RegistrationField[];
  createdAt: string;
  /**
   * Also the record's version: `reviseActivity` moves it forward by at least a millisecond with
   * each change.
   */
  updatedAt: string;
}

export interface Ticket {
  id: string;
  name: string;
  priceMinor: number;
  capacity: number;
  /** Seats are also taken by people whom the world has no registration for. */
  remaining: number;
}

export interface RegistrationField {
  key: string;
  label: string;
  type: 'text' | 'textarea' | 'select' | 'radio' | 'checkbox';
  required: boolean;
  placeholder: string;
  options: string[];
}

/** Whether members can open it. Before that, only its organisers know of it. */
export const wasPublished = ({ status }: Activity): boolean =>
  !['draft', 'pending_review', 'rejected'].includes(status);

/** Whether it stands in the catalogue, the plaza and the search. */
export const isOnShow = (activity: Activity): boolean => activity.isListed && wasPublished(activity);

/**
 * Counts taken seats, not registration records: a capacity of 20 with 8 remaining adds 12.
 */
export const registrationCount = ({ tickets }: Activity): number =>
  tickets.reduce((count, { capacity, remaining }) => count + capacity - remaining, 0);

function createActivities(accounts: Accounts, communities: Communities, now: number) {
  const activities = recordsOf(
    communities.fromTexts('activities', (piece, community) =>
      createActivity(piece, community, accounts, now),
    ),
  );
  addParticulars(activities.titled, now);
  return activities;
}

export type Activities = ReturnType<typeof createActivities>;

/** Facts: organiser, place, "6天后 14:00", "3小时", then each ticket as "早鸟票 30元 20张". */
function createActivity(piece: Piece, community: Community, accounts: Accounts, now: number): Activity {
  const { title, facts, body } = piece;
  const name = `activity ${title}`;
  const [organizer = '', place = '', when = '', length = '', ...tickets] = facts;
  // "6天后 14:00" means six days ahead and "3天前 19:00" three days back. A text that doesn't match
  // falls back to today at 14:00.
  const [, days = '0', direction, clock = '14:00'] = /^(\d+)天(后|前) (.+)$/.exec(when) ?? [];
  const startsAt = timeInBeijing(now, direction === '前' ? -Number(days) : Number(days), clock);
  // Counting from the earlier of the two times puts the creation before the start of a past
  // activity, and before the world's beginning for a coming one. With a chance of 0.5, one that
  // began 3 days ago was created 11 days ago.
  const createdAt = timeText(Math.min(startsAt, now) - (2 + chance(name) * 12) * DAY_MS);
  const isOnline = place.startsWith('线上');
  return {
    id: idOf(name),
    communityId: community.id,
    organizerUserId: accounts.named(organizer).id,
    title,
    description: body,
    coverUrl: pictureUrl('gathering', title),
    mode: isOnline ? 'online' : 'offline',
    location: place,
    startsAt: timeText(startsAt),
    endsAt: timeText(startsAt + Number.parseFloat(length) * HOUR_MS),
    registrationEndsAt: timeText(startsAt - 2 * HOUR_MS),
    status: startsAt < now ? 'completed' : 'published',
    isListed: true,
    waitlistEnabled: true,
    tickets: tickets.map((ticket) => {
      // "早鸟票 30元 20张" gives a price of 3000 and a capacity of 20. The parts are split at spaces,
      // so a ticket's name can't contain one. A price that doesn't begin with a number counts as
      // free, and rounding removes the residue of fractions: 1.1 times 100 isn't exactly 110.
      const [ticketName = '', price = '', count = ''] = ticket.split(' ');
      const capacity = Number.parseInt(count, 10);
      return {
        id: idOf(`ticket ${ticketName} of ${name}`),
        name: ticketName,
        priceMinor: Math.round((Number.parseFloat(price) || 0) * 100),
        capacity,
        remaining: Math.ceil(capacity * chance(`left of ${ticketName} of ${name}`)),
      };
    }),
    registrationFields: [],
    createdAt,
    updatedAt: createdAt,
  };
}

/** An activity as everyone sees it. */
export function activityView(world: World, activity: Activity) {
  // The copy is shallow: `tickets` and `registrationFields` are still the record's own arrays, so
  // changing them in a view changes the activity.
  return {
    ...activity,
    registrationCount: registrationCount(activity),
    badges: badgesOf(world, activity.organizerUserId, activity.communityId),
  };
}

declare module '../world' {
  interface World {
    activities: Activities;
  }
}

// Passes the world's start as `now`, so dates and the choice between completed and published don't
// depend on when the part is first asked for.
addToWorld('activities', ({ accounts, communities, startedAt }) =>
  createActivities(accounts, communities, startedAt),
);
