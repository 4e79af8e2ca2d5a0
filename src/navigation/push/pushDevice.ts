import { apiRequest } from '../../core/api';
import { push } from '../../platform/push';
import { secureStore } from '../../platform/secureStore';
import { createPushRegistration } from './createPushRegistration';

export const {
  configureAndroidNotificationChannels,
  registerPushDevice,
  refreshExistingPushRegistration,
  unregisterPushDeviceForAccount,
  clearLocalPushRegistration,
  invalidateOutdatedToken,
} = createPushRegistration(push, secureStore, apiRequest);
export { unregisterPushDeviceForAccount as unregisterPushDevice };

/** How a notification shows while the app is open. To be called once, at the start. */
export function presentNotificationsInForeground(): void {
  push.setForegroundPresentation({ banner: true, list: true, badge: true, sound: false });
}
