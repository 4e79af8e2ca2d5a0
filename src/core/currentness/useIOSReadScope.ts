import { useEffect, useRef } from 'react';

interface ReadScope {
  scopeKey: string;
  active: boolean;
  isCurrent: () => boolean;
}

/** A check that holds while the screen is attached and neither its scope nor `active` has changed. */
export function useIOSReadScope(scopeKey: string, active: boolean): () => boolean {
  const attached = useRef(true);
  const held = useRef<ReadScope | null>(null);
  if (held.current?.scopeKey !== scopeKey || held.current.active !== active) {
    const scope: ReadScope = {
      scopeKey,
      active,
      isCurrent: () => attached.current && held.current === scope && scope.active,
    };
    held.current = scope;
  }
  useEffect(() => {
    attached.current = true;
    return () => {
      attached.current = false;
    };
  }, []);
  return held.current.isCurrent;
}
