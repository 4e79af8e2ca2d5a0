import { registerRootComponent } from 'expo';
import { useState } from 'react';

import { Root } from './Root';
import { startApp } from './startApp';

/** Android can close the app's window and keep the code running. The next window is a new start. */
function App() {
  const [app] = useState(() => startApp());
  return <Root app={app} />;
}

registerRootComponent(App);

/** Keeps the iOS presentation in the bundle, and runs none of it. */
export const loadIOSParts = () => import('./ios/iosParts');
