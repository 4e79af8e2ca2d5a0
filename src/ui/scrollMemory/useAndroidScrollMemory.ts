import { useContext, useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { LayoutChangeEvent, ScrollView } from 'react-native';

import { isWriting } from '../../core/api';
import { onLeaving } from '../../core/currentness/whilePicking';
import { oncePer } from '../oncePer';
import { isShown, type ScrollEvent } from '../virtualList/isShown';
import type { RowHeights } from '../virtualList/rowWindow';
import type { VirtualListHandle } from '../virtualList/VirtualList';
import { AndroidScrollMemoryContext, type ScrollOffsets } from './AndroidScrollMemoryContext';
import { createScrollMemory } from './scrollMemory';

// Beside the offsets, for as long as they live: without its heights a long list can't return to a place far down.
const rowHeights = oncePer((_offsets: ScrollOffsets) => new Map<string, RowHeights>());

/** Remembers how far a keyed list was scrolled, and brings it back there when it's built or loaded again. */
export function useAndroidScrollMemory(
  key = '',
  ready = true,
  scopeCurrent?: () => boolean,
  dataRevision = 0,
) {
  const [own] = useState<ScrollOffsets>(() => new Map());
  const offsets = useContext(AndroidScrollMemoryContext) ?? own;
  const list = useRef<VirtualListHandle>(null);
  const scrollView = useRef<ScrollView>(null);
  const [memory] = useState(() =>
    createScrollMemory({
      attached: () => (list.current ?? scrollView.current) !== null,
      scrollTo(offset) {
        if (list.current) list.current.scrollTo(offset);
        else scrollView.current?.scrollTo({ y: offset, animated: false });
      },
      onNextFrame(callback) {
        const frame = requestAnimationFrame(callback);
        return () => cancelAnimationFrame(frame);
      },
    }),
  );

  useLayoutEffect(() => memory.update(ready, scopeCurrent));
  useLayoutEffect(() => memory.open(key, offsets), [memory, key, offsets, dataRevision]);
  useLayoutEffect(() => {
    memory.show();
    return () => memory.hide();
  }, [memory, key, offsets, dataRevision, ready]);

  // Whoever leaves while something is being sent will look at the top for what has become of it.
  useEffect(() => onLeaving(() => isWriting() || memory.leave()), [memory]);

  // Lists without a key have nothing in common.
  const known = rowHeights(key ? offsets : own);
  const heights = known.get(key) ?? new Map<string, number>();
  known.set(key, heights);

  return {
    list,
    scrollView,
    onLayout: (event: LayoutChangeEvent) => memory.viewportChanged(event.nativeEvent.layout.height),
    onContentSizeChange: (_width: number, height: number) => memory.contentChanged(height),
    onTouch: memory.touched,
    onScrollBeginDrag: (event: ScrollEvent) => memory.dragged(event.nativeEvent.contentOffset.y),
    onScroll(event: ScrollEvent) {
      const { contentOffset, contentSize } = event.nativeEvent;
      if (isShown(event)) memory.scrolled(contentOffset.y, contentSize.height);
    },
    /** What a virtual list needs to be drawn at the remembered place from the start. */
    rows: { heights, startAt: offsets.get(key) ?? 0 },
  };
}
