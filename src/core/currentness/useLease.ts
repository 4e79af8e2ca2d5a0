import { useLayoutEffect, useRef, useState } from 'react';

import { appLifecycle } from '../../platform/appLifecycle';
import { isInForeground } from '../../platform/foreground';
import { type Scope, useScoped } from './useScoped';
import { isPicking } from './whilePicking';

/** One stay of a screen. The next stay has another object, so that what depends on it is made or read anew. */
export interface Lease {
  /** False for a stay in the background or out of sight, which is never current. */
  active: boolean;
  /** How often the app has come or gone. As a `key`, it starts a part of the screen afresh. */
  generation: number;
  isCurrent: () => boolean;
}

export interface LeaseOptions {
  /** False while the screen is covered, unfocused or paused. */
  active?: boolean;
  /** False for a screen whose work goes on in the background. */
  followsForeground?: boolean;
  /** Called at once when the app leaves the foreground, unless a picker took it there. */
  onLeave?: () => void;
}

/** A lease ends with its screen, with a change of its scope or of `active`, and whenever the app comes or goes. */
export function useLease(scope: Scope, options: LeaseOptions = {}): Lease {
  const { active: isWanted = true, followsForeground = true } = options;
  const [visit, setVisit] = useState(() => ({ inFront: isInForeground(), generation: 0 }));
  // A check from an earlier render has to see a change before React has drawn it.
  const now = useRef({ isShown: true, visit, options }).current;
  now.options = options;

  useLayoutEffect(() => {
    now.isShown = true;
    return () => {
      now.isShown = false;
    };
  }, [now]);

  useLayoutEffect(() => {
    if (!followsForeground) return;
    function follow(): void {
      const last = now.visit;
      if (last.inFront && isPicking()) return;
      now.visit = { inFront: isInForeground(), generation: last.generation + 1 };
      setVisit(now.visit);
      if (last.inFront && !now.visit.inFront) now.options.onLeave?.();
    }
    if (now.visit.inFront !== isInForeground()) follow();
    return appLifecycle.onState(follow);
  }, [now, followsForeground]);

  const active = isWanted && (visit.inFront || !followsForeground);
  return useScoped([...scope, active, visit, followsForeground], (isLatest) => {
    const isInFront = () => !followsForeground || (now.visit === visit && isInForeground());
    const isCurrent = () => active && now.isShown && isLatest() && isInFront();
    return { active, generation: visit.generation, isCurrent };
  });
}
