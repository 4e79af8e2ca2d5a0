import { useLayoutEffect, useRef, useState } from 'react';
import { ActivityIndicator, FlatList, StyleSheet, Text, View } from 'react-native';

import { useScoped } from '../../core/currentness/useScoped';
import { useViewState } from '../../core/useController';
import type { Navigate } from '../../navigation/routes';
import { useOpaqueRenderKey } from '../../navigation/useOpaqueRenderKey';
import { isInForeground } from '../../platform/foreground';
import { EMPTY_FEED_TEXT, filterLabels } from '../../social/plaza/plazaFilters';
import { useIOSDesign } from '../../ui/ios/design';
import { IOSContentEntrance } from '../../ui/ios/motion';
import { PullToRefresh } from '../../ui/PullToRefresh';
import { Button, Empty, Notice } from '../../ui/widgets';
import { useStay } from '../useStay';
import { useTextStyles } from '../useTextStyles';
import {
  createSocialFeed,
  type PlazaRefreshSignal,
  refreshSequenceFor,
  type SocialFeed,
} from './createSocialFeed';
import { FeedPlaceholder, IOSContentFilters, IOSPageIntro } from './feedChrome';
import { feedHasMore, type FeedItem, submissionIdOf } from './feedPage';
import { SocialPlazaItem } from './SocialPlazaItem';

export interface SocialPlazaFeedProps {
  token: string;
  navigate: Navigate;
  accountId?: string;
  refreshSignal?: PlazaRefreshSignal | null;
}

/** The full feed, whose rows verify every like and save. */
export function SocialPlazaFeed({
  token,
  navigate,
  accountId = '',
  refreshSignal = null,
}: SocialPlazaFeedProps) {
  const { colors } = useIOSDesign().theme;
  const feed = useScoped([token], createSocialFeed);
  const feedKey = useOpaqueRenderKey(feed);
  const { filter, resets } = useViewState(feed);
  const stay = useStay(token, [], { fixed: {} });
  const sequence = refreshSequenceFor(accountId, refreshSignal);
  useLayoutEffect(() => feed.hearRefreshSignal(sequence, isInForeground()), [feed, sequence]);
  useLayoutEffect(() => feed.open(stay), [feed, stay]);

  return (
    <IOSContentEntrance style={{ backgroundColor: colors.background }}>
      <View style={styles.column}>
        <IOSPageIntro title="广场" subtitle="发现值得同行的人与事" onSearch={() => navigate('search')} />
        <IOSContentFilters items={filterLabels} selected={filter} onSelect={feed.select} />
      </View>
      <FilterList key={`${feedKey}:${resets}:${filter}`} feed={feed} token={token} navigate={navigate} />
    </IOSContentEntrance>
  );
}

function FilterList({ feed, token, navigate }: { feed: SocialFeed; token: string; navigate: Navigate }) {
  const { colors } = useIOSDesign().theme;
  const text = useTextStyles();
  const { filter, pages, errors, phase, message } = useViewState(feed);
  const page = pages[filter];
  const error = errors[filter];
  const list = useRef<FlatList<FeedItem>>(null);
  const [start] = useState(() => ({ x: 0, y: feed.offsetOf(filter) }));
  // The first rows may end above the remembered place, so it's sought until enough of them are drawn.
  const isSeeking = useRef(start.y > 0);

  const whileEmpty = phase ? <FeedPlaceholder /> : error ? null : <Empty>{EMPTY_FEED_TEXT}</Empty>;
  const footer = (
    <View style={styles.footer}>
      {error !== '' && (
        <>
          <Notice danger>{error}</Notice>
          <Button title="重新加载广场" variant="light" onPress={feed.retry} />
        </>
      )}
      {phase === 'more' && <ActivityIndicator aria-label="正在加载更多内容" color={colors.accent} />}
      {!phase && page.items.length > 0 && !feedHasMore(page) && (
        <Text style={[text.footnote, styles.count]}>{`已显示 ${page.items.length} 条内容`}</Text>
      )}
    </View>
  );

  return (
    <FlatList
      ref={list}
      data={page.items}
      keyExtractor={submissionIdOf}
      renderItem={({ item }) => (
        <SocialPlazaItem item={item} token={token} navigate={navigate} onMessage={feed.say} />
      )}
      ListHeaderComponent={message === '' ? null : <Notice>{message}</Notice>}
      ListEmptyComponent={whileEmpty}
      ListFooterComponent={footer}
      contentContainerStyle={styles.column}
      contentOffset={start}
      onContentSizeChange={() => {
        if (isSeeking.current) list.current?.scrollToOffset({ offset: start.y, animated: false });
      }}
      onScrollBeginDrag={() => (isSeeking.current = false)}
      onScroll={({ nativeEvent: { contentOffset } }) => {
        if (contentOffset.y >= start.y - 1) isSeeking.current = false;
        feed.rememberOffset(filter, contentOffset.y);
      }}
      scrollEventThrottle={100}
      refreshControl={<PullToRefresh refreshing={phase === 'refresh'} onRefresh={feed.refresh} />}
      // The error changes the list's length, which would otherwise ask for the failed page again and again.
      onEndReached={error ? undefined : feed.loadMore}
      onEndReachedThreshold={0.5}
      initialNumToRender={8}
      maxToRenderPerBatch={8}
      windowSize={7}
      removeClippedSubviews={false}
      testID="social-plaza-feed"
    />
  );
}

const styles = StyleSheet.create({
  column: { width: '100%', maxWidth: 760, alignSelf: 'center', paddingHorizontal: 16 },
  footer: { paddingTop: 16, paddingBottom: 96 },
  count: { textAlign: 'center' },
});
