import type { ReactNode } from 'react';

/** The rows inside stand as separate cards. */
export function RowGroup({ children }: { children?: ReactNode }) {
  return children;
}
