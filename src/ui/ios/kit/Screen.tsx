import { useState } from 'react';
import { Platform, ScrollView, useWindowDimensions, View, type ScrollViewProps } from 'react-native';

import { PullToRefresh } from '../../PullToRefresh';
import { SafeArea } from '../../SafeArea';
import type { ScreenProps as AndroidScreenProps } from '../../Screen';
import { IOSAppearanceBackdrop } from '../IOSAppearanceBackdrop';
import { IOSContentEntrance } from '../motion';
import { IOSKeyboardAvoidingFrame } from '../IOSKeyboardAvoidingFrame';
import { useIOSRouteFocus } from '../routeContext';
import { BrandLoadingIndicator, SkeletonRows } from './loading';
import { ScreenList } from './ScreenList';
import { createScrollPositions } from './scrollPositions';
import { styles } from './styles';
import { useKitLook } from './useKitLook';

export type ScreenProps = Omit<
  AndroidScreenProps,
  `android${string}` | `kept${string}` | 'pullable' | 'moreError' | 'offset'
>;

/** The frame of a page. As a list with a `scrollPositionKey`, it comes back to its place with the focus. */
export function Screen(props: ScreenProps) {
  const { children, refreshing = false, virtualized = false, onRefresh, stickyHeader } = props;
  const { scrollPositionKey: key, scrollPositionReady = true } = props;
  const { colors, theme } = useKitLook();
  const { width, fontScale } = useWindowDimensions();
  const { native, focused } = useIOSRouteFocus();
  const [positions] = useState(createScrollPositions);
  const position = positions.follow(key, scrollPositionReady && (!native || focused));

  const pullable = Boolean(onRefresh && (virtualized || props.scrollRefreshEnabled));
  const column = [
    styles.content,
    {
      paddingHorizontal: width < 768 ? 16 : 32,
      paddingBottom: Math.max(112, 96 + 18 * fontScale),
      backgroundColor: theme?.appearance === 'goldglass' ? 'transparent' : colors.background,
    },
    props.contentContainerStyle,
  ];
  const header = stickyHeader ? <View style={styles.stickyHeaderShell}>{stickyHeader}</View> : null;
  const loading = refreshing && !pullable && (
    <View aria-live="polite" style={{ gap: 8, marginBottom: 12 }}>
      <BrandLoadingIndicator label="内容加载中" testID="screen-loading-indicator" />
      <SkeletonRows compact />
    </View>
  );
  const scrolling: ScrollViewProps = {
    // A browser reports a drag for every scroll, also when it brings the field that is typed in into view.
    keyboardDismissMode: Platform.OS === 'web' ? 'none' : 'on-drag',
    keyboardShouldPersistTaps: 'handled',
    stickyHeaderIndices: header ? [0] : undefined,
    refreshControl: pullable ? (
      <PullToRefresh
        refreshing={refreshing}
        onRefresh={onRefresh}
        tintColor={styles.refreshIndicator.color}
      />
    ) : undefined,
  };

  return (
    <SafeArea
      edges={['top', 'left', 'right']}
      style={[styles.safe, { backgroundColor: colors.background }]}
      testID="screen-safe-area"
    >
      <IOSAppearanceBackdrop />
      <IOSContentEntrance>
        <IOSKeyboardAvoidingFrame>
          {virtualized ? (
            <ScreenList
              key={key ? `${key}:${position.generation}` : undefined}
              {...scrolling}
              position={key ? position : undefined}
              header={
                header || loading ? (
                  <View>
                    {header}
                    {loading}
                  </View>
                ) : null
              }
              footer={
                props.loadingMore ? (
                  <BrandLoadingIndicator label="加载更多内容" testID="screen-loading-more-indicator" />
                ) : null
              }
              contentContainerStyle={column}
              onEndReached={props.onEndReached}
            >
              {children}
            </ScreenList>
          ) : (
            <ScrollView
              {...scrolling}
              alwaysBounceVertical={pullable}
              contentContainerStyle={styles.scrollContent}
            >
              {header}
              <View style={column}>
                {loading}
                {children}
              </View>
            </ScrollView>
          )}
        </IOSKeyboardAvoidingFrame>
      </IOSContentEntrance>
    </SafeArea>
  );
}
