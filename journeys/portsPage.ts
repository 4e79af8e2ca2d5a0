// The page of ports.test.ts: nothing but the browser phone's services.
import { accessibility } from '../src/platform/accessibility';
import { appLifecycle } from '../src/platform/appLifecycle';
import { backButton } from '../src/platform/backButton';
import { colourScheme } from '../src/platform/colourScheme';
import { installDevicePanel } from '../src/platform/devicePanel';
import { deviceCrypto } from '../src/platform/deviceCrypto';
import { http } from '../src/platform/http';
import { links } from '../src/platform/links';
import { nativeModules } from '../src/platform/nativeModules';
import { push } from '../src/platform/push';
import { secureStore } from '../src/platform/secureStore';
import type { Phone } from '../src/platform/testing/portContracts';

declare global {
  interface Window {
    phone: Phone;
  }
}

window.phone = {
  secureStore,
  http,
  deviceCrypto,
  appLifecycle,
  backButton,
  links,
  accessibility,
  colourScheme,
  nativeModules,
  push,
  memo: {},
};
installDevicePanel();
