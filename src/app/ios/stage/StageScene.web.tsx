import { memo, Suspense, useDeferredValue, useMemo } from 'react';
import { View } from 'react-native';

import { createRoute, type Navigate, type Route } from '../../../navigation/routes';
import { SceneLayer } from '../../../navigation/SceneLayer';
import { useIOSRouteFocus, useIOSRouteTitle } from '../../../ui/ios/routeContext';
import { loadScreensOf } from '../../screens/loadScreensOf.web';
import { RouteScreen } from '../../screens/RouteScreen';
import type { Shell } from '../../screens/screenArguments';
import { useKeptShell } from '../../shell/usePageShell';
import { ScreenBoundary } from '../../screens/ScreenBoundary';
import { iosScreenOf } from '../iosScreenTable';
import { indexLineOf, stagePageOf } from './addresses.web';
import { benchTable } from './benchTable.web';
import { fromAndroidHub } from './fromAndroidHub.web';
import { StageIndex } from './StageIndex.web';

interface StageSceneProps {
  route: Route;
  navigate: Navigate;
  shell: Shell;
}

export function StageScene(props: StageSceneProps) {
  const { route } = props;
  const { focused, hasUnsaved = () => false } = useIOSRouteFocus();
  const shell = useKeptShell(props.shell, { place: '', hasWork: hasUnsaved });
  // React would keep a fallback on show for 300 ms. What follows the title bar waits for its code without one.
  const isTitleDrawn = useDeferredValue(true, false);
  const bench = stagePageOf(route)?.bench;
  return (
    <SceneLayer visible={focused}>
      {bench && <Title text={bench} />}
      <ScreenBoundary route={route}>
        <Suspense fallback={null}>
          {isTitleDrawn && (
            <View style={{ flex: 1 }} testID="stage-scene" id={indexLineOf(route)}>
              <Content {...props} shell={shell} />
            </View>
          )}
        </Suspense>
      </ScreenBoundary>
    </SceneLayer>
  );
}

/** A page of the stage, the route's iOS screen, or else the screen that Android shows for it. */
const Content = memo(function Content({ route, navigate, shell }: StageSceneProps) {
  const communityId = shell.access?.currentCommunity?.communityId ?? '';
  const contextVersion = shell.access?.contextVersion ?? '';
  const sceneShell = useMemo(() => {
    const go: Navigate = (...place) => {
      const next = fromAndroidHub(createRoute(...place), communityId);
      loadCodeOf(next);
      navigate(next.screen, next.entityId);
    };
    return { ...shell, navigate: go, plainNavigate: go };
  }, [shell, navigate, communityId]);

  const inputs = { ...sceneShell, screen: route.screen, communityId, contextVersion };
  const page = stagePageOf(route);
  const Own = ownScreenOf(route);
  if (Own) return <Own {...inputs} entityId={(page ?? route).entityId} />;
  if (page) return <StageIndex navigate={sceneShell.navigate} />;
  // Android's screens count on beginning anew in another community.
  return <RouteScreen key={`${communityId}:${contextVersion}`} route={route} shell={sceneShell} />;
});

function ownScreenOf(route: Route) {
  const page = stagePageOf(route);
  return page ? benchTable[page.bench ?? ''] : iosScreenOf(route);
}

/** The code is on its way while the navigator draws the title bar. The scene itself reports a failure. */
function loadCodeOf(route: Route): void {
  const own = ownScreenOf(route);
  if (own) own.load().catch(() => undefined);
  else loadScreensOf(route);
}

function Title({ text }: { text: string }) {
  useIOSRouteTitle(text);
  return null;
}
