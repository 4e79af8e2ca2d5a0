import {
  memo,
  useImperativeHandle,
  useLayoutEffect,
  useReducer,
  useRef,
  useState,
  type ReactNode,
  type Ref,
} from 'react';
import {
  Platform,
  ScrollView,
  StyleSheet,
  View,
  type LayoutChangeEvent,
  type ScrollViewProps,
  type ViewStyle,
} from 'react-native';

import { systemClock } from '../../platform/clock';
import type { Row } from './androidVirtualizedRows';
import { isShown } from './isShown';
import { createRowWindow, type RowHeights } from './rowWindow';

export interface VirtualListHandle {
  offset(): number;
  scrollTo(offset: number): void;
  /** The view that scrolls. */
  content(): View | null;
}

/** The kit's types leave this method out. */
export const contentOf = (scroller: ScrollView | null): View | null =>
  (scroller as { getInnerViewRef?: () => View | null } | null)?.getInnerViewRef?.() ?? null;

export interface VirtualListProps extends Omit<ScrollViewProps, 'children'> {
  ref?: Ref<VirtualListHandle>;
  rows: readonly Row[];
  /** Kept by the caller, so that a list that is built again can return to a place far down at once. */
  heights: RowHeights;
  /** Where the list will be scrolled to when it first shows the rows of these heights. */
  startAt: number;
  header?: ReactNode;
  footer?: ReactNode;
  refreshing: boolean;
  onEndReached?: () => void;
}

/** A scroll view that draws only the rows near its visible part. */
export function VirtualList(props: VirtualListProps) {
  const { ref, rows, heights, startAt, header, footer, refreshing, onEndReached, ...scrollView } = props;
  const { onScroll, onLayout, onContentSizeChange, contentContainerStyle } = scrollView;
  const scroller = useRef<ScrollView>(null);
  const endReached = useRef(onEndReached);
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const [list] = useState(() => createRowWindow(systemClock, redraw, () => endReached.current?.()));

  const keys = rows.map((row, index) => (typeof row === 'object' && row.key) || `screen-row-${index}`);
  list.use(keys, heights, startAt);
  const { first, end, above, below } = list.view();
  const { gap: anyGap = 0, rowGap = anyGap } = StyleSheet.flatten(contentContainerStyle) ?? {};
  const gap = Number(rowGap);

  useLayoutEffect(() => {
    endReached.current = onEndReached;
    list.settle();
  });
  useLayoutEffect(() => list.reloaded(), [list, refreshing]);
  useLayoutEffect(() => () => list.stop(), [list]);
  useImperativeHandle(
    ref,
    () => ({
      offset: list.offset,
      scrollTo(offset) {
        scroller.current?.scrollTo({ y: offset, animated: false });
        list.scrolled(offset);
      },
      content: () => contentOf(scroller.current),
    }),
    [list],
  );

  return (
    <ScrollView
      {...scrollView}
      ref={scroller}
      contentContainerStyle={[contentContainerStyle, { gap: 0, rowGap: 0 }, quickColumn]}
      removeClippedSubviews
      scrollEventThrottle={16}
      onScroll={(event) => {
        onScroll?.(event);
        if (isShown(event)) list.scrolled(event.nativeEvent.contentOffset.y);
      }}
      onLayout={(event) => {
        onLayout?.(event);
        list.resized({ viewport: event.nativeEvent.layout.height });
      }}
      onContentSizeChange={(width, height) => {
        onContentSizeChange?.(width, height);
        list.resized({ content: height });
      }}
    >
      {header}
      {above > 0 && <View style={{ height: above }} />}
      {rows.slice(first, end).map((row, index) => {
        const key = keys[first + index]!;
        return <MeasuredRow key={key} id={key} row={row} gap={gap} onMeasured={list.measured} />;
      })}
      {below > 0 && <View style={{ height: below }} />}
      {footer}
    </ScrollView>
  );
}

// The rows need no more than a block, and a browser lays that out twice as fast as a flexible column.
const quickColumn = Platform.OS === 'web' && ({ display: 'block' } as object as ViewStyle);

interface MeasuredRowProps {
  id: string;
  row: Row;
  gap: number;
  onMeasured: (id: string, height: number) => void;
}

const MeasuredRow = memo(function MeasuredRow({ id, row, gap, onMeasured }: MeasuredRowProps) {
  const measure = ({ nativeEvent }: LayoutChangeEvent) => {
    const { width, height } = nativeEvent.layout;
    // Without a width the whole page is hidden, and the row will have its old height again.
    if (width > 0) onMeasured(id, height + gap);
  };
  return (
    <View onLayout={measure} style={gap ? { marginBottom: gap } : undefined}>
      {row}
    </View>
  );
});
