import { useSyncExternalStore } from 'react';

import { colourScheme } from '../../../platform/colourScheme';
import { resolveSocialColors } from '../../tokens';
import { useIOSDesign } from '../design';

/** What a widget of the kit draws with: the theme inside the design provider, the colour scheme outside it. */
export function useKitLook() {
  const { enabled, theme } = useIOSDesign();
  const schemeName = useSyncExternalStore(colourScheme.onChange, colourScheme.current);
  const scheme = resolveSocialColors(schemeName);
  return {
    /** Null outside the provider. */
    theme: enabled ? theme : null,
    /** For the widgets that no theme changes. */
    scheme,
    colors: enabled ? theme.colors : scheme,
    dark: enabled ? theme.dark : schemeName === 'dark',
  };
}
