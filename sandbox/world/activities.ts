import { idOf } from '../ids';
import { pictureUrl } from '../pictures/pictureUrl';
import type { createAccounts } from './accounts';
import { chance, timeInBeijing } from './chance';
import type { Communities, Community } from './communities';
import type { Piece } from './readText';

const HOUR_MS = 3_600_000;

export interface Activity {
  id: string;
  communityId: string;
  organizerUserId: string;
  title: string;
  description: string;
  coverUrl: string;
  mode: 'online' | 'offline';
  location: string;
  startsAt: string;
  endsAt: string;
  registrationEndsAt: string;
  status: 'published' | 'completed';
  isListed: boolean;
  waitlistEnabled: boolean;
  tickets: Ticket[];
  registrationFields: unknown[];
  createdAt: string;
  updatedAt: string;
}

export interface Ticket {
  id: string;
  name: string;
  priceMinor: number;
  capacity: number;
  remaining: number;
}

export const registrationCount = ({ tickets }: Activity): number =>
  tickets.reduce((count, { capacity, remaining }) => count + capacity - remaining, 0);

export function createActivities(
  accounts: ReturnType<typeof createAccounts>,
  communities: Communities,
  now: number,
) {
  const all = communities.all.flatMap((community) =>
    communities
      .textOf(community)
      .activities.map((piece) =>
        createActivity(piece, community, accounts.named(piece.facts[0] ?? '').id, now),
      ),
  );
  return {
    all,
    byId: (id: string) => all.find((activity) => activity.id === id) ?? null,
    titled: (title: string) => all.find((activity) => activity.title === title)!,
    of: (communityId: string) => all.filter((activity) => activity.communityId === communityId),
  };
}

/** Facts: organiser, place, "6天后 14:00", "3小时", then each ticket as "早鸟票 30元 20张". */
function createActivity(piece: Piece, community: Community, organizerUserId: string, now: number): Activity {
  const { title, facts, body } = piece;
  const name = `activity ${title}`;
  const [, place = '', when = '', length = '', ...tickets] = facts;
  const [, days = '0', direction, clock = '14:00'] = /^(\d+)天(后|前) (.+)$/.exec(when) ?? [];
  const startsAt = timeInBeijing(now, direction === '前' ? -Number(days) : Number(days), clock);
  const createdAt = new Date(Math.min(startsAt, now) - (2 + chance(name) * 12) * 24 * HOUR_MS).toISOString();
  const isOnline = place.startsWith('线上');
  return {
    id: idOf(name),
    communityId: community.id,
    organizerUserId,
    title,
    description: body,
    coverUrl: pictureUrl('gathering', title),
    mode: isOnline ? 'online' : 'offline',
    location: place,
    startsAt: new Date(startsAt).toISOString(),
    endsAt: new Date(startsAt + Number.parseFloat(length) * HOUR_MS).toISOString(),
    registrationEndsAt: new Date(startsAt - 2 * HOUR_MS).toISOString(),
    status: startsAt < now ? 'completed' : 'published',
    isListed: true,
    waitlistEnabled: true,
    tickets: tickets.map((ticket) => {
      const [ticketName = '', price = '', count = ''] = ticket.split(' ');
      const capacity = Number.parseInt(count, 10);
      return {
        id: idOf(`ticket ${ticketName} of ${name}`),
        name: ticketName,
        priceMinor: Math.round((Number.parseFloat(price) || 0) * 100),
        capacity,
        remaining: Math.round(capacity * chance(`left of ${ticketName} of ${name}`)),
      };
    }),
    registrationFields: [],
    createdAt,
    updatedAt: createdAt,
  };
}
