import type { Device } from '../device';
import { expoModule } from './expoClasses';

/** The tap on a notification with this data, as Android reports it. */
const notificationTap = (data: object) => ({
  notification: { request: { content: { dataString: JSON.stringify(data) } } },
});

/** A phone that allows notifications, in a build that has no push project. */
export function notificationModules({ launchTap, later, asked }: Device) {
  let lastTap = launchTap ? notificationTap(launchTap) : null;
  const emitter = expoModule({
    getLastNotificationResponse: () => lastTap,
    clearLastNotificationResponse: () => void (lastTap = null),
    /** The last tap stays, also once the app has been told of it. */
    tap(data: object) {
      lastTap = notificationTap(data);
      emitter.emit('onDidReceiveNotificationResponse', lastTap);
    },
  });
  const allowed = later(() => ({ granted: true, status: 'granted' }));
  return {
    ExpoBackgroundNotificationTasksModule: expoModule(),
    ExpoBadgeModule: expoModule(),
    ExpoNotificationCategoriesModule: expoModule(),
    ExpoNotificationChannelGroupManager: expoModule(),
    ExpoNotificationChannelManager: expoModule({ setNotificationChannelAsync: later(() => null) }),
    ExpoNotificationPermissionsModule: expoModule({
      getPermissionsAsync: allowed,
      requestPermissionsAsync: allowed,
    }),
    ExpoNotificationPresenter: expoModule(),
    ExpoNotificationScheduler: expoModule(),
    ExpoNotificationsEmitter: emitter,
    ExpoNotificationsHandlerModule: expoModule(),
    ExpoPushTokenManager: expoModule({
      getDevicePushTokenAsync: later(() => {
        throw new Error('Default FirebaseApp is not initialized');
      }),
      unregisterForNotificationsAsync: later(() => void asked.push('invalidate the push token')),
    }),
    NotificationsServerRegistrationModule: expoModule({
      getRegistrationInfoAsync: later(() => null),
      setRegistrationInfoAsync: later(() => {}),
      getInstallationIdAsync: later(() => 'installation'),
    }),
  };
}
