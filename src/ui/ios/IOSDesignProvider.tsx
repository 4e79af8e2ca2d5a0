import { type ReactNode, useEffect, useMemo, useState } from 'react';

import { useViewState } from '../../core/useController';
import { accessibility } from '../../platform/accessibility';
import type { AccessibilitySetting } from '../../platform/ports';
import { type IOSAppearanceStore, iosAppearanceStore } from './appearanceStore';
import { type IOSDesign, IOSDesignContext } from './design';
import { resolveIOSTheme } from './theme';

interface IOSDesignProviderProps {
  children?: ReactNode;
  store?: IOSAppearanceStore;
}

export function IOSDesignProvider({ children, store = iosAppearanceStore }: IOSDesignProviderProps) {
  const { preferences, loaded, saving, error } = useViewState(store);
  useEffect(() => void store.load(), [store]);
  const systemReduceMotion = useSystemSetting('reduceMotion');
  const reduceTransparency = useSystemSetting('reduceTransparency');
  const highContrast = useSystemSetting('highContrast');

  const { style, transparency } = preferences;
  const opaque = reduceTransparency || !loaded;
  const theme = useMemo(
    () => resolveIOSTheme(style, highContrast, transparency, opaque),
    [style, highContrast, transparency, opaque],
  );
  const design = useMemo<IOSDesign>(
    () => ({
      enabled: true,
      theme,
      reduceMotion: systemReduceMotion || preferences.reduceMotion,
      reduceTransparency,
      systemReduceMotion,
      highContrast,
      preferences,
      appearanceLoaded: loaded,
      appearanceSaving: saving,
      appearanceError: error,
      updateAppearance: store.update,
      retryAppearance: store.retry,
      resetAppearance: store.reset,
    }),
    [theme, systemReduceMotion, reduceTransparency, highContrast, preferences, loaded, saving, error, store],
  );
  return <IOSDesignContext.Provider value={design}>{children}</IOSDesignContext.Provider>;
}

/** A setting that the system can't tell counts as on, which is the side that harms nobody. */
function useSystemSetting(setting: AccessibilitySetting): boolean {
  const [on, setOn] = useState(false);
  useEffect(() => {
    let awaited = true;
    void accessibility
      .get(setting)
      .catch(() => true)
      .then((answer) => awaited && setOn(answer));
    const stop = accessibility.onChange(setting, (changed) => {
      awaited = false;
      setOn(changed);
    });
    return () => {
      awaited = false;
      stop();
    };
  }, [setting]);
  return on;
}
