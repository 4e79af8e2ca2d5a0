import { type ReactNode, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';

import type { AccessContext } from '../../navigation/access';
import { useAndroidRootTabs } from '../../navigation/useAndroidRootTabs';
import type { Navigate } from '../../navigation/routes';
import { useOpaqueRenderKey } from '../../navigation/useOpaqueRenderKey';
import { AndroidPageSummary, AndroidRootPageIntro } from '../../ui/pageChrome';
import { Button, ChoiceRow, Empty, Header, Notice, Screen } from '../../ui/widgets';
import { CommunityBadges } from '../CommunityBadges';
import { useAndroidCommunityRead } from '../useAndroidCommunityRead';
import { useFilteredItems } from '../useFilteredItems';
import { ALL_COLUMNS, ColumnChips } from './ColumnChips';
import { type ContentKind, contentKinds } from './communityContent';
import { CommunityProfile } from './CommunityProfile';
import { ContentCard } from './ContentCard';
import type { HomeCommunity } from './homeCommunity';
import { JoinButton } from './JoinButton';
import { useBoughtMembership } from './useBoughtMembership';
import { useBuiltInJoin } from './useBuiltInJoin';
import { useContentList } from './useContentList';
import { useHomeView } from './useHomeView';

/** Draws the way in or out of a community; `reload` reads the community again. */
export type RenderMembership = (
  community: HomeCommunity,
  member: boolean,
  reload: () => Promise<void>,
) => ReactNode;

export interface CommunityHomeProps {
  accountId: string;
  token: string;
  access: AccessContext | null;
  communityId: string;
  navigate: Navigate;
  onSelectCommunity: (communityId: string) => Promise<boolean>;
  /** Without this section the page shows a join button, for free communities alone. */
  renderMembership?: RenderMembership;
  /** The page is the communities tab itself, and the member's current community. */
  androidRootPage?: boolean;
  onDiscoverCommunities?: () => void;
  /** For acceptance tests: a paid join is played through on the phone, and no content is read. */
  acceptanceSandbox?: boolean;
}

const kinds = Object.keys(contentKinds) as ContentKind[];
const readNothing = async () => [];

/** The home of one community. It begins anew for another account, community or version of the access. */
export function CommunityAndroid(props: CommunityHomeProps) {
  const { accountId, token, communityId, access } = props;
  const scope = JSON.stringify([accountId, token, communityId, access?.contextVersion ?? 'pending']);
  return <CommunityHome key={useOpaqueRenderKey(scope)} {...props} />;
}

function CommunityHome(props: CommunityHomeProps) {
  const { accountId, token, communityId, navigate, onSelectCommunity, renderMembership } = props;
  const { androidRootPage: isRootPage = false, acceptanceSandbox = false } = props;
  const { read } = useAndroidCommunityRead(communityId, token);
  const home = useHomeView(accountId, communityId, read);
  const { value: view, error, refresh: load, reload: retry } = home;
  const { community, isMember } = view ?? { community: null, isMember: false };
  const joining = useBuiltInJoin({
    token,
    acceptanceSandbox,
    onSimulated: home.simulateMembership,
    async onJoined() {
      await onSelectCommunity(communityId);
      await load();
    },
  });
  const notice = error || joining.message;

  const [kind, setKind] = useState<ContentKind>('post');
  const [column, setColumn] = useState(ALL_COLUMNS);
  const readList = acceptanceSandbox ? readNothing : read;
  const offset = useRef((): number => 0);
  // A swipe to another list can leave one far down.
  const left = useRef({ post: 0, activity: 0, course: 0 });
  const offsetOf = (one: ContentKind) => () => (one === kind ? offset.current() : left.current[one]);
  const lists = {
    post: useContentList('post', communityId, isMember, readList, offsetOf('post')),
    activity: useContentList('activity', communityId, isMember, readList, offsetOf('activity')),
    course: useContentList('course', communityId, isMember, readList, offsetOf('course')),
  };
  useBoughtMembership(communityId, () => {
    void load();
    if (isMember) for (const one of kinds) lists[one].refresh();
  });
  const list = lists[kind];
  const isInColumn = (item: { column: string }) =>
    kind !== 'post' || column === ALL_COLUMNS || item.column === column;
  const items = useFilteredItems(list, isInColumn);

  const tab = kinds.indexOf(kind);
  const selectTab = (index: number) => {
    left.current[kind] = offset.current();
    setKind(kinds[index] ?? 'post');
    return true;
  };
  // A swipe walks through the tabs, so there must be some.
  const selectRootTab = useAndroidRootTabs(
    'communities',
    tab,
    kinds.length,
    selectTab,
    isRootPage && isMember,
  );

  return (
    <Screen
      virtualized
      androidCompact={isRootPage}
      androidScrollKey={isRootPage ? `${kind}:${column}` : undefined}
      offset={offset}
      refreshing={isMember && list.loading}
      onRefresh={() => {
        void load();
        // A column's posts may all stand on later pages.
        if (items.length < list.visibleItems.length) list.refresh();
        else list.pull();
      }}
      loadingMore={list.loadingMore}
      moreError={list.moreError}
      onEndReached={list.hasMore ? list.loadMore : undefined}
    >
      <HomeHeader {...props} name={community?.name} />
      {community && !(isRootPage && isMember) && (
        <CommunityProfile community={community}>
          {renderMembership
            ? renderMembership(community, isMember, load)
            : !community.currentUserRole && <JoinButton community={community} joining={joining} />}
        </CommunityProfile>
      )}
      {notice !== '' && <Notice>{notice}</Notice>}
      {list.refreshError !== '' && <Notice danger>{list.refreshError}</Notice>}
      {!community && (
        <Button
          title={error ? '重试读取社群' : '正在读取社群…'}
          variant="light"
          disabled={!error}
          onPress={retry}
        />
      )}
      {community && !isMember && (
        <View style={styles.closed}>
          <Empty>加入社群后可查看社群图文、活动和课堂内容。</Empty>
        </View>
      )}
      {community && isMember && (
        <>
          {isRootPage ? (
            <View style={styles.summary}>
              <AndroidPageSummary>{list.loaded && `共 ${list.total} 条内容`}</AndroidPageSummary>
              <CommunityBadges community={community} />
            </View>
          ) : (
            list.loaded && <Notice>{`共 ${list.total} 条内容`}</Notice>
          )}
          <ChoiceRow
            choices={kinds.map((one, index) => ({ value: index, label: contentKinds[one].label }))}
            selected={tab}
            onSelect={isRootPage ? (index) => void selectRootTab(index) : selectTab}
          />
          {kind === 'post' && community.contentColumns.length > 0 && (
            <ColumnChips columns={community.contentColumns} selected={column} onSelect={setColumn} />
          )}
          {items.map((item) => (
            <ContentCard key={item.id} item={item} communityName={community.name} navigate={navigate} />
          ))}
          {list.loaded && items.length === 0 && !list.hasMore && (
            <Empty>{contentKinds[kind].emptyMessage}</Empty>
          )}
        </>
      )}
    </Screen>
  );
}

function HomeHeader(props: CommunityHomeProps & { name: string | undefined }) {
  const { name, navigate, androidRootPage, onDiscoverCommunities: discover } = props;
  if (androidRootPage) {
    return (
      <AndroidRootPageIntro title="当前社群的图文、活动与课堂" actionLabel="发现更多" onAction={discover} />
    );
  }
  const goBack = () => navigate('communities');
  const action = (
    <Button title={discover ? '发现更多' : '返回'} variant="light" onPress={discover ?? goBack} />
  );
  return <Header eyebrow="COMMUNITY" title={name ?? '社群详情'} action={action} />;
}

const styles = StyleSheet.create({
  summary: { flexDirection: 'row', alignItems: 'center' },
  closed: { marginTop: 16 },
});
