import { useLayoutEffect, useRef } from 'react';

export interface ClientLease {
  active: boolean;
  /** Set by the lease's owner while a single-flight operation runs. */
  busy: boolean;
  isCurrent: () => boolean;
}

/**
 * A lease on the client of `key`, as a rule API base, account, token and community joined.
 * It ends for good, already during the render, when the key changes, and when the screen goes.
 */
export function useAndroidClientLease(key: string): ClientLease {
  const held = useRef<{ key: string; lease: ClientLease } | null>(null);
  if (held.current?.key !== key) {
    if (held.current) held.current.lease.active = false;
    const lease: ClientLease = {
      active: true,
      busy: false,
      isCurrent: () => lease.active && held.current?.lease === lease,
    };
    held.current = { key, lease };
  }
  const { lease } = held.current;
  useLayoutEffect(() => {
    // React may end an effect and run it again while the screen stays.
    lease.active = held.current?.lease === lease;
    return () => {
      lease.active = false;
    };
  }, [lease]);
  return lease;
}
