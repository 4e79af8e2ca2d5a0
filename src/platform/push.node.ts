import { createListeners } from './listeners';
import { onNewPhone } from './newPhone.node';
import type { Push, PushChannel } from './ports';

const taps = createListeners<Record<string, unknown>>();

const untouched = () => ({
  physical: true,
  permission: false,
  answerToPermissionRequest: true,
  permissionRequests: 0,
  projectId: 'test-project',
  token: { provider: 'expo', token: 'ExponentPushToken[test]' },
  /** The id under which the last token was asked for. */
  phoneId: undefined as string | undefined,
  offline: false,
  invalidated: 0,
  launchTap: null as Record<string, unknown> | null,
  presentation: null as Parameters<Push['setForegroundPresentation']>[0] | null,
  channels: [] as readonly PushChannel[],
});

/** The phone as the app finds it, to be changed by a test, and what the app has set on it. */
export const pushPhone = untouched();

export const push: Push = {
  isPhysicalDevice: () => pushPhone.physical,
  setForegroundPresentation: (policy) => void (pushPhone.presentation = policy),
  setChannels: async (channels) => void (pushPhone.channels = channels),
  permission: async () => pushPhone.permission,
  async requestPermission() {
    pushPhone.permissionRequests += 1;
    pushPhone.permission = pushPhone.answerToPermissionRequest;
    return pushPhone.permission;
  },
  projectId: () => pushPhone.projectId,
  async token(_projectId, phoneId) {
    pushPhone.phoneId = phoneId;
    return pushPhone.token;
  },
  async invalidateToken() {
    if (pushPhone.offline) throw new Error('SERVICE_NOT_AVAILABLE');
    pushPhone.invalidated += 1;
  },
  launchTap: async () => pushPhone.launchTap,
  clearLaunchTap: () => void (pushPhone.launchTap = null),
  onTap: taps.add,
};

export const tapNotification = taps.emit;

onNewPhone(() => Object.assign(pushPhone, untouched()));
