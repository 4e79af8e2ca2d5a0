import { registerRootComponent } from 'expo';
import { lazy } from 'react';

import { loadAccessToken } from '../core/session/sessionStorage';
import { installCaptureStandIn } from '../platform/captureGuard.web';
import { installDevicePanel } from '../platform/devicePanel.web';
import { installNativeModule } from '../platform/nativeModules.web';
import { verificationCompute } from '../platform/verificationCompute/verificationCompute.web';
import { installWechat } from './installWechat.web';
import { Root } from './Root';
import { loadScreen } from './screens/LoadedScreen';
import { screenOfRoute } from './screens/screenOfRoute';
import type { SessionState } from './session/createSession';
import { openAddressedRoute } from './session/openAddressedRoute.web';
import { startApp } from './startApp';
import { warnOfOtherBrowser } from './warnOfOtherBrowser.web';

if (location.hash.startsWith('#gallery')) {
  // The browser phone also shows the gallery of widgets; the phone's build doesn't carry it.
  registerRootComponent(lazy(async () => ({ default: (await import('./gallery/Gallery.web')).Gallery })));
} else {
  // The browser's storage is slow to open and only begins when this task ends, so the rest waits for the next.
  const token = loadAccessToken();
  setTimeout(() => {
    installWechat();
    installCaptureStandIn();
    installNativeModule('ZtvVerificationCompute', verificationCompute);
    if (/^#ios(-open)?(\/|$)/.test(location.hash)) {
      registerRootComponent(
        lazy(async () => ({ default: (await import('./ios/stage/IOSStage.web')).startStage(token) })),
      );
    } else {
      const app = startApp(token);
      openAddressedRoute(app.session);
      registerRootComponent(() => <Root app={app} />);
      fetchFirstScreens(token).catch(() => undefined);
      app.session.subscribe(() => fetchScreenOf(app.session.getSnapshot()));
    }
    installDevicePanel();
    warnOfOtherBrowser();
  });
}

/** A browser has to fetch its code, and does so while the session is being restored. */
async function fetchFirstScreens(storedToken: Promise<string | null>): Promise<void> {
  void loadScreen('AuthScreen');
  if (await storedToken) await loadScreen('PlazaScreen');
}

/** The code of a route's screen is on its way while the bars are still being drawn. */
function fetchScreenOf({ token, route }: SessionState): void {
  const name = token && screenOfRoute(route);
  if (name && typeof name === 'string') void loadScreen(name);
}
