import { useCallback, useContext, useState } from 'react';

import { apiRequest } from '../../core/api';
import { useAndroidClientLease } from '../../core/currentness/useAndroidClientLease';
import { AndroidNavigationContext } from '../../navigation/navigationContext';
import { type Navigate, type Route, sameRoute } from '../../navigation/routes';
import { useLatest } from '../../navigation/useLatest';
import { useOpaqueRenderKey } from '../../navigation/useOpaqueRenderKey';
import { AndroidListStatus } from '../../ui/AndroidListStatus';
import { AndroidScrollMemoryContext } from '../../ui/scrollMemory/AndroidScrollMemoryContext';
import { Button, Notice, Screen } from '../../ui/widgets';
import { AndroidCatalogCommunityFilter } from './AndroidCatalogCommunityFilter';
import { CatalogCard } from './CatalogCard';
import { CatalogHeader } from './CatalogHeader';
import type { AndroidCatalogItem, AndroidCatalogKind } from './catalogueItem';
import {
  androidCourseListReturnState,
  type CourseListFilter,
  type CourseListReturnState,
} from './courseListReturnState';
import { createAndroidPublicCatalogClient } from './createAndroidPublicCatalogClient';
import { useRestoredCoursePages } from './useRestoredCoursePages';

export interface AndroidPublicCatalogProps {
  accountId: string;
  token: string;
  kind: AndroidCatalogKind;
  navigate: Navigate;
}

/** The public courses or activities of all communities. What a session left is gone with its scope. */
export function AndroidPublicCatalogScreen(props: AndroidPublicCatalogProps) {
  const navigation = useContext(AndroidNavigationContext);
  const session = useOpaqueRenderKey(JSON.stringify([props.accountId, props.token, props.kind]));
  const scope = useOpaqueRenderKey(navigation?.scopeIdentity());
  return <CatalogSession key={`${session}:${scope}`} {...props} />;
}

function CatalogSession(props: AndroidPublicCatalogProps) {
  const navigation = useContext(AndroidNavigationContext);
  const [{ scope, returnState }] = useState(() => {
    const own = {};
    const identity = navigation?.scopeIdentity() ?? own;
    const state = androidCourseListReturnState(navigation ?? own, identity, `catalog:${props.kind}`);
    return { scope: identity, returnState: state };
  });
  const [community, setCommunity] = useState(returnState.filter);
  return (
    <AndroidScrollMemoryContext.Provider value={returnState.offsets}>
      <CatalogList
        key={community?.id ?? 'all'}
        {...props}
        community={community}
        returnState={returnState}
        isInScope={() => !navigation || navigation.scopeIdentity() === scope}
        onChoose={(choice) => {
          returnState.setFilter(choice);
          setCommunity(choice);
        }}
      />
    </AndroidScrollMemoryContext.Provider>
  );
}

interface CatalogListProps extends AndroidPublicCatalogProps {
  /** Null for all communities. */
  community: CourseListFilter | null;
  returnState: CourseListReturnState;
  isInScope: () => boolean;
  onChoose: (community: CourseListFilter | null) => void;
}

const TEXTS = {
  courses: {
    title: '课程',
    notice: '在课程详情中查看目录、领取免费课程或核对已有学习权限。',
    unit: '门',
    empty: '暂无已发布课程',
    screen: 'courseDetail',
  },
  activities: {
    title: '活动',
    notice: '进入活动查看票种和报名条件，确认后再报名。',
    unit: '场',
    empty: '暂无活动',
    screen: 'activities',
  },
} as const;

function backLabel(previous: Route | null | undefined): string {
  if (!previous || previous.screen === 'plaza') return '返回广场';
  return previous.screen === 'myCourses' ? '返回我的课程' : '返回上一页';
}

function CatalogList(props: CatalogListProps) {
  const { accountId, token, kind, navigate, community, returnState, isInScope, onChoose } = props;
  const texts = TEXTS[kind];
  const navigation = useContext(AndroidNavigationContext);
  const lease = useAndroidClientLease('catalogue');
  const [{ client, isCurrent }] = useState(() => {
    const check = () => lease.isCurrent() && isInScope();
    const scope = { accountId, token, request: apiRequest, isCurrent: check };
    return { client: createAndroidPublicCatalogClient(scope), isCurrent: check };
  });
  const [isFilterOpen, setFilterOpen] = useState(false);

  const list = useRestoredCoursePages<AndroidCatalogItem>({
    scopeKey: kind,
    identify: ({ id }) => id,
    loadPage: (page, pageSize, signal) => client.page(kind, page, pageSize, signal, community?.id ?? null),
    returnState,
    isCurrent,
  });
  const { visibleItems: items, error, moreError, hasMore, loadingMore, canLoadMore } = list;

  const shown = useLatest(items);
  const open = useCallback(
    (item: AndroidCatalogItem) => {
      if (isCurrent() && shown.current.includes(item)) navigate(TEXTS[item.kind].screen, item.id);
    },
    [isCurrent, shown, navigate],
  );
  const previous = navigation?.previousRoute();
  const goBack = () => {
    if (isCurrent()) navigate(previous?.screen ?? 'plaza', previous?.entityId);
  };
  const isOnShow = () => !navigation || sameRoute(navigation.currentRoute(), { screen: kind });

  return (
    <>
      <Screen
        virtualized
        androidCompact
        androidScrollKey={`catalog:${kind}:${community?.id ?? 'all'}`}
        androidScrollReady={list.isReady}
        androidScrollScopeCurrent={() => isCurrent() && list.isAccepted && isOnShow()}
        androidScrollDataRevision={list.revision}
        refreshing={list.loading}
        onRefresh={list.refresh}
        loadingMore={loadingMore}
        onEndReached={hasMore && !error && !list.restoring ? list.loadMore : undefined}
        stickyHeader={<CatalogHeader title={texts.title} backLabel={backLabel(previous)} onBack={goBack} />}
      >
        <Notice>{texts.notice}</Notice>
        <Button
          title={`筛选社群：${community?.name ?? '全部社群'}`}
          variant="light"
          onPress={() => setFilterOpen(isCurrent())}
        />
        <AndroidListStatus
          {...list}
          error={moreError ? '' : error}
          count={items.length}
          name={texts.title}
          unit={texts.unit}
          emptyMessage={texts.empty}
          onRetry={list.retry}
        />
        {items.map((item) => (
          <CatalogCard key={item.id} item={item} onPress={open} />
        ))}
        {moreError !== '' && <Notice danger>{moreError}</Notice>}
        {hasMore && (
          <Button
            title={`${error && canLoadMore ? '重试加载更多' : '加载更多'}${texts.title}`}
            variant="light"
            disabled={loadingMore || !canLoadMore}
            onPress={list.loadMore}
          />
        )}
      </Screen>
      {isFilterOpen && (
        <AndroidCatalogCommunityFilter
          client={client}
          isCurrent={isCurrent}
          selected={community}
          onSelect={(choice) => {
            setFilterOpen(false);
            onChoose(choice);
          }}
          onClose={() => setFilterOpen(false)}
        />
      )}
    </>
  );
}
