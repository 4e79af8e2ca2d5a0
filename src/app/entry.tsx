import { registerRootComponent } from 'expo';

import { assertCurrentRuntimeConfig } from '../core/release/runtimeConfig';
import { Root } from './Root';

assertCurrentRuntimeConfig();
registerRootComponent(Root);
