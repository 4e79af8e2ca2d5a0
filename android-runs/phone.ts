import { expect, test as plainTest } from 'vitest';

import { createSandbox } from '../sandbox/sandbox';
import type { Account } from '../sandbox/world/accounts';
import type { Place } from '../scripts/places';
import type { App } from '../src/app/startApp';
import { createRoute, type Route } from '../src/navigation/routes';
import type { AppState } from '../src/platform/ports';
import { bundle } from './bundle';
import { createDevice, emptyDisk, INSETS, SCREEN, type Start } from './device';
import { createHands } from './hands';
import { createExpo } from './native/expo';
import { reactNativeModules } from './native/reactNative';
import { wechatModules } from './native/wechat';
import { createViews } from './views/createViews';
import { type Fiber, isModal } from './views/view';

const WARNING = 2;

interface PhoneOptions extends Partial<Start> {
  /** Whose session is stored: that of `accounts.lin` when it's left out, none when it's null. */
  as?: Account | null;
  /** Whether the owner's WeChat module is there. */
  wechat?: boolean;
}

export type Phone = ReturnType<typeof startPhone>;

/** A test that can start the Android bundle, and fails when the phone has met any fault by its end. */
export const test = plainTest.extend<{ start: typeof startPhone }>({
  start: async ({ task: _ }, provide) => {
    const phones: Phone[] = [];
    await provide((options) => {
      const phone = startPhone(options);
      phones.push(phone);
      return phone;
    });
    for (const phone of phones) phone.kill();
    // Vitest keeps each test's context, and with it every phone that is left in the list.
    expect(phones.splice(0).flatMap(({ faults }) => [...faults])).toEqual([]);
  },
});

export function startPhone({
  sandbox = createSandbox(),
  disk = emptyDisk(),
  as,
  wechat,
  ...launch
}: PhoneOptions = {}) {
  const { accounts, sessions } = sandbox.world;
  if (as !== null) disk.vault.set('zentrova_access_token', sessions.open(as ?? accounts.lin));
  const device = createDevice({ sandbox, disk, ...launch });
  const { engine, faults } = device;
  const views = createViews(device);
  const hands = createHands(device, views);
  const expo = createExpo(device);

  Object.assign(engine.global, {
    expo,
    nativeFabricUIManager: views.manager,
    nativeModuleProxy: {
      ...reactNativeModules(device),
      ...(wechat && wechatModules),
      NativeDOMCxx: views.dom,
    },
    nativeLoggingHook: (text: string, level: number) => level >= WARNING && faults.add(text.slice(0, 300)),
    nativePerformanceNow: () => performance.now(),
    RN$Bridgeless: true,
    RN$registerCallableModule: device.callable.set.bind(device.callable),
    __nativeComponentRegistry__hasComponent: () => true,
  });
  engine.run(bundle);
  const openWindow = (rootTag: number) =>
    engine.global.RN$AppRegistry.runApplication('main', { rootTag, initialProps: {}, fabric: true });
  openWindow(1);

  /** An event of the system, and all that follows from it. */
  async function tell(name: string, event: object = {}): Promise<void> {
    device.emit(name, event);
    await hands.rest();
  }

  async function setAppState(state: AppState): Promise<void> {
    device.setAppState(state);
    await hands.rest();
  }

  /** No link leads to most screens, so this hands the session a route as if one had. */
  async function open(route: Route): Promise<void> {
    const { view } = await hands.find('广场');
    const { session } = appAround(view.fiber);
    await hands.rest();
    await session.openIncomingRoute(route);
    await hands.rest();
  }

  return {
    ...hands,
    sandbox,
    disk,
    faults,
    views,
    asked: device.asked,
    modulesRun: engine.modulesRun,
    global: engine.global,
    kill: engine.stop,
    setAppState,
    /** From another app. React Native passes the link on before it tells of the return. */
    async openLink(url: string): Promise<void> {
      await setAppState('background');
      device.emit('url', { url });
      await setAppState('active');
    },

    /** The lines of the screen table that have drawn something which is on show now. */
    screensShown: () => new Set(hands.visible().flatMap(({ view }) => screensAround(view.fiber))),

    open,

    /** Takes the place's steps. Fails when the place doesn't show. */
    async goTo({ screen, id, steps = [], shows }: Place): Promise<void> {
      if (as !== null) await open(createRoute(screen, id));
      for (const step of steps) {
        if (typeof step === 'object' && 'into' in step) await hands.type(step.into, step.type);
        else await hands.press(step);
      }
      await hands.find(shows);
      await hands.rest();
    },

    async back(): Promise<void> {
      const modal = hands.visible().find(({ view }) => isModal(view));
      if (!modal) return tell('hardwareBackPress');
      await hands.rest();
      views.send(modal.view, 'topRequestClose');
      await hands.rest();
    },

    async tapNotification(data: object): Promise<void> {
      const { ExpoNotificationsEmitter: emitter } = expo.modules;
      await setAppState('background');
      engine.enter(() => emitter.tap(data));
      await setAppState('active');
    },

    /** Android has closed the window alone, to save memory, and the member comes back to the running app. */
    async renewWindow(): Promise<void> {
      engine.enter(() => engine.global.RN$stopSurface(1));
      await hands.rest();
      engine.enter(() => openWindow(11));
      await hands.rest();
    },

    /** With the player's own button. Its full screen is another activity, which sends the app's own to the background. */
    async openFullScreen(): Promise<void> {
      hands.touch(await hands.findView('ViewManagerAdapter_ExpoVideo_SurfaceVideoView'));
      await setAppState('background');
    },

    /** As Android reports it: without the navigation bar in its height, and with the window left as it is. */
    showKeyboard: (top: number) =>
      tell('keyboardDidShow', {
        endCoordinates: {
          screenX: 0,
          screenY: top,
          width: SCREEN.width,
          height: SCREEN.height - INSETS.bottom - top,
        },
      }),
    hideKeyboard: () => tell('keyboardDidHide'),
  };
}

/** The names that `LoadedScreen` was given. */
function screensAround(fiber: Fiber | null): string[] {
  if (!fiber) return [];
  const { name, given } = fiber.memoizedProps ?? {};
  return [...(given && typeof name === 'string' ? [name] : []), ...screensAround(fiber.return)];
}

/** What `Root` was given. */
function appAround(fiber: Fiber | null): App {
  if (!fiber) throw new Error('No component around the screen is given the app.');
  return (fiber.memoizedProps?.app as App | undefined) ?? appAround(fiber.return);
}
