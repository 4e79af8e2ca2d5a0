import { Children, isValidElement, useRef, useState, type ReactElement, type ReactNode } from 'react';
import { FlatList, type ScrollViewProps } from 'react-native';

import { userScroll } from '../../scrollMemory/userScroll';
import type { ScrollGeneration } from './scrollPositions';

interface ScreenListProps extends ScrollViewProps {
  header: ReactElement | null;
  footer: ReactElement | null;
  onEndReached?: () => void;
  /** None for a list that keeps no place. */
  position?: ScrollGeneration;
}

const keyOf = (row: ReactNode, index: number) => (isValidElement(row) && row.key) || `screen-row-${index}`;

/** The list form of a page. Each child is one row, also a fragment of several widgets. */
export function ScreenList({ children, header, footer, position, ...scrolling }: ScreenListProps) {
  const list = useRef<FlatList<ReactNode>>(null);
  const [contentOffset] = useState({ x: 0, y: position?.offset ?? 0 });
  // Rows come in batches, so the list may have to grow several times before it reaches its place.
  const isReturning = useRef(contentOffset.y > 0);
  const arrive = () => void (isReturning.current = false);
  const keepsPlace: ScrollViewProps | undefined = position && {
    ...userScroll(arrive),
    contentOffset,
    scrollEventThrottle: 100,
    onScroll({
      nativeEvent: {
        contentOffset: { y },
      },
    }) {
      if (y >= contentOffset.y - 1) arrive();
      position.save(y);
    },
    onContentSizeChange() {
      if (isReturning.current) list.current?.scrollToOffset({ offset: contentOffset.y, animated: false });
    },
  };
  return (
    <FlatList<ReactNode>
      {...scrolling}
      {...keepsPlace}
      ref={list}
      data={Children.toArray(children)}
      keyExtractor={keyOf}
      renderItem={({ item }) => <>{item}</>}
      initialNumToRender={8}
      maxToRenderPerBatch={8}
      updateCellsBatchingPeriod={40}
      windowSize={7}
      removeClippedSubviews
      onEndReachedThreshold={0.5}
      ListHeaderComponent={header}
      ListFooterComponent={footer}
      testID="virtualized-screen"
    />
  );
}
