import type { ReactNode } from 'react';

import { IOSRouteContext } from '../../ui/ios/routeContext';

/** A host to render a screen in, which remembers whether the screen says that it holds unsaved input. */
export function unsavedReports() {
  let last = false;
  const route = {
    native: true,
    focused: true,
    setTitle() {},
    setUnsaved: (unsaved: boolean) => void (last = unsaved),
  };
  return {
    wrapper: ({ children }: { children: ReactNode }) => (
      <IOSRouteContext value={route}>{children}</IOSRouteContext>
    ),
    isUnsaved: () => last,
  };
}
