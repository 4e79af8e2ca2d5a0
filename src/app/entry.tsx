import { registerRootComponent } from 'expo';

import { Root } from './Root';
import { startApp } from './startApp';

const app = startApp();
registerRootComponent(() => <Root app={app} />);
