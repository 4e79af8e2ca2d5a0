// The page of ports.test.ts: nothing but the browser phone's services.
import { installDevicePanel } from '../src/platform/devicePanel';
import type { Phone } from '../src/platform/testing/portContracts';
import { phone } from '../src/platform/testing/phone';

declare global {
  interface Window {
    phone: Phone;
  }
}

window.phone = phone;
installDevicePanel();
