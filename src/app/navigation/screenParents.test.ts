import { expect, test } from 'vitest';

import { type Navigate, type Route, createRoute } from '../../navigation/routes';
import { createAndroidNavigationState } from './createAndroidNavigationState';
import { androidScreenParent, createAndroidScreenNavigate, isAndroidScreenReturn } from './screenParents';

const C = '0F8FAD5B-d9cb-469f-a165-70867728950e';
const M = '7c9e6679-7425-40de-944b-e07fc1f90ae7';

/** "screen/entity", or "screen" alone. */
function place(text: string): Route {
  const [screen, entityId] = text.split('/');
  return createRoute(screen as Route['screen'], entityId);
}

test.each([
  [`management/${C}|content|reports`, `management/${C}|content`],
  [`management/${C}|content`, `management/${C}`],
  [`management/${C}`, 'account'],
  ['management', 'account'],
  [`finance/${C}`, `management/${C}`],
  ['finance', 'management'],
  ['courseManageDetail/k1', 'manageCourses'],
  ['communities/discover', 'communities'],
  ['communities/rankings', 'communities'],
  ['communities/读书', null],
  ['communities', null],
  ['courseLesson/k1|l1', 'courseDetail/k1'],
  ['courseLesson/|l1', null],
  [`memberEvents/${C}|${M}`, `communitySettings/${C}`],
  [`memberEvents/${C}`, `management/${C}`],
  [`memberEvents/${C}|`, 'management'],
  [`memberEvents/${C}|${M}|${M}`, 'management'],
  ['memberEvents', 'management'],
  ['postEdit/p1', 'myContent'],
  ['community/c1', null],
])('%s belongs to %s', (route, parent) => {
  expect(androidScreenParent(place(route))).toEqual(parent && place(parent));
});

test.each([
  [`communitySettings/${C}`, 'management', true],
  [`communitySettings/${C}`, `management/${C}`, true],
  [`communitySettings/${C}`, `management/${M}`, false],
  ['courseManageDetail/k1', `manageCourses/${C}`, true],
  ['community/c1', 'communities', true],
  ['community/c1', 'communities/discover', false],
  ['courseLesson/k1|l1', 'courseDetail/k1', true],
  ['courseLesson/k1|l1', 'courseDetail/k2', false],
  ['plaza', 'account', false],
])('going from %s to %s is a return: %s', (from, to, expected) => {
  expect(isAndroidScreenReturn(place(from), place(to))).toBe(expected);
});

test('a screen that asks for its parent goes back to where the user came from', async () => {
  const navigation = createAndroidNavigationState(async () => true);
  let shown: Route = { screen: 'plaza' };
  const commit = (route: Route) => (shown = route);
  const forward: string[] = [];
  const navigate: Navigate = (screen) => forward.push(screen);
  await navigation.move(place('search'), commit);
  await navigation.move(place('settings'), commit);

  const screenNavigate = createAndroidScreenNavigate({ navigation, navigate, commit });
  screenNavigate('security');
  screenNavigate('account');
  expect([forward, shown]).toEqual([['security'], { screen: 'search' }]);
});
