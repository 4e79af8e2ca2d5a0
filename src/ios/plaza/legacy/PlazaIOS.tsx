import { useLayoutEffect, useState } from 'react';
import { Text, View } from 'react-native';

import { apiRequest } from '../../../core/api';
import { useViewState } from '../../../core/useController';
import { canPublishIn, joinedCommunityIds } from '../../../social/plaza/plazaAccess';
import { EMPTY_FEED_TEXT, type PlazaFilter } from '../../../social/plaza/plazaFilters';
import type { PlazaScreenProps } from '../../../social/plaza/PlazaScreen';
import { Empty, Header, Notice, Screen } from '../../../ui/widgets';
import { useTextStyles } from '../../useTextStyles';
import { createLegacyFeed } from './createLegacyFeed';
import { PlazaCard } from './PlazaCard';
import { PlazaToolbar } from './PlazaToolbar';

export function PlazaIOS(props: PlazaScreenProps) {
  return <LegacyPlazaScreen {...props} />;
}

export function LegacyPlazaScreen({ token, access, navigate }: PlazaScreenProps) {
  const text = useTextStyles();
  const [filter, setFilter] = useState<PlazaFilter>('all');
  const [feed] = useState(() => createLegacyFeed(apiRequest));
  const { pages, refreshes, loadingMore, message } = useViewState(feed);
  useLayoutEffect(() => void feed.refresh(token, filter), [feed, token, filter]);
  const { items } = pages[filter];
  const joined = joinedCommunityIds(access);

  return (
    <Screen
      virtualized
      refreshing={refreshes > 0}
      onRefresh={() => void feed.refresh(token, filter)}
      loadingMore={loadingMore}
      onEndReached={() => void feed.loadMore(token, filter)}
      stickyHeader={
        <PlazaToolbar
          canPublish={canPublishIn(access)}
          filter={filter}
          navigate={navigate}
          onFilter={setFilter}
        />
      }
    >
      <Header eyebrow="PLAZA" title="广场" />
      <View style={{ marginBottom: 8 }}>
        <Text style={text.headline}>发现社群正在创造价值！</Text>
        <Text style={text.footnote}>所有公开内容均需审核</Text>
      </View>
      {message !== '' && <Notice danger>{message}</Notice>}
      {refreshes === 0 && items.length === 0 && <Empty>{EMPTY_FEED_TEXT}</Empty>}
      {items.map((item) => (
        <PlazaCard
          key={item.submissionId}
          item={item}
          isMember={joined.has(item.community.id)}
          navigate={navigate}
          onMessage={feed.say}
          token={token}
        />
      ))}
    </Screen>
  );
}
