import { createListeners } from './listeners';
import type { Push } from './ports';

const taps = createListeners<Record<string, unknown>>();

/** A browser gets no messages of the phone's push service. */
export const push: Push = {
  isPhysicalDevice: () => false,
  setForegroundPresentation() {},
  async setChannels() {},
  permission: async () => false,
  requestPermission: async () => false,
  projectId: () => '',
  async token() {
    throw new Error('A browser has no push token.');
  },
  async invalidateToken() {},
  launchTap: async () => null,
  clearLaunchTap() {},
  onTap: taps.add,
};

export const tapNotification = taps.emit;
