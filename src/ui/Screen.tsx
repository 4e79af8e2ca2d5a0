import type { ReactNode } from 'react';
import { ScrollView, View, type StyleProp, type ViewStyle } from 'react-native';

import { layout, socialTokens, spacing } from './tokens';

export interface ScreenProps {
  /** The page's widgets, top to bottom. */
  children?: ReactNode;
  /** A load of the page's content is running. */
  refreshing?: boolean;
  /** Draw only the rows near the visible part: for long pages. */
  virtualized?: boolean;
  /** Pull to refresh; without it the page can't be pulled. */
  onRefresh?: () => void;
  /** Called near the end of a virtualised page, possibly more than once. */
  onEndReached?: () => void;
  loadingMore?: boolean;
  /** Stays at the top while the page scrolls. */
  stickyHeader?: ReactNode;
  /** The tighter spacing of the root pages. */
  androidCompact?: boolean;
  contentContainerStyle?: StyleProp<ViewStyle>;
  /** The page's place is remembered under this key. */
  androidScrollKey?: string;
  /** The content that the remembered place refers to is there. */
  androidScrollReady?: boolean;
  androidScrollScopeCurrent?: () => boolean;
  /** A change goes back to the place remembered last. */
  androidScrollDataRevision?: number;
  /** For the other presentation's scaffold; ignored here. */
  scrollRefreshEnabled?: boolean;
  scrollPositionKey?: string;
  scrollPositionReady?: boolean;
}

export function Screen({ children, stickyHeader, contentContainerStyle }: ScreenProps) {
  return (
    <ScrollView>
      {stickyHeader}
      <View style={[column, contentContainerStyle]}>{children}</View>
    </ScrollView>
  );
}

const column: ViewStyle = {
  width: '100%',
  maxWidth: socialTokens.contentMaxWidth,
  alignSelf: 'center',
  paddingTop: spacing.lg,
  paddingHorizontal: layout.mobileGutter,
};
