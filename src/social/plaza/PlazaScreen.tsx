import { memo, useEffect, useMemo, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';

import { apiRequest } from '../../core/api';
import { useViewState } from '../../core/useController';
import type { AccessContext } from '../../navigation/access';
import type { Navigate } from '../../navigation/routes';
import { useIsShown } from '../../navigation/SceneLayer';
import { useAndroidRootTabs } from '../../navigation/useAndroidRootTabs';
import { useOpaqueRenderKey } from '../../navigation/useOpaqueRenderKey';
import { AndroidPlazaCaption } from '../../ui/pageChrome';
import { Button, Empty, Notice, Screen, Spoken } from '../../ui/widgets';
import { blockedAuthors } from '../blockedAuthors';
import { createPlazaFeed } from './createPlazaFeed';
import { canPublishIn, joinedCommunityIds } from './plazaAccess';
import { PlazaCard } from './PlazaCard';
import { EMPTY_FEED_TEXT, plazaFilters } from './plazaFilters';
import { PlazaToolbar } from './PlazaToolbar';
import { usePlazaStyles } from './usePlazaStyles';

export interface PlazaScreenProps {
  token: string;
  access: AccessContext | null;
  navigate: Navigate;
}

/** Each change of community builds all tabs anew; the plaza waits until somebody looks at it. */
export function PlazaScreen(props: PlazaScreenProps) {
  const isShown = useIsShown();
  const isOpen = useRef(false);
  isOpen.current ||= isShown;
  return isOpen.current && <SteadyPlaza {...props} />;
}

/** Being hidden or shown doesn't draw it again. */
const SteadyPlaza = memo(PlazaAndroid);

/** What communities have published for everyone, newest first. */
export function PlazaAndroid({ token, access, navigate }: PlazaScreenProps) {
  const [feed] = useState(() => createPlazaFeed(apiRequest));
  const state = useViewState(feed);
  useEffect(() => feed.open(token), [feed, token]);
  useEffect(() => blockedAuthors.add(feed.dropPostsOf), [feed]);
  const { filter, refreshing, message, moreError, answer } = state;
  const plazaStyles = usePlazaStyles();
  const page = state.owner === token ? state.pages[filter] : null;
  const selectTab = useAndroidRootTabs(
    'plaza',
    plazaFilters.indexOf(filter),
    plazaFilters.length,
    (index) => {
      feed.show(plazaFilters[index] ?? 'all');
      return true;
    },
  );

  const current = access?.currentCommunity;
  const shareScope = JSON.stringify([
    access?.userId ?? null,
    access?.contextVersion ?? null,
    current?.communityId ?? null,
  ]);
  const shareEnabled = !refreshing && !message && !moreError && !answer;
  const tokenKey = useOpaqueRenderKey(token);
  const cards = useMemo(() => {
    const joined = joinedCommunityIds(access);
    return page?.items.map((item) => (
      <PlazaCard
        key={`${tokenKey}:${item.submissionId}`}
        item={item}
        isMember={joined.has(item.community.id)}
        navigate={navigate}
        onMessage={feed.say}
        token={token}
        shareScope={shareScope}
        shareEnabled={shareEnabled}
      />
    ));
  }, [page, access, navigate, feed, token, tokenKey, shareScope, shareEnabled]);

  return (
    <Screen
      virtualized
      androidCompact
      androidScrollKey={filter}
      androidScrollReady={Boolean(page?.page)}
      refreshing={refreshing}
      onRefresh={feed.refresh}
      loadingMore={state.loadingMore}
      moreError={moreError}
      onEndReached={feed.loadMore}
      stickyHeader={
        <>
          <PlazaToolbar
            canPublish={canPublishIn(access)}
            filter={filter}
            navigate={navigate}
            onFilter={(value) => void selectTab(plazaFilters.indexOf(value))}
          />
          {/* Among the posts it would push away the one that was pressed, and nobody far down would see it. */}
          {answer !== '' && (
            <Spoken style={plazaStyles.answer}>
              <Notice danger>{answer}</Notice>
            </Spoken>
          )}
        </>
      }
    >
      <AndroidPlazaCaption />
      <Button title="搜索内容、社群和用户" variant="light" onPress={() => navigate('search')} />
      {message !== '' && <Notice danger>{message}</Notice>}
      {!refreshing && !page?.items.length && (
        <View style={message === '' && styles.belowSearch}>
          <Empty>{EMPTY_FEED_TEXT}</Empty>
        </View>
      )}
      {cards}
    </Screen>
  );
}

const styles = StyleSheet.create({ belowSearch: { marginTop: 12 } });
