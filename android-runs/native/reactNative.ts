import { type Device, INSETS, SCREEN } from '../device';
import { reactNativeSource } from './reactNativeSource';

const nothing = () => {};
const answers = (value: unknown) => (done: (value: unknown) => void) => done(value);
const constants = (values: object) => ({ getConstants: () => values });
const idle = (names: string) => Object.fromEntries(names.split(' ').map((name) => [name, nothing]));
const emitter = idle('addListener removeListeners');

const flagsHeader = reactNativeSource('ReactCommon/react/featureflags/ReactNativeFeatureFlagsDefaults.h');
const featureFlags = Object.fromEntries(
  [...flagsHeader.matchAll(/(\w+)\(\) override \{\s*return ([\w.]+);/g)].map(([, name, value]) => [
    name,
    () => JSON.parse(value!),
  ]),
);

/** Begins the fault of a screen that failed while it was drawn, and took down nothing else. */
export const CAUGHT = 'caught by a boundary: ';

interface Report {
  message: string;
  isFatal: boolean;
  componentStack: string | null;
  stack: { methodName: string }[];
}

interface Animation {
  iterations?: number;
  toValue?: number;
}

/** React Native's own native modules and those of its libraries. Any other name finds nothing. */
export function reactNativeModules({ engine, faults, asked, later, launchUrl, setAppState }: Device) {
  const { width, height, scale } = SCREEN;
  const pixels = {
    width: width * scale,
    height: height * scale,
    scale,
    fontScale: 1,
    densityDpi: 160 * scale,
  };

  // An animation ends with the next frame, and a loop never.
  const animations = {
    startAnimatingNode(_id: number, _node: number, animation: Animation, done: (result: object) => void) {
      if (animation.iterations !== -1)
        engine.after(16, () => done({ finished: true, value: animation.toValue }));
    },
    ...idle('startOperationBatch finishOperationBatch createAnimatedNode dropAnimatedNode stopAnimation'),
    ...idle('connectAnimatedNodes disconnectAnimatedNodes updateAnimatedNodeConfig restoreDefaultValues'),
    ...idle('connectAnimatedNodeToView disconnectAnimatedNodeFromView connectAnimatedNodeToShadowNodeFamily'),
    ...idle('setAnimatedNodeValue setAnimatedNodeOffset flattenAnimatedNodeOffset extractAnimatedNodeOffset'),
    ...idle('addAnimatedEventToView removeAnimatedEventFromView getValue'),
    ...idle('startListeningToAnimatedNodeValue stopListeningToAnimatedNodeValue'),
  };

  /** The call has been answered by then. */
  function visitAnotherApp(): void {
    engine.after(10, () => setAppState('background'));
    engine.after(60, () => setAppState('active'));
  }

  return {
    AccessibilityInfo: {
      isReduceMotionEnabled: answers(false),
      isHighTextContrastEnabled: answers(false),
      isTouchExplorationEnabled: answers(false),
      announceForAccessibility: nothing,
    },
    Appearance: { ...emitter, getColorScheme: () => 'light', setColorScheme: nothing },
    AppState: {
      ...emitter,
      // The app's code may run before React Native has heard that the window is in front.
      ...constants({ initialAppState: 'background' }),
      getCurrentAppState: (tell: (state: object) => void) =>
        engine.after(30, () => tell({ app_state: 'active' })),
    },
    BlobModule: {
      ...constants({ BLOB_URI_SCHEME: 'content', BLOB_URI_HOST: null }),
      addNetworkingHandler: nothing,
    },
    DeviceEventManager: { invokeDefaultBackPressHandler: () => asked.push('exit') },
    DeviceInfo: constants({
      Dimensions: { windowPhysicalPixels: pixels, screenPhysicalPixels: pixels },
      isEdgeToEdge: true,
    }),
    ExceptionsManager: {
      reportException: ({ message, stack, isFatal, componentStack }: Report) => {
        const lines = [message.split('\n')[0], ...stack.slice(0, 4).map(({ methodName }) => methodName)];
        faults.add((componentStack && !isFatal ? CAUGHT : '') + lines.join('\n  in '));
      },
    },
    I18nManager: constants({ isRTL: false }),
    ImageLoader: {},
    IntentAndroid: {
      getInitialURL: later(() => launchUrl ?? null),
      canOpenURL: later(() => true),
      openURL: later((url: string) => {
        asked.push(`open ${url}`);
        visitAnotherApp();
      }),
      openSettings: later(() => void asked.push('open settings')),
    },
    NativeAnimatedModule: { ...emitter, ...animations },
    NativeIdleCallbacksCxx: {
      requestIdleCallback: (run: (deadline: object) => void) =>
        engine.global.setTimeout(run, 1, { didTimeout: false, timeRemaining: () => 50 }),
      cancelIdleCallback: engine.global.clearTimeout,
    },
    NativeMicrotasksCxx: { queueMicrotask: (run: () => void) => queueMicrotask(() => engine.enter(run)) },
    NativeReactNativeFeatureFlagsCxx: featureFlags,
    Networking: emitter,
    PlatformConstants: constants({
      Version: 35,
      Release: '15',
      uiMode: 'normal',
      isTesting: false,
      reactNativeVersion: { major: 0, minor: 86, patch: 3 },
    }),
    RNCSafeAreaContext: constants({
      initialWindowMetrics: { insets: INSETS, frame: { x: 0, y: 0, width, height } },
    }),
    RNCWebViewModule: idle('shouldStartLoadWithLockIdentifier'),
    ShareModule: {
      share: later(({ message }: { message: string }) => {
        asked.push(`share ${message}`);
        visitAnotherApp();
        return { action: 'sharedAction' };
      }),
    },
    SoundManager: idle('playTouchSound'),
    SourceCode: constants({ scriptURL: 'assets://index.android.bundle' }),
    StatusBarManager: {
      ...constants({ HEIGHT: INSETS.top, DEFAULT_BACKGROUND_COLOR: 0 }),
      ...idle('setColor setStyle setHidden setTranslucent'),
    },
    WebSocketModule: emitter,
  };
}
