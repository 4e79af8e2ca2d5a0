import { apiRequest } from '../../core/api';
import { push } from '../../platform/push';
import { secureStore } from '../../platform/secureStore';
import { createPushRegistration } from './createPushRegistration';

type PushRegistration = ReturnType<typeof createPushRegistration>;

let registration: PushRegistration | undefined;
const phone = () => (registration ??= createPushRegistration(push, secureStore, apiRequest));

export const configureAndroidNotificationChannels: PushRegistration['configureAndroidNotificationChannels'] =
  () => phone().configureAndroidNotificationChannels();
export const registerPushDevice: PushRegistration['registerPushDevice'] = (accessToken, accountId, options) =>
  phone().registerPushDevice(accessToken, accountId, options);
export const refreshExistingPushRegistration: PushRegistration['refreshExistingPushRegistration'] = (
  accessToken,
  accountId,
  options,
) => phone().refreshExistingPushRegistration(accessToken, accountId, options);
export const unregisterPushDeviceForAccount: PushRegistration['unregisterPushDeviceForAccount'] = (
  accessToken,
  accountId,
) => phone().unregisterPushDeviceForAccount(accessToken, accountId);
export const unregisterPushDevice = unregisterPushDeviceForAccount;
export const clearLocalPushRegistration: PushRegistration['clearLocalPushRegistration'] = (accountId) =>
  phone().clearLocalPushRegistration(accountId);

/** How a notification shows while the app is open. To be called once, at the start. */
export function presentNotificationsInForeground(): void {
  push.setForegroundPresentation({ banner: true, list: true, badge: true, sound: false });
}
