import { setAppState } from './appLifecycle';
import { pressBack } from './backButton';
import { receiveUrl } from './links';
import { emitNativeEvent } from './nativeModules';
import type { AppState } from './ports';
import { tapNotification } from './push';
import { setOpenPaths } from './shutPaths';

/** What happens to a phone from outside and no browser event stands for. */
export interface DevicePanel {
  /** Null follows the page again. */
  setAppState(state: AppState | null): void;
  pressBack(): void;
  openLink(url: string): void;
  tapNotification(data: Record<string, unknown>): void;
  /** An event of one of the app's native modules, as WeChat's "ztvWechatReturn" with 0 or -2. */
  emitNativeEvent(name: string, payload: unknown): void;
  /** Opens paths that this build keeps shut, for the screens that are drawn from now on. */
  setOpenPaths: typeof setOpenPaths;
}

declare global {
  interface Window {
    device?: DevicePanel;
  }
}

/** Lets a person at the console, or a test, steer the browser phone as `window.device`. */
export function installDevicePanel(): void {
  window.device = {
    setAppState,
    pressBack,
    openLink: receiveUrl,
    tapNotification,
    emitNativeEvent,
    setOpenPaths,
  };
}
