import { memo, useMemo } from 'react';

import { isRootTab, type Navigate, type RootTab, type Route } from '../../navigation/routes';
import { SceneLayer } from '../../navigation/SceneLayer';
import { useLatest } from '../../navigation/useLatest';
import { AndroidAuthorReturnSurface } from '../navigation/AndroidAuthorReturnSurface';
import { RouteScreen } from '../screens/RouteScreen';
import type { Shell } from '../screens/screenArguments';
import { accessScope, usePageShell } from './usePageShell';

const rootRoutes = {
  plaza: { screen: 'plaza' },
  communities: { screen: 'communities' },
  publish: { screen: 'publish' },
  notifications: { screen: 'notifications' },
  account: { screen: 'account' },
} satisfies Record<RootTab, Route>;

interface ScreenStackProps {
  route: Route;
  visitedTabs: readonly RootTab[];
  shell: Shell;
  onBack: () => void;
}

/** The tabs visited so far, and above them the screen of any other route. */
export const ScreenStack = memo(function ScreenStack(props: ScreenStackProps) {
  const { route, visitedTabs, shell, onBack } = props;
  return (
    <>
      {visitedTabs.map((tab) => (
        <TabLayer key={tab} tab={tab} route={route} shell={shell} />
      ))}
      <RouteLayer route={route} shell={shell} onBack={onBack} />
    </>
  );
});

function TabLayer({ tab, route, shell }: { tab: RootTab; route: Route; shell: Shell }) {
  const visible = tab === route.screen;
  const isShown = useLatest(visible);
  const page = usePageShell(tab, visible ? JSON.stringify(route) : 'hidden', shell);
  // An answer that comes once the member has left the tab takes them nowhere.
  const own = useMemo(() => {
    const navigate: Navigate = (...to) => {
      if (isShown.current) page.navigate(...to);
    };
    return { ...page, navigate };
  }, [page, isShown]);
  // Always the same object for the tab itself, so that it isn't drawn again when it shows or hides.
  const place = visible && route.entityId ? route : rootRoutes[tab];
  return (
    <SceneLayer visible={visible} key={accessScope(own.access)}>
      <RouteScreen route={place} shell={own} />
    </SceneLayer>
  );
}

function RouteLayer({ route, shell, onBack }: Omit<ScreenStackProps, 'visitedTabs'>) {
  const own = usePageShell(route.screen, JSON.stringify(route), shell);
  const scope = accessScope(own.access);
  return (
    <AndroidAuthorReturnSurface route={route} scopeKey={JSON.stringify([own.accountId, own.token, scope])}>
      {isRootTab(route.screen) ? null : (
        <SceneLayer visible key={layerKey(route, scope)}>
          <RouteScreen route={route} shell={own} onBack={onBack} />
        </SceneLayer>
      )}
    </AndroidAuthorReturnSurface>
  );
}

/** What has this key lives on when the route changes; anything else begins anew. */
function layerKey({ screen, entityId }: Route, scope: string): string {
  if (screen === 'management') return `android-management-stack:${scope}`;
  if (screen === 'courseDetail' || screen === 'courseLesson') return 'android-course-stack';
  return `${screen}:${entityId ?? 'none'}:${scope}`;
}
