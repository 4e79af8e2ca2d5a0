import { useRef } from 'react';

/** What something belongs to, such as account, token and record. It's compared like an effect's dependencies. */
export type Scope = readonly unknown[];

const isSame = (left: Scope, right: Scope) =>
  left.length === right.length && left.every((part, index) => Object.is(part, right[index]));

/**
 * One value for as long as the scope stays the same. `isLatest` turns false during the render that brings another
 * scope, and stays false when the old scope comes back.
 */
export function useScoped<T>(scope: Scope, make: (isLatest: () => boolean) => T): T {
  const held = useRef<{ scope: Scope; value: T } | null>(null);
  if (!held.current || !isSame(held.current.scope, scope)) {
    const own = [...scope];
    held.current = { scope: own, value: make(() => held.current?.scope === own) };
  }
  return held.current.value;
}
