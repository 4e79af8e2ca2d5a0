import { type AppScreen, appScreens, isRootTab } from '../../navigation/routes';
import { androidScreenParent } from '../navigation/screenParents';
import { screenOfRoute } from './screenOfRoute';
import { isBuilt } from './LoadedScreen';

const shows = (screen: AppScreen) => {
  const name = screenOfRoute({ screen });
  return typeof name === 'string' && isBuilt(name);
};

/** Built screens above which nothing is built that could open them. */
export function screensWithoutEntry(): AppScreen[] {
  return appScreens.filter((screen) => {
    const parent = androidScreenParent({ screen })?.screen ?? 'plaza';
    return shows(screen) && !isRootTab(screen) && !shows(parent);
  });
}
