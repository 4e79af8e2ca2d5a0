import { appScreens, createRoute, isRootTab, type Route } from '../../navigation/routes';
import { androidScreenParent } from '../navigation/screenParents';
import { isBuilt } from './LoadedScreen';
import { screenOfRoute } from './screenOfRoute';

const shows = (route: Route) => {
  const name = screenOfRoute(route);
  return typeof name === 'string' && isBuilt(name);
};

/** Built screens above which nothing is built that could open them. */
export function screensWithoutEntry(communityId: string | undefined): Route[] {
  return appScreens
    .filter((screen) => !isRootTab(screen) && shows({ screen }))
    .map((screen) => ({ screen, parent: androidScreenParent({ screen }) ?? { screen: 'plaza' } }))
    .filter(({ parent }) => !shows(parent))
    .map(({ screen, parent }) =>
      createRoute(screen, parent.screen === 'management' ? communityId : undefined),
    );
}
