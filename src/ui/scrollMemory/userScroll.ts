import type { ScrollViewProps } from 'react-native';

/** The props of a scroll view that tell when the user takes it over. */
export function userScroll(
  onScrollBeginDrag: ScrollViewProps['onScrollBeginDrag'],
): Partial<ScrollViewProps> {
  return { onScrollBeginDrag };
}
