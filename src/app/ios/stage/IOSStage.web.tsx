import type { ComponentType } from 'react';

import { IOS_RELEASE, setOpenPaths } from '../../../platform/shutPaths.web';
import { AndroidAppearanceStoreContext } from '../../../ui/appearance/useAndroidAppearance';
import { iosAppearanceStore } from '../../../ui/ios/appearanceStore';
import { IOSDesignProvider } from '../../../ui/ios/IOSDesignProvider';
import { Root } from '../../Root';
import { startApp } from '../../startApp';
import { routeAt } from './addresses.web';
import { followingAppearance } from './followingAppearance.web';
import { installStore } from './PurchaseProviders.web';
import { StageShell } from './StageShell.web';

/** The iOS presentation on the real session, for people who work on it. `docs/ios.md` has the addresses. */
export function startStage(): ComponentType {
  const [mode, ...address] = decodeURIComponent(location.hash).split('/');
  if (mode === '#ios-open') {
    setOpenPaths('all', IOS_RELEASE);
    installStore();
  }
  const app = startApp('ios');
  if (address[0]) void app.session.openIncomingRoute(routeAt(address.join('/')));
  const appearance = followingAppearance(iosAppearanceStore);

  return function IOSStage() {
    return (
      <IOSDesignProvider>
        <AndroidAppearanceStoreContext.Provider value={appearance}>
          <Root app={app} Shell={StageShell} />
        </AndroidAppearanceStoreContext.Provider>
      </IOSDesignProvider>
    );
  };
}
