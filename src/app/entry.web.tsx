import { registerRootComponent } from 'expo';

import { installNativeModule } from '../platform/nativeModules.web';
import { verificationCompute } from '../platform/verificationCompute/verificationCompute.web';
import { Root } from './Root';

installNativeModule('ZtvVerificationCompute', verificationCompute);

// The browser phone also shows the gallery of widgets; the phone's build doesn't carry it.
if (location.hash.startsWith('#gallery')) {
  void import('./gallery/Gallery.web').then(({ Gallery }) => registerRootComponent(Gallery));
} else {
  registerRootComponent(Root);
}
