import { PRODUCTION_WEB_ORIGIN } from '../../core/settings';
import { setAppStore } from '../../platform/appStore.node';
import { createSandboxStore } from '../../platform/sandboxStore.web';
import { IOS_RELEASE, setOpenPaths } from '../../platform/shutPaths.web';

/** Makes the phone under test an iPhone with its switches on and the connected sandbox's store. */
export function connectStore() {
  setOpenPaths('all', IOS_RELEASE);
  const store = createSandboxStore({ address: `${PRODUCTION_WEB_ORIGIN}/sandbox/store` });
  setAppStore(store);
  return store;
}
