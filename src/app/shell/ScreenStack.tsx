import { memo, type ReactNode } from 'react';

import { isRootTab, type RootTab, type Route } from '../../navigation/routes';
import { SceneLayer } from '../../navigation/SceneLayer';
import { AndroidAuthorReturnSurface } from '../navigation/AndroidAuthorReturnSurface';
import { RouteScreen } from '../screens/RouteScreen';
import type { Shell } from '../screens/screenArguments';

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
  const { accountId, token, access } = shell;
  const communityId = access?.currentCommunity?.communityId ?? null;
  const version = access?.contextVersion ?? null;
  const scope = `${communityId ?? 'none'}:${version ?? 'pending'}`;
  let screen: ReactNode = null;
  if (!isRootTab(route.screen)) {
    screen = (
      <SceneLayer visible key={layerKey(route, scope)}>
        <RouteScreen route={route} shell={shell} onBack={onBack} />
      </SceneLayer>
    );
  }
  return (
    <>
      {visitedTabs.map((tab) => {
        const visible = tab === route.screen;
        // Always the same object for the tab itself, so that it isn't drawn again when it shows or hides.
        const place = visible && route.entityId ? route : rootRoutes[tab];
        return (
          <SceneLayer visible={visible} key={`${tab}:${scope}`}>
            <RouteScreen route={place} shell={shell} />
          </SceneLayer>
        );
      })}
      <AndroidAuthorReturnSurface
        route={route}
        scopeKey={JSON.stringify([accountId, token, communityId, version])}
      >
        {screen}
      </AndroidAuthorReturnSurface>
    </>
  );
});

/** What has this key lives on when the route changes; anything else begins anew. */
function layerKey({ screen, entityId }: Route, scope: string): string {
  if (screen === 'management') return `android-management-stack:${scope}`;
  if (screen === 'courseDetail' || screen === 'courseLesson') return 'android-course-stack';
  return `${screen}:${entityId ?? 'none'}:${scope}`;
}
