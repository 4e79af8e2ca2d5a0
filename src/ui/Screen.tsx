import { useContext, useImperativeHandle, useRef, type ReactNode, type Ref } from 'react';
import {
  Platform,
  ScrollView,
  useWindowDimensions,
  View,
  type LayoutChangeEvent,
  type ScrollViewProps,
  type StyleProp,
  type ViewStyle,
} from 'react-native';

import { AndroidAppearanceBackdrop, BackdropCover } from './appearance/AndroidAppearanceBackdrop';
import { useResolvedAppearance } from './appearance/useAndroidAppearance';
import { IOSKeyboardAvoidingFrame } from './ios/IOSKeyboardAvoidingFrame';
import { androidPageStyles, AndroidShellInsetsContext } from './pageChrome';
import { goOn, PageSightContext, usePageSight } from './pageSight';
import { PullToRefresh } from './PullToRefresh';
import { SafeArea } from './SafeArea';
import { useAndroidScrollMemory } from './scrollMemory/useAndroidScrollMemory';
import { keptOffset, userScroll } from './scrollMemory/userScroll';
import { useSocialStyles } from './socialStyles/socialStyles';
import { layout, spacing } from './tokens';
import { androidVirtualizedRows } from './virtualList/androidVirtualizedRows';
import { contentOf, VirtualList } from './virtualList/VirtualList';
import { BrandLoadingIndicator } from './widgets/BrandLoadingIndicator';
import { Button } from './widgets/Button';
import { Notice } from './widgets/Notice';
import { SkeletonRows } from './widgets/SkeletonRows';

export interface ScreenProps {
  /** The page's widgets, top to bottom. */
  children?: ReactNode;
  /** A load of the page's content is running. */
  refreshing?: boolean;
  /** Draws only the rows near the visible part: for long pages. */
  virtualized?: boolean;
  /** Stand above and below the rows of a virtualised page, and keep their state however far it's scrolled. */
  keptAbove?: ReactNode;
  keptBelow?: ReactNode;
  /** Pull to refresh; without it the page can't be pulled. */
  onRefresh?: () => void;
  /** False withholds the pull for a while. Taking `onRefresh` away would build the page anew, and lose its input. */
  pullable?: boolean;
  /** Near the end of a virtualised page. It may be called while a load is running. */
  onEndReached?: () => void;
  loadingMore?: boolean;
  /** Why no more has come: stands at the end, with a button that asks for it again. */
  moreError?: string;
  /** Tells how far a virtualised page is scrolled. */
  offset?: Ref<() => number>;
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

/** The frame of almost every page: one scrolling column on the appearance's background. */
export function Screen(props: ScreenProps) {
  const { children, refreshing = false, virtualized = false, onRefresh, pullable, stickyHeader } = props;
  const { androidCompact: compact = false, androidScrollKey: scrollKey } = props;
  const styles = useSocialStyles();
  const { magic } = useResolvedAppearance();
  const insideShell = useContext(AndroidShellInsetsContext);
  const { width, fontScale } = useWindowDimensions();
  const memory = useAndroidScrollMemory(
    scrollKey,
    props.androidScrollReady,
    props.androidScrollScopeCurrent,
    props.androidScrollDataRevision,
  );

  const { scrollView, list } = memory;
  useImperativeHandle(props.offset, () => () => list.current?.offset() ?? 0, [list]);
  const frame = useRef<View>(null);
  const headerHeight = useRef(0);
  const sight = usePageSight({
    frame,
    headerHeight,
    content: () => list.current?.content() ?? contentOf(scrollView.current),
    scrollTo(y) {
      if (list.current) list.current.scrollTo(y);
      else scrollView.current?.scrollTo({ y, animated: false });
    },
  });

  const keptHeight = useRef<number | null>(null);
  /** By the key of the list below, since each one has been scrolled to a place of its own. */
  const keptHeights = useRef(new Map<string | undefined, number>());
  /** On Android, what grows above the rows pushes away the one that was pressed. A browser leaves it in place by itself. */
  function keepRowsInPlace({ nativeEvent }: LayoutChangeEvent): void {
    const { width, height } = nativeEvent.layout;
    // Without a width the whole page is hidden, and whoever comes back to it finds their place by other means.
    if (width === 0) {
      if (sight.isTouched()) goOn();
      return;
    }
    const before = keptHeights.current.get(scrollKey) ?? height;
    keptHeight.current = height;
    keptHeights.current.set(scrollKey, height);
    const offset = list.current?.offset() ?? 0;
    if (Platform.OS !== 'web' && height !== before && offset > before && sight.isTouched())
      list.current?.scrollTo(offset + height - before);
  }

  const column = [
    styles.content,
    {
      paddingHorizontal: width < 768 ? layout.mobileGutter : spacing.xxl,
      // Keeps the last widget clear of the tab bar.
      paddingBottom: Math.max(112, 96 + 18 * fontScale),
    },
    compact && androidPageStyles.content,
    magic && transparent,
    props.contentContainerStyle,
  ];
  const header = stickyHeader && (
    <View
      style={[styles.stickyHeaderShell, compact && androidPageStyles.stickyHeader, magic && transparent]}
      onLayout={({ nativeEvent }) => (headerHeight.current = nativeEvent.layout.height)}
    >
      <BackdropCover />
      {stickyHeader}
    </View>
  );
  const loading = refreshing && !onRefresh && (
    <View style={styles.inlineLoading}>
      <BrandLoadingIndicator label="内容加载中" testID="screen-loading-indicator" />
      <SkeletonRows compact />
    </View>
  );

  const scrolling: ScrollViewProps = {
    // A browser reports a drag for every scroll, also when it brings the field that is typed in into view.
    keyboardDismissMode: Platform.OS === 'web' ? 'none' : 'on-drag',
    keyboardShouldPersistTaps: 'handled',
    scrollEventThrottle: 16,
    onLayout: memory.onLayout,
    onContentSizeChange: memory.onContentSizeChange,
    onScroll: memory.onScroll,
    ...userScroll((event) => {
      goOn();
      memory.onScrollBeginDrag(event);
    }),
  };

  return (
    <SafeArea edges={insideShell ? ['left', 'right'] : ['top', 'left', 'right']} style={styles.safe}>
      <AndroidAppearanceBackdrop />
      <IOSKeyboardAvoidingFrame>
        <View
          ref={frame}
          collapsable={false}
          style={fill}
          onStartShouldSetResponderCapture={() => {
            memory.onTouch();
            // What is kept above may have grown under another key.
            if (keptHeight.current !== null) keptHeights.current.set(scrollKey, keptHeight.current);
            return sight.seeTouch();
          }}
        >
          <PageSightContext value={sight}>
            {virtualized ? (
              <VirtualList
                {...scrolling}
                {...memory.rows}
                ref={list}
                rows={androidVirtualizedRows(children)}
                header={
                  <View>
                    {header}
                    {loading}
                    <View onLayout={keepRowsInPlace}>{props.keptAbove}</View>
                  </View>
                }
                footer={
                  <View>
                    {props.loadingMore && (
                      <View style={asHighAsError}>
                        <BrandLoadingIndicator label="加载更多内容" testID="screen-loading-more-indicator" />
                      </View>
                    )}
                    {props.onEndReached && !!props.moreError && (
                      <>
                        <Notice danger>{props.moreError}</Notice>
                        <Button title="重新加载" variant="light" onPress={props.onEndReached} />
                      </>
                    )}
                    {props.keptBelow}
                  </View>
                }
                stickyHeaderIndices={header ? [0] : undefined}
                contentContainerStyle={column}
                refreshControl={
                  onRefresh && (
                    <PullToRefresh refreshing={refreshing} onRefresh={onRefresh} enabled={pullable} />
                  )
                }
                refreshing={refreshing}
                onEndReached={props.onEndReached}
                testID="virtualized-screen"
              />
            ) : (
              <ScrollView
                {...scrolling}
                {...(scrollKey ? keptOffset : {})}
                ref={scrollView}
                contentContainerStyle={styles.scrollContent}
                stickyHeaderIndices={header ? [0] : undefined}
                refreshControl={
                  onRefresh && (
                    <PullToRefresh
                      refreshing={refreshing}
                      onRefresh={onRefresh}
                      enabled={pullable}
                      colors={[styles.refreshIndicator.color]}
                      testID="android-screen-refresh-control"
                    />
                  )
                }
              >
                {header}
                <View style={column}>
                  {loading}
                  {children}
                </View>
              </ScrollView>
            )}
          </PageSightContext>
        </View>
      </IOSKeyboardAvoidingFrame>
    </SafeArea>
  );
}

const fill = { flex: 1 };
/** So the button that asks again is back under the finger if that was in vain. */
const asHighAsError = { minHeight: 130 };
const transparent = { backgroundColor: 'transparent' };
