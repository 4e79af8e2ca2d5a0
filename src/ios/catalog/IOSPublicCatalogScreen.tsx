import { useState } from 'react';
import { Text } from 'react-native';

import { apiRequest } from '../../core/api';
import { useIOSReadScope } from '../../core/currentness/useIOSReadScope';
import { withPageParams } from '../../core/paging/pages';
import { usePagedList } from '../../core/paging/usePagedList';
import type { Navigate } from '../../navigation/routes';
import { OpaqueRenderScope } from '../../navigation/useOpaqueRenderKey';
import { useIOSRouteFocus } from '../../ui/ios/routeContext';
import { Button, ChoiceRow, Empty, Field, Header, Notice, Screen, SkeletonRows } from '../../ui/widgets';
import { useTextStyles } from '../useTextStyles';
import {
  activityLine,
  ALL_CATEGORIES,
  type CatalogEntry,
  categoriesOf,
  courseLine,
  matchingCourses,
  readCatalogPage,
} from './catalogEntry';
import { IOSContentCard } from './IOSContentCard';

const catalogs = {
  activities: {
    eyebrow: 'ACTIVITIES',
    title: '活动目录',
    note: '浏览公开活动；本版不发起报名或支付。',
    empty: '暂无公开活动',
    card: 'activity',
    screen: 'activityDetail',
    cover: 'posterUrl',
    lineOf: activityLine,
  },
  courses: {
    eyebrow: 'COURSES',
    title: '课程目录',
    note: '浏览公开课程；本版不发起购买或领取。',
    empty: '暂无公开课程',
    card: 'course',
    screen: 'courseDetail',
    cover: 'coverUrl',
    lineOf: courseLine,
  },
} as const;

export interface IOSPublicCatalogScreenProps {
  kind: keyof typeof catalogs;
  scopeKey: string;
  navigate: Navigate;
}

/** All public courses or activities, as someone sees them who isn't signed in. */
export function IOSPublicCatalogScreen({ kind, scopeKey, navigate }: IOSPublicCatalogScreenProps) {
  return (
    <OpaqueRenderScope identity={JSON.stringify([kind, scopeKey])}>
      <Catalog kind={kind} navigate={navigate} />
    </OpaqueRenderScope>
  );
}

function Catalog({ kind, navigate }: Omit<IOSPublicCatalogScreenProps, 'scopeKey'>) {
  const catalog = catalogs[kind];
  const text = useTextStyles();
  const { focused } = useIOSRouteFocus();
  const [search, setSearch] = useState('');
  const [category, setCategory] = useState(ALL_CATEGORIES);
  const isCurrent = useIOSReadScope(JSON.stringify([kind, search, category]), focused);
  const list = usePagedList<CatalogEntry>({
    scopeKey: kind,
    identify: ({ id }) => id,
    paused: !focused,
    replaceOnRefresh: true,
    loadPage: async (page, pageSize, signal) =>
      readCatalogPage(await apiRequest(withPageParams(`/${kind}/page`, page, pageSize), { signal })),
  });
  const { visibleItems: items, loaded, loading, loadingMore, error, hasMore } = list;
  const kept = kind === 'courses' ? matchingCourses(items, category, search) : items;
  const isSettled = focused && loaded && !loading && !error;
  const canLoadMore = focused && hasMore && !loading && !error;

  const controls = (
    <>
      <Header
        eyebrow={catalog.eyebrow}
        title={catalog.title}
        action={<Button title="返回广场" variant="light" onPress={() => isCurrent() && navigate('plaza')} />}
      />
      <Text style={[text.footnote, spaced]}>{catalog.note}</Text>
      {kind === 'courses' && (
        <>
          <Field
            accessibilityLabel="搜索已加载课程"
            placeholder="搜索已加载课程"
            value={search}
            onChangeText={(typed) => isCurrent() && setSearch(typed)}
          />
          <ChoiceRow
            layout="scrollingChips"
            role="button"
            choices={categoriesOf(items, category).map((value) => ({ value, label: value }))}
            selected={category}
            onSelect={(chosen) => isCurrent() && setCategory(chosen)}
          />
          <Text style={[text.footnote, spaced]}>筛选范围为已加载课程；加载更多后继续筛选。</Text>
        </>
      )}
    </>
  );

  return (
    <Screen
      virtualized
      keptAbove={controls}
      refreshing={loading}
      onRefresh={list.refresh}
      loadingMore={loadingMore}
      onEndReached={() => canLoadMore && list.loadMore()}
    >
      {(loading || (focused && !loaded && !error)) && <SkeletonRows count={3} />}
      {error !== '' && (
        <>
          <Notice danger>{error}</Notice>
          <Button
            title={items.length > 0 ? '重试加载更多' : '重新加载目录'}
            variant="light"
            disabled={!focused || loadingMore}
            onPress={list.retry}
          />
        </>
      )}
      {isSettled && items.length === 0 && <Empty>{catalog.empty}</Empty>}
      {isSettled && items.length > 0 && kept.length === 0 && (
        <Empty>
          {hasMore ? '已加载课程中没有匹配项，可继续加载更多或调整筛选。' : '没有匹配的课程，请调整筛选。'}
        </Empty>
      )}
      {kept.map((entry) => (
        <IOSContentCard
          key={entry.id}
          kind={catalog.card}
          title={entry.title}
          description={entry.description}
          metadata={catalog.lineOf(entry)}
          coverUrl={entry[catalog.cover]}
          onOpen={() => isCurrent() && navigate(catalog.screen, entry.id)}
        />
      ))}
      {!loading && items.length > 0 && (
        <Text style={text.footnote}>{`已显示 ${items.length} / 共 ${list.total} 项`}</Text>
      )}
      {canLoadMore && (
        <Button
          title={loadingMore ? '正在加载…' : '加载更多'}
          variant="light"
          disabled={loadingMore}
          onPress={list.loadMore}
        />
      )}
    </Screen>
  );
}

const spaced = { marginBottom: 12 };
