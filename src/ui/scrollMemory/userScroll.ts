import type { ScrollViewProps } from 'react-native';

/** The props of a scroll view that tell when the user takes it over. */
export function userScroll(
  onScrollBeginDrag: ScrollViewProps['onScrollBeginDrag'],
): Partial<ScrollViewProps> {
  return { onScrollBeginDrag };
}

/** The props of a scroll view that stays at its offset while its content grows. A phone's does by itself. */
export const keptOffset: Partial<ScrollViewProps> = {};
