import { type Checked, is } from '../../core/shape';
import { isFilledText, textOf } from '../../core/text';

const preferencesOf = (accountId: string) =>
  is.record({
    userId: is.equal(accountId),
    pushEnabled: is.boolean,
    transaction: is.boolean,
    activity: is.boolean,
    content: is.boolean,
    course: is.boolean,
    community: is.boolean,
    earnings: is.boolean,
    system: is.boolean,
  });

export type NotificationPreferences = Checked<typeof preferencesOf>;
export type PreferenceKey = Exclude<keyof NotificationPreferences, 'userId'>;

export const readNotificationPreferences = (reply: unknown, accountId: string): NotificationPreferences =>
  preferencesOf(accountId).require(reply, () => new Error('暂时无法确认通知设置，请刷新后重试'));

const deviceOf = (accountId: string) =>
  is.record({
    id: isFilledText,
    userId: is.equal(accountId),
    active: is.boolean,
    platform: is.readBy(textOf),
    tokenMasked: is.readBy(textOf),
    lastSeenAt: is.readBy(textOf),
  });

export type RegisteredDevice = Checked<typeof deviceOf>;

export const readPushDevices = (reply: unknown, accountId: string): RegisteredDevice[] =>
  is.list(deviceOf(accountId)).require(reply, () => new Error('通知设备列表与当前账号不匹配'));

export const readStoppedDevice = (reply: unknown, accountId: string, deviceId: string): RegisteredDevice =>
  deviceOf(accountId)
    .where(({ id, active }) => id === deviceId && !active)
    .require(reply, () => new Error('设备停用结果未确认，请刷新'));
