import { registerRootComponent } from 'expo';
import { lazy } from 'react';

import { Root } from './Root';

// The browser phone also shows the gallery of widgets; the phone's build doesn't carry it.
const Gallery = lazy(async () => ({ default: (await import('./gallery/Gallery.web')).Gallery }));

registerRootComponent<object>(location.hash.startsWith('#gallery') ? Gallery : Root);
