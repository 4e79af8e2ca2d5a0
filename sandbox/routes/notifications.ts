/*
 * Serves a member's own notifications and the switches for what reaches them. Every handler starts
 * from the signed-in account's id, so another member's notification can't be found. Reading,
 * deleting and saving preferences change the world's objects in place.
 */
import { isKeyOf } from '../../src/core/json';
import { found, pageOf } from '../answers';
import { refuse, routes } from '../route';
import type { MemberNotification } from '../world/news';
import { notificationPreferencesOf } from '../world/notifications';

const notificationIn = (inbox: MemberNotification[], id: string) =>
  found(
    inbox.find((one) => one.id === id),
    'NOTIFICATION_NOT_FOUND',
    '动态不存在',
  );

/** What members are told, and what of it they want on their phones. */
export const notificationRoutes = routes({
  'GET /me/notifications/page': (request, world) =>
    pageOf(request, world.notifications.of(request.account.id)),

  'POST /me/notifications/{id}/read': ({ account, params }, world) => {
    const notification = notificationIn(world.notifications.of(account.id), params.id);
    // `??=` keeps the time of the first reading when the request is repeated.
    notification.readAt ??= world.timestamp();
    return notification;
  },

  'POST /me/notifications/read-all': ({ account }, world) => {
    for (const notification of world.notifications.of(account.id)) notification.readAt ??= world.timestamp();
  },

  'DELETE /me/notifications/{id}': ({ account, params }, world) => {
    const inbox = world.notifications.of(account.id);
    // `notificationIn` throws for an unknown id before `splice` runs. Otherwise `indexOf` would
    // give -1, and `splice` would remove the last notification.
    inbox.splice(inbox.indexOf(notificationIn(inbox, params.id)), 1);
  },

  'GET /me/notification-preferences': ({ account }, world) => ({
    userId: account.id,
    ...notificationPreferencesOf(world, account.id),
  }),

  'PUT /me/notification-preferences': ({ account, body }, world) => {
    const preferences = notificationPreferencesOf(world, account.id);
    // Checked in full before anything is assigned: one unknown key or non-boolean value refuses
    // the whole change.
    const isValid = Object.entries(body).every(
      ([key, value]) => isKeyOf(preferences, key) && typeof value === 'boolean',
    );
    if (!isValid) throw refuse(400, 'VALIDATION_ERROR', '通知偏好无效');
    // `Object.assign` updates the stored preferences and returns them, so the answer holds the
    // unchanged ones too.
    return { userId: account.id, ...Object.assign(preferences, body) };
  },
});
