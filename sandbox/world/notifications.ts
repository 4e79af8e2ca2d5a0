/*
 * Keeps a list of notifications and a set of push preferences for each account, both created on
 * first use. Telling a member something goes through the same lookup as reading the list, so
 * earlier notifications are in place before a new one is put on top.
 */
import { randomUUID } from 'node:crypto';

import { addToWorld, type World } from '../world';
import { earlierNotifications } from './earlierNotifications';
import type { MemberNotification, News } from './news';

function createNotifications(world: World) {
  const inboxes = new Map<string, MemberNotification[]>();

  /** A member's notifications, the newest first. Routes change this list in place. */
  function of(accountId: string): MemberNotification[] {
    // The list is stored at once, so later calls return the same array and changes to it last.
    const inbox = inboxes.get(accountId) ?? earlierNotifications(world, accountId);
    inboxes.set(accountId, inbox);
    return inbox;
  }

  return {
    of,
    tell(accountId: string, news: News): void {
      of(accountId).unshift({ ...news, id: randomUUID(), createdAt: world.timestamp(), readAt: null });
    },
  };
}

const ALL_ON = {
  pushEnabled: true,
  transaction: true,
  activity: true,
  content: true,
  course: true,
  community: true,
  earnings: true,
  system: true,
};

/** What may reach a member's phones. The list in the app gets everything. */
export function notificationPreferencesOf({ notificationPreferences }: World, accountId: string) {
  // Each member gets a copy; sharing the constant would let one member's change alter everybody's
  // defaults.
  const preferences = notificationPreferences.get(accountId) ?? { ...ALL_ON };
  notificationPreferences.set(accountId, preferences);
  return preferences;
}

declare module '../world' {
  interface World {
    notifications: ReturnType<typeof createNotifications>;
    notificationPreferences: Map<string, typeof ALL_ON>;
  }
}

addToWorld('notifications', createNotifications);
addToWorld('notificationPreferences', () => new Map());
