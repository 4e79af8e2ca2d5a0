import { expect, test } from 'vitest';

import { appScreens, createRoute } from '../../navigation/routes';
import { isBuilt } from './LoadedScreen';
import { screenOfRoute } from './screenOfRoute';

/** Nobody has built these yet. Take a line away when its screen is there; none is ever added. */
const missing = ['AndroidMerchantOnboardingScreen'];

const places = appScreens
  .map((screen) => createRoute(screen))
  .concat(
    { screen: 'activities', entityId: 'any' },
    { screen: 'communities', entityId: 'rankings' },
    { screen: 'settings', entityId: 'blocked-users' },
    { screen: 'settings', entityId: 'account-deletion' },
  );

test('every route has its screen, but for those that are still to be built', () => {
  const names = places.map(screenOfRoute).filter((name) => typeof name === 'string');
  const unbuilt = [...new Set(names.filter((name) => !isBuilt(name)))];
  console.log(`${unbuilt.length} screens are still missing: ${unbuilt.join(', ')}`);
  expect(unbuilt.filter((name) => !missing.includes(name))).toEqual([]);
});
