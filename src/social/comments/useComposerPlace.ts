import { useState } from 'react';
import type { LayoutChangeEvent } from 'react-native';

import type { ScrollOffsets } from '../../ui/scrollMemory/AndroidScrollMemoryContext';

const key = 'post';

/**
 * Brings the page up to its composer, and back to where the member was reading. A field that gets the focus comes
 * into sight by itself, but from far down in the comments there is none: a long page draws only what is near.
 */
export function useComposerPlace() {
  const [offsets] = useState<ScrollOffsets>(() => new Map());
  const [jumps, setJumps] = useState(0);
  const [place] = useState(() => {
    let composerTop = 0;
    let leftAt: number | null = null;
    const jump = (offset: number) => {
      offsets.set(key, offset);
      setJumps((count) => count + 1);
    };
    return {
      goThere() {
        const offset = offsets.get(key) ?? 0;
        leftAt = offset > composerTop ? offset : null;
        if (leftAt !== null) jump(composerTop);
      },
      /** Does nothing for a member who has moved on meanwhile. */
      goBack() {
        if (leftAt !== null && offsets.get(key) === composerTop) jump(leftAt);
        leftAt = null;
      },
      /** For the page's first row, which ends where the composer begins. */
      onLayoutAbove(event: LayoutChangeEvent) {
        composerTop = event.nativeEvent.layout.height;
      },
    };
  });
  /** For the page that scrolls. */
  const scroll = { androidScrollKey: key, androidScrollDataRevision: jumps };
  return { ...place, offsets, scroll };
}
