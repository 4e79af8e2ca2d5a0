import { type ReactNode, Suspense, useMemo } from 'react';
import { View } from 'react-native';

import { createRoute, type Navigate, type Route } from '../../../navigation/routes';
import { SceneLayer } from '../../../navigation/SceneLayer';
import { useIOSRouteFocus, useIOSRouteTitle } from '../../../ui/ios/routeContext';
import { RouteScreen } from '../../screens/RouteScreen';
import type { Shell } from '../../screens/screenArguments';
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

/** A page of the stage, the route's iOS screen, or else the screen that Android shows for it. */
export function StageScene({ route, navigate, shell }: StageSceneProps) {
  const { focused } = useIOSRouteFocus();
  const communityId = shell.access?.currentCommunity?.communityId ?? '';
  const contextVersion = shell.access?.contextVersion ?? '';
  const sceneShell = useMemo(() => {
    const go: Navigate = (...place) => {
      const { screen, entityId } = fromAndroidHub(createRoute(...place), communityId);
      navigate(screen, entityId);
    };
    return { ...shell, navigate: go, plainNavigate: go };
  }, [shell, navigate, communityId]);

  function content(): ReactNode {
    const inputs = { ...sceneShell, screen: route.screen, communityId, contextVersion };
    const page = stagePageOf(route);
    const Own = page ? benchTable[page.bench ?? ''] : iosScreenOf(route);
    if (Own) return <Own {...inputs} entityId={(page ?? route).entityId} />;
    if (page) return <StageIndex navigate={navigate} />;
    // Android's screens count on beginning anew in another community.
    return <RouteScreen key={`${communityId}:${contextVersion}`} route={route} shell={sceneShell} />;
  }

  const bench = stagePageOf(route)?.bench;
  return (
    <SceneLayer visible={focused}>
      {bench && <Title text={bench} />}
      <ScreenBoundary route={route}>
        <Suspense fallback={null}>
          <View style={{ flex: 1 }} testID="stage-scene" id={indexLineOf(route)}>
            {content()}
          </View>
        </Suspense>
      </ScreenBoundary>
    </SceneLayer>
  );
}

function Title({ text }: { text: string }) {
  useIOSRouteTitle(text);
  return null;
}
