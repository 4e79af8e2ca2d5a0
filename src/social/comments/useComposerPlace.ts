import { useCallback, useRef, useState } from 'react';
import type { LayoutChangeEvent, View } from 'react-native';

import type { ScrollOffsets } from '../../ui/scrollMemory/AndroidScrollMemoryContext';

const key = 'post';

/**
 * Brings the page to its composer. A field that gets the focus comes into sight by itself, but from far down in
 * the comments there is none: a long page draws only what is near.
 */
export function useComposerPlace() {
  const rowAbove = useRef<View>(null);
  const heightAbove = useRef(0);
  const [offsets] = useState<ScrollOffsets>(() => new Map());
  const [jumps, setJumps] = useState(0);
  const goThere = useCallback(() => {
    if (rowAbove.current) return;
    offsets.set(key, heightAbove.current);
    setJumps((count) => count + 1);
  }, [offsets]);
  return {
    goThere,
    offsets,
    /** For the page that scrolls. */
    scroll: { androidScrollKey: key, androidScrollDataRevision: jumps },
    /** For its first row, which ends where the composer begins. */
    above: {
      ref: rowAbove,
      onLayout: (event: LayoutChangeEvent) => {
        heightAbove.current = event.nativeEvent.layout.height;
      },
    },
  };
}
