import { createViewState } from '../../core/createViewState';
import { createLatestRequest } from '../../core/currentness/createLatestRequest';
import { androidUserCopy } from '../../core/messages/mobileErrorMessage';
import { userFacingError } from '../../core/messages/userFacing';
import type { ApiRequest, ApiRequestOptions } from '../../core/request/apiClient';
import type {
  PushRegistrationOptions,
  PushRegistrationResult,
} from '../../navigation/push/createPushRegistration';
import {
  type NotificationPreferences,
  type PreferenceKey,
  readNotificationPreferences,
  readPushDevices,
  readStoppedDevice,
  type RegisteredDevice,
} from './notificationPreferences';

export interface NotificationSettingsOptions {
  accountId: string;
  token: string;
  request: ApiRequest;
  registerDevice: (
    token: string,
    accountId: string,
    options: PushRegistrationOptions,
  ) => Promise<PushRegistrationResult>;
}

interface NotificationSettingsState {
  /** Null until they have been read once. */
  preferences: NotificationPreferences | null;
  devices: RegisteredDevice[];
  refreshing: boolean;
  writing: boolean;
  /** The outcome of a write is unknown. Only a successful load ends this. */
  locked: boolean;
  message: string;
}

const SAVED = '通知偏好已保存；关闭系统通知不影响站内动态。';
const STOPPED = '该设备已停止接收系统通知；站内动态仍会保留。';
/** The pressed row shows the same, and the member stays there. */
export const showsInRow = (message: string): boolean => message === SAVED || message === STOPPED;

const PREFERENCES = '/me/notification-preferences';
const DEVICES = '/me/push-devices';

/** A change shows only when both its reply and a fresh read hold it. */
export function createNotificationSettings(options: NotificationSettingsOptions) {
  const { accountId, token, request, registerDevice } = options;
  const { getSnapshot, subscribe, change } = createViewState<NotificationSettingsState>({
    preferences: null,
    devices: [],
    refreshing: true,
    writing: false,
    locked: false,
    message: '',
  });
  const loads = createLatestRequest();
  const writes = createLatestRequest();
  let isOpen = false;

  const askPreferences = async (init: ApiRequestOptions) =>
    readNotificationPreferences(await request(PREFERENCES, init, token), accountId);
  const askDevices = async (init: ApiRequestOptions) =>
    readPushDevices(await request(DEVICES, init, token), accountId);
  const sentenceFor = (error: unknown, label: string) => userFacingError(error, label, { operation: 'read' });

  async function load(): Promise<void> {
    if (!isOpen) return;
    const signal = loads.begin();
    change({ refreshing: true });
    try {
      const [preferences, devices] = await Promise.all([askPreferences({ signal }), askDevices({ signal })]);
      if (!signal.aborted) change({ preferences, devices, refreshing: false, locked: false, message: '' });
    } catch (error) {
      if (!signal.aborted) change({ refreshing: false, message: sentenceFor(error, '通知设置加载失败') });
    }
  }

  type Write = (once: { signal: AbortSignal; retryCount: 0 }) => Promise<Partial<NotificationSettingsState>>;

  async function perform(write: Write): Promise<void> {
    const { writing, locked, refreshing, message } = getSnapshot();
    if (!isOpen || writing || locked || refreshing) return;
    const signal = writes.begin();
    change({ writing: true, message: showsInRow(message) ? message : '' });
    try {
      const outcome = await write({ signal, retryCount: 0 });
      if (!signal.aborted) change({ ...outcome, writing: false });
    } catch (error) {
      if (signal.aborted) return;
      change({ writing: false, locked: true, message: sentenceFor(error, '通知设置操作结果未确认，请刷新') });
    }
  }

  const update = (key: PreferenceKey, value: boolean) =>
    perform(async (once) => {
      const answered = await askPreferences({
        ...once,
        method: 'PUT',
        body: JSON.stringify({ [key]: value }),
      });
      const preferences = await askPreferences(once);
      if (answered[key] !== value || preferences[key] !== value)
        throw new Error('通知偏好目标状态未生效，请刷新');
      return { preferences, message: SAVED };
    });

  const register = () =>
    perform(async ({ signal }) => {
      const { registered, message } = await registerDevice(token, accountId, {
        signal,
        isCurrent: () => isOpen,
      });
      if (registered && !signal.aborted) await load();
      return { message: androidUserCopy(message) };
    });

  const remove = (deviceId: string) =>
    perform(async (once) => {
      const isActiveIn = (devices: RegisteredDevice[]) =>
        devices.some(({ id, active }) => id === deviceId && active);
      if (!isActiveIn(getSnapshot().devices)) throw new Error('设备信息已变化，请刷新');
      const path = `${DEVICES}/${encodeURIComponent(deviceId)}`;
      readStoppedDevice(await request(path, { ...once, method: 'DELETE' }, token), accountId, deviceId);
      const devices = await askDevices(once);
      if (isActiveIn(devices)) throw new Error('设备仍在启用，请刷新');
      return { devices, message: STOPPED };
    });

  function open(): () => void {
    isOpen = true;
    change({ writing: false });
    void load();
    return () => {
      isOpen = false;
      loads.abort();
      writes.abort();
    };
  }

  return { getSnapshot, subscribe, open, load, update, register, remove };
}
