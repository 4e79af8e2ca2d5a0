import { useLayoutEffect, useRef } from 'react';

/** Holds the values of the newest finished render, for callbacks that outlive the one that made them. */
export function useLatest<T>(value: T): { readonly current: T } {
  const latest = useRef(value);
  useLayoutEffect(() => {
    latest.current = value;
  });
  return latest;
}
