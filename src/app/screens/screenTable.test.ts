import { expect, test } from 'vitest';

import { appScreens, createRoute } from '../../navigation/routes';
import { isBuilt } from './LoadedScreen';
import { screenOfRoute } from './screenOfRoute';

const places = appScreens
  .map((screen) => createRoute(screen))
  .concat(
    { screen: 'activities', entityId: 'any' },
    { screen: 'communities', entityId: 'rankings' },
    { screen: 'settings', entityId: 'blocked-users' },
    { screen: 'settings', entityId: 'account-deletion' },
  );

test('every route has its screen', () => {
  const names = places.map(screenOfRoute).filter((name) => typeof name === 'string');
  expect(names.filter((name) => !isBuilt(name))).toEqual([]);
});
