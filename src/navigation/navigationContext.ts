import { createContext } from 'react';

import type { AndroidNavigationState } from './navigationState';

/** Null outside the Android shell, where nothing guards the way out. */
export const AndroidNavigationContext = createContext<AndroidNavigationState | null>(null);
