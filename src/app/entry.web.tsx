import { registerRootComponent } from 'expo';
import { lazy } from 'react';

import { installCaptureStandIn } from '../platform/captureGuard.web';
import { installDevicePanel } from '../platform/devicePanel.web';
import { installNativeModule } from '../platform/nativeModules.web';
import { verificationCompute } from '../platform/verificationCompute/verificationCompute.web';
import { installWechat } from './installWechat.web';
import { Root } from './Root';
import { loadScreen } from './screens/LoadedScreen';
import { loadScreensOf } from './screens/loadScreensOf.web';
import { openAddressedRoute } from './session/openAddressedRoute.web';
import { startApp } from './startApp';
import { warnOfOtherBrowser } from './warnOfOtherBrowser.web';

if (location.hash.startsWith('#gallery')) {
  // The browser phone also shows the gallery of widgets; the phone's build doesn't carry it.
  registerRootComponent(lazy(async () => ({ default: (await import('./gallery/Gallery.web')).Gallery })));
} else {
  installWechat();
  installCaptureStandIn();
  installNativeModule('ZtvVerificationCompute', verificationCompute);
  if (/^#ios(-open)?(\/|$)/.test(location.hash)) {
    registerRootComponent(
      lazy(async () => ({ default: (await import('./ios/stage/IOSStage.web')).startStage() })),
    );
  } else {
    const app = startApp();
    openAddressedRoute(app.session);
    registerRootComponent(() => <Root app={app} />);
    app.session.subscribe(() => {
      const state = app.session.getSnapshot();
      if (state.token) loadScreensOf(state.route);
      if (state.token && __DEV__) buildTabsAhead().catch(() => undefined);
    });
  }
  installDevicePanel();
  warnOfOtherBrowser();
}

/** `npm start` builds a screen's code when it's first asked for, and a tap shouldn't have to wait for that. */
async function buildTabsAhead(): Promise<void> {
  await loadScreen('PlazaScreen');
  await loadScreen('CommunitiesScreen');
  await loadScreen('PublishScreen');
  await loadScreen('NotificationsScreen');
  await loadScreen('AccountScreen');
}
