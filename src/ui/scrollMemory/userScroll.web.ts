import type { NativeScrollEvent, NativeSyntheticEvent, ScrollViewProps } from 'react-native';

/** A browser's scroll views report no drag; there the wheel or a moving finger shows that the user scrolls. */
export function userScroll(
  onScrollBeginDrag: ScrollViewProps['onScrollBeginDrag'],
): Partial<ScrollViewProps> {
  const began = (event: { currentTarget: HTMLElement }) => {
    const contentOffset = { x: 0, y: event.currentTarget.scrollTop };
    onScrollBeginDrag?.({ nativeEvent: { contentOffset } } as NativeSyntheticEvent<NativeScrollEvent>);
  };
  return { onWheel: began, onTouchMove: began } as object as Partial<ScrollViewProps>;
}

/** A browser scrolls on when something above grows, which would carry a page away from its restored place. */
export const keptOffset = { style: { overflowAnchor: 'none' } } as object as Partial<ScrollViewProps>;
