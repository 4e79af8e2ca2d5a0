import Constants from 'expo-constants';
import { isDevice } from 'expo-device';
import {
  addNotificationResponseReceivedListener,
  AndroidImportance,
  clearLastNotificationResponse,
  getExpoPushTokenAsync,
  getLastNotificationResponse,
  getPermissionsAsync,
  type NotificationResponse,
  requestPermissionsAsync,
  setAutoServerRegistrationEnabledAsync,
  setNotificationChannelAsync,
  setNotificationHandler,
  unregisterForNotificationsAsync,
} from 'expo-notifications';

import type { Push } from './ports';

const dataOf = (tap: NotificationResponse) => tap.notification.request.content.data ?? {};

export const push: Push = {
  isPhysicalDevice: () => isDevice,
  setForegroundPresentation: ({ banner, list, badge, sound }) =>
    setNotificationHandler({
      handleNotification: async () => ({
        shouldShowBanner: banner,
        shouldShowList: list,
        shouldSetBadge: badge,
        shouldPlaySound: sound,
      }),
    }),
  async setChannels(channels) {
    await Promise.all(
      channels.map(({ id, importance, vibration, ...channel }) =>
        setNotificationChannelAsync(id, {
          ...channel,
          importance: importance === 'high' ? AndroidImportance.HIGH : AndroidImportance.DEFAULT,
          ...(vibration && { vibrationPattern: vibration }),
        }),
      ),
    );
  },
  permission: async () => (await getPermissionsAsync()).granted,
  requestPermission: async () => (await requestPermissionsAsync()).granted,
  projectId: () => Constants.expoConfig?.extra?.eas?.projectId ?? '',
  async token(projectId, phoneId) {
    const { type, data } = await getExpoPushTokenAsync({ projectId, deviceId: phoneId });
    // By itself the package would go on telling the push service how to reach this installation, and so bring an
    // outdated token back to life. The app registers anew at each start anyway.
    await setAutoServerRegistrationEnabledAsync(false);
    return { provider: type, token: data };
  },
  async invalidateToken() {
    await setAutoServerRegistrationEnabledAsync(false);
    await unregisterForNotificationsAsync();
  },
  async launchTap() {
    const tap = getLastNotificationResponse();
    return tap && dataOf(tap);
  },
  clearLaunchTap: () => clearLastNotificationResponse(),
  onTap(listener) {
    const subscription = addNotificationResponseReceivedListener((tap) => {
      // The app's next window would take it for the tap that started the app.
      clearLastNotificationResponse();
      listener(dataOf(tap));
    });
    return () => subscription.remove();
  },
};
