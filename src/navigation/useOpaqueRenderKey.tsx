import { Fragment, type ReactElement, useRef } from 'react';

/**
 * A number that changes whenever the identity does, to begin a part of the page anew. An identity can hold
 * a token, which must not itself become a key: React prints keys.
 */
export function useOpaqueRenderKey(identity: unknown): number {
  const kept = useRef({ identity, value: 0 });
  if (kept.current.identity !== identity) kept.current = { identity, value: kept.current.value + 1 };
  return kept.current.value;
}

export function OpaqueRenderScope({ identity, children }: { identity: unknown; children: ReactElement }) {
  return <Fragment key={useOpaqueRenderKey(identity)}>{children}</Fragment>;
}
