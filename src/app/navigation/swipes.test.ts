import { expect, test } from 'vitest';

import type { Route } from '../../navigation/routes';
import { createSwipeTracker } from './swipes';

interface Swipe {
  from?: number;
  dx?: number;
  dy?: number;
  ms?: number;
  fingers?: number;
  typing?: boolean;
  taken?: boolean;
  route?: Route;
  /** The route on show when the finger is lifted. */
  later?: Route;
}

/** What a movement does, and whether the page took it from the view under the finger. */
function swipe({ from = 200, dx = 0, dy = 0, ms = 300, fingers = 1, ...rest }: Swipe) {
  let route: Route = rest.route ?? { screen: 'plaza' };
  let now = 0;
  const tracker = createSwipeTracker({
    route: () => route,
    inputFocused: () => rest.typing === true,
    now: () => now,
  });
  const point = (pageX: number, pageY: number, length: number) => ({ pageX, pageY, touches: { length } });
  tracker.start(point(from, 300, 1));
  if (fingers > 1) tracker.start(point(from + 50, 300, fingers));
  const claimed = tracker.claims(point(from + dx, 300 + dy, 1));
  if (rest.taken) tracker.block();
  now = ms;
  route = rest.later ?? route;
  return [claimed, tracker.end(point(from + dx, 300 + dy, 0))];
}

const settings: Route = { screen: 'settings' };

test.each<[string, Swipe, unknown]>([
  ['to the left', { dx: -80, dy: 39, ms: 1200 }, [true, 'next']],
  ['to the right', { dx: 80 }, [true, 'previous']],
  ['just twice as wide as high', { dx: 80, dy: 40 }, [false, 'previous']],
  ['too short', { dx: 79 }, [true, null]],
  ['too steep', { dx: 80, dy: 41 }, [false, null]],
  ['too slow', { dx: 80, ms: 1201 }, [true, null]],
  ['hardly moved', { dx: 32 }, [false, null]],
  ['with a second finger', { dx: 80, fingers: 2 }, [false, null]],
  ['while typing', { dx: 80, typing: true }, [false, null]],
  ['taken by a carousel', { dx: 80, taken: true }, [true, null]],
  ['over a change of tab', { dx: 80, later: { screen: 'account' } }, [true, null]],
  ['from the edge of a page', { route: settings, from: 24, dx: 80 }, [true, 'back']],
  ['from beside the edge', { route: settings, from: 25, dx: 80 }, [false, null]],
  ['from the edge outwards', { route: settings, from: 24, dx: -80 }, [false, null]],
  ['in the directory', { route: { screen: 'communities', entityId: 'discover' }, dx: -80 }, [false, null]],
  ['in a lesson', { route: { screen: 'courseLesson', entityId: 'k|1' }, from: 5, dx: 80 }, [false, null]],
])('a swipe %s', (_case, movement, expected) => {
  expect(swipe(movement)).toEqual(expected);
});
