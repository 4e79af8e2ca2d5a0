import { readEntries } from '../core/paging/listReply';
import { normalizePage } from '../core/paging/pages';
import { testReader } from '../core/testing/replies';
import { readBlockedUsersPage } from './blocked/blockedUsers';
import { readOwnRegistration, readRegisteredActivity } from './myActivities/ownRegistration';
import { readCommunityNames, readOwnPost } from './myContent/ownPost';
import { readNotification } from './notifications/notification';
import {
  readNotificationPreferences,
  readPushDevices,
  readStoppedDevice,
} from './notificationSettings/notificationPreferences';

const id = '0b8f2c1e-7a53-4d0e-9c65-2f1d3a4b5c6d';
const time = '2026-05-01T08:00:00Z';
const entries = (read: Parameters<typeof readEntries>[1]) => (reply: unknown) =>
  normalizePage(readEntries(reply, read)).items;

const notification = { id, title: 'a', body: 'b', category: 'content', createdAt: time, readAt: time };
testReader(
  'notifications',
  entries(readNotification),
  [{ ...notification, action: { screen: 'post', entityId: id } }],
  [{ id }, { id, action: {} }, { id, action: { screen: 'plaza' } }],
);

const counts = { likeCount: 1, commentCount: 2, tipDiamondCount: 3 };
const post = { id, communityId: id, status: 'draft', title: 'a', body: 'b', ...counts, updatedAt: time };
testReader('own posts', entries(readOwnPost), [post], [{ id }]);
testReader('names of communities', readCommunityNames, { items: [{ id, name: 'a' }] });

const registration = { id, activityId: id, status: 'confirmed', amountMinor: 0, checkinCode: 'A' };
testReader('own registrations', entries(readOwnRegistration), [registration], [{ id }]);
const activity = { id, title: 'a', startsAt: time, location: 'b' };
testReader('the activity of a registration', (reply) => readRegisteredActivity(reply, id), activity);

const switches = 'pushEnabled transaction activity content course community earnings system'.split(' ');
const preferences = { userId: id, ...Object.fromEntries(switches.map((key) => [key, true])) };
testReader('notification preferences', (reply) => readNotificationPreferences(reply, id), preferences);
const device = { id, userId: id, active: false, platform: 'ios', tokenMasked: 'a****', lastSeenAt: time };
testReader('push devices', (reply) => readPushDevices(reply, id), [device]);
testReader('a stopped device', (reply) => readStoppedDevice(reply, id, id), device);

const blocked = { items: [{ userId: id, nickname: '', blockedAt: time }], total: 1, page: 1, pageSize: 10 };
testReader('blocked members', (reply) => readBlockedUsersPage(reply, 1), blocked);
