import { expect } from 'vitest';

import { createSandbox } from '../sandbox/sandbox';
import { loadPlaces } from '../scripts/places';
import { screenOfRoute, specialRoutes } from '../src/app/screens/screenOfRoute';
import { screenTable } from '../src/app/screens/screenTable';
import { appScreens, createRoute, type Route } from '../src/navigation/routes';
import { emptyDisk } from './device';
import { test } from './phone';
import { tryToLoseText } from './typedText';

const placesOf = await loadPlaces();
const places = placesOf(createSandbox().world);
/** Secret papers go when the app is left, as the page says. */
const FORGETFUL = ['merchant-documents'];
const screensOfPlace = new Map<string, Set<string>>();

test.concurrent.for(Object.keys(places))('%s opens', async (name, { start }) => {
  const sandbox = createSandbox();
  const place = placesOf(sandbox.world)[name]!;
  const { as = sandbox.world.accounts.lin, wechat, stored = {}, picks } = place;
  const disk = { ...emptyDisk(), vault: new Map(Object.entries(stored)) };
  const phone = start({ sandbox, as, wechat, picks, disk });
  await phone.goTo(place);
  screensOfPlace.set(name, phone.screensShown());
  if (as && !FORGETFUL.includes(name)) await tryToLoseText(phone, place, as);
});

test('each line of the screen table was on show in some place', ({ skip }) => {
  skip(screensOfPlace.size < Object.keys(places).length, 'Not all places were opened.');
  const shown = [...screensOfPlace.values()];
  expect(Object.keys(screenTable).filter((name) => !shown.some((names) => names.has(name)))).toEqual([]);
});

test('every screen has a line in places/', () => {
  const nameOf = (route: Route) => {
    const shown = screenOfRoute(route);
    return typeof shown === 'string' ? `${route.screen} (${shown})` : [];
  };
  const listed = Object.values(places).flatMap(({ screen, id }) => nameOf(createRoute(screen, id)));
  const routes = appScreens.flatMap((screen) => [createRoute(screen), createRoute(screen, 'any')]);
  const built = new Set([...routes, ...specialRoutes].flatMap(nameOf));
  expect([...built].filter((name) => !listed.includes(name))).toEqual([]);
});
