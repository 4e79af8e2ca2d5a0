import type { SwipeDirection } from '../../navigation/navigationState';
import { type Route, isRootRoute, sameRoute } from '../../navigation/routes';

const edgeWidth = 24;
const claimDistance = 32;
const swipeDistance = 80;
const swipeMs = 1200;

export interface TouchPoint {
  readonly pageX: number;
  readonly pageY: number;
  readonly touches: { readonly length: number };
}

export interface SwipeSurroundings {
  route: () => Route;
  inputFocused: () => boolean;
  now: () => number;
}

export function horizontalGesture(gesture: {
  distanceX: number;
  distanceY: number;
  touches: number;
  elapsedMs: number;
  blocked: boolean;
}): SwipeDirection | null {
  const { distanceX, distanceY, touches, elapsedMs, blocked } = gesture;
  if (blocked || touches !== 1 || elapsedMs > swipeMs) return null;
  if (!Number.isFinite(distanceX) || !Number.isFinite(distanceY)) return null;
  if (Math.abs(distanceX) < Math.max(swipeDistance, 2 * Math.abs(distanceY))) return null;
  return distanceX < 0 ? 'next' : 'previous';
}

/** Follows one touch at a time and tells what it means for the page. */
export function createSwipeTracker({ route, inputFocused, now }: SwipeSurroundings) {
  let touch = { x: 0, y: 0, startedAt: 0, touches: 0, blocked: true, route: route() };

  const distances = ({ pageX, pageY }: TouchPoint) => ({
    distanceX: pageX - touch.x,
    distanceY: pageY - touch.y,
  });

  function count({ touches }: TouchPoint): void {
    touch.touches = Math.max(touch.touches, touches.length);
  }

  return {
    count,

    start(point: TouchPoint): void {
      // A further finger belongs to the touch that is under way.
      if (point.touches.length > 1) return count(point);
      touch = {
        x: point.pageX,
        y: point.pageY,
        startedAt: now(),
        touches: 1,
        blocked: inputFocused() || route().screen === 'courseLesson',
        route: route(),
      };
    },

    /** Should the page take this touch from the view under the finger? */
    claims(point: TouchPoint): boolean {
      count(point);
      const { distanceX, distanceY } = distances(point);
      const fromEdge = touch.x <= edgeWidth && distanceX >= 0;
      return (
        (isRootRoute(route()) || fromEdge) &&
        !touch.blocked &&
        !inputFocused() &&
        touch.touches === 1 &&
        Math.abs(distanceX) > Math.max(claimDistance, 2 * Math.abs(distanceY))
      );
    },

    block: (): void => {
      touch.blocked = true;
    },

    end(point: TouchPoint): SwipeDirection | 'back' | null {
      if (!sameRoute(route(), touch.route)) return null;
      const { touches, blocked, startedAt } = touch;
      const direction = horizontalGesture({
        ...distances(point),
        touches,
        blocked,
        elapsedMs: now() - startedAt,
      });
      if (isRootRoute(route())) return direction;
      return direction === 'previous' && touch.x <= edgeWidth ? 'back' : null;
    },
  };
}
