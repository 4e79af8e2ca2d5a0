import { useEffect, useRef, useState } from 'react';
import { appLifecycle } from '../../platform/appLifecycle';

export interface IOSActivityLease {
  /** The app is in the foreground. */
  active: boolean;
  /** Changes of the foreground state seen so far. */
  generation: number;
  isCurrent: () => boolean;
}

/** Follows the foreground state. Any change ends the lease for good, a return to the foreground too. */
export function useIOSActivityLease(): IOSActivityLease {
  // Kept outside the state as well: a check made in an earlier render must see a change at once.
  const latest = useRef<IOSActivityLease | null>(null);
  const leaseOf = (active: boolean, generation: number): IOSActivityLease => {
    const lease = { active, generation, isCurrent: () => lease.active && latest.current === lease };
    latest.current = lease;
    return lease;
  };
  const [lease, setLease] = useState(() => latest.current ?? leaseOf(appLifecycle.state() === 'active', 0));

  useEffect(() => {
    const follow = (active: boolean) => setLease(leaseOf(active, (latest.current?.generation ?? 0) + 1));
    const active = appLifecycle.state() === 'active';
    if (active !== latest.current?.active) follow(active);
    return appLifecycle.onState((state) => follow(state === 'active'));
  }, []);
  return lease;
}
