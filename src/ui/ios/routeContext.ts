import { createContext, useContext, useEffect, useLayoutEffect, useRef } from 'react';

/** What the native scene that hosts a screen offers it. */
export interface IOSRoute {
  native: boolean;
  /** False when a native host draws no header of its own. */
  nativeHeader?: boolean;
  focused: boolean;
  setTitle: (title: string) => void;
  setUnsaved: (unsaved: boolean) => void;
  /** What the screen has said last. */
  hasUnsaved?: () => boolean;
  /** Adds a back handler and gives its removal. */
  registerPanelBack?: (onBack: () => void) => () => void;
}

/** On Android nobody provides it: a screen there is always focused and draws its own title. */
export const IOSRouteContext = createContext<IOSRoute>({
  native: false,
  focused: true,
  setTitle: () => {},
  setUnsaved: () => {},
});

export function useIOSRouteFocus(): IOSRoute {
  return useContext(IOSRouteContext);
}

/** True when the host shows the title, so that the screen leaves its own out. */
export function useIOSRouteTitle(title: string): boolean {
  const { native, nativeHeader, setTitle } = useContext(IOSRouteContext);
  useEffect(() => {
    if (native) setTitle(title);
  }, [native, setTitle, title]);
  return native && nativeHeader !== false;
}

export function useIOSUnsavedChanges(dirty: boolean): void {
  const { native, setUnsaved } = useContext(IOSRouteContext);
  useEffect(() => {
    if (!native) return;
    setUnsaved(dirty);
    return () => setUnsaved(false);
  }, [dirty, native, setUnsaved]);
}

/** Lets the host's back action close a panel of the screen first. */
export function useIOSPanelBack(onBack: () => void, enabled = true): void {
  const { focused, registerPanelBack } = useContext(IOSRouteContext);
  const latest = useRef(onBack);
  useLayoutEffect(() => {
    latest.current = onBack;
  });
  useEffect(() => {
    if (!focused || !enabled || !registerPanelBack) return;
    // The host may still call a handler that it was told to remove.
    let armed = true;
    const remove = registerPanelBack(() => {
      if (armed) latest.current();
    });
    return () => {
      armed = false;
      remove();
    };
  }, [enabled, focused, registerPanelBack]);
}
