import { createContext } from 'react';

/** How far each keyed list was scrolled, in points from the top of its content. */
export type ScrollOffsets = Map<string, number>;

/** Given by a screen whose lists are built again while it stays open, so that they keep their place. */
export const AndroidScrollMemoryContext = createContext<ScrollOffsets | null>(null);
