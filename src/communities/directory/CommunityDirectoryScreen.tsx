import { useState } from 'react';
import { Text } from 'react-native';

import { readMemberAccess } from '../../core/session/memberAccess';
import type { AccessContext } from '../../navigation/access';
import { useAndroidReturnScene } from '../../navigation/returnScene';
import type { Navigate } from '../../navigation/routes';
import { AndroidListStatus } from '../../ui/AndroidListStatus';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { AndroidPageSummary, AndroidRootPageIntro, AndroidSectionHeading } from '../../ui/pageChrome';
import { socialTypography } from '../../ui/tokens';
import { Button, Card, Empty, Field, Notice, Outcome, Row, Screen } from '../../ui/widgets';
import { useAndroidCommunityRead } from '../useAndroidCommunityRead';
import { useFilteredItems } from '../useFilteredItems';
import { CommunityCard } from './CommunityCard';
import { type DirectoryCommunity, matchesFilter } from './directoryCommunity';
import { useAccessCheck } from './useAccessCheck';
import { useCommunityList } from './useCommunityList';
import { useOpenCommunity } from './useOpenCommunity';

export interface CommunityDirectoryProps {
  accountId: string;
  token: string;
  access: AccessContext | null;
  navigate: Navigate;
  onSelectCommunity: (communityId: string) => Promise<boolean>;
  onRefreshAccess: () => Promise<AccessContext | null>;
  /** There is a current community to go back to. */
  showBack: boolean;
}

const summary = (total: number, shown: number) => `共 ${total} 个 · 当前显示 ${shown} 个 · 每批 10 个`;

/** The member's own communities, and all public ones to find others in. */
export function CommunityDirectoryScreen(props: CommunityDirectoryProps) {
  const { accountId, token, access, navigate, onSelectCommunity, onRefreshAccess, showBack } = props;
  const { visible, revision } = useAndroidReturnScene();
  const occasion = `${revision}:${visible}`;
  const { read, isCurrent } = useAndroidCommunityRead(occasion, token);
  const isFresh = visible && revision === 0;
  const check = useAccessCheck({
    accountId,
    access,
    occasion,
    isVisible: visible,
    isFresh,
    read,
    onRefreshAccess,
  });
  const { isReady } = check;

  const [filter, setFilter] = useState('');
  const everyone = useCommunityList(
    '/communities/page',
    (path, signal) => read(path, signal, false),
    isReady,
  );
  const own = useCommunityList('/me/communities/page', read, isReady);
  const isOwnKnown = !own.loading && !own.refreshError;
  const joined = isOwnKnown ? own.visibleItems : [];
  const found = useFilteredItems(everyone, (community) => matchesFilter(community, filter));
  const { open, error } = useOpenCommunity({
    isReady,
    isCurrent,
    filter,
    joined,
    onSelectCommunity,
    navigate,
  });

  const styles = useStyles();
  const currentId = readMemberAccess(access).communityId;
  const roles = new Map(joined.map(({ id, currentUserRole }) => [id, currentUserRole ?? 'member']));
  const card = (community: DirectoryCommunity) => (
    <CommunityCard
      key={community.id}
      item={community}
      role={roles.get(community.id) ?? null}
      current={community.id === currentId}
      onPress={open}
    />
  );
  const refresh = () => {
    everyone.refresh();
    own.refresh();
  };
  const loadMore = () => {
    everyone.loadMore();
    own.loadMore();
  };

  const head = (
    <>
      <AndroidRootPageIntro
        title="发现与加入社群"
        actionLabel="返回当前社群"
        onAction={showBack || !isReady ? () => navigate('communities') : undefined}
      />
      {!isReady && <Notice danger={check.error !== ''}>{check.error || '正在重新核对社群权限…'}</Notice>}
      {check.error !== '' && <Button title="重新核对社群权限" variant="light" onPress={check.checkAgain} />}
      {isReady && (
        <>
          <AndroidSectionHeading>社群服务</AndroidSectionHeading>
          <Row
            title="创建社群"
            meta="建立免费的社群空间，提交后进入平台审核"
            onPress={() => navigate('createCommunity')}
          />
          <AndroidSectionHeading>查找社群</AndroidSectionHeading>
          <Field
            value={filter}
            onChangeText={setFilter}
            placeholder="输入社群名称、介绍或社群 ID"
            returnKeyType="search"
          />
          {error !== '' && <Outcome danger>{error}</Outcome>}
        </>
      )}
    </>
  );
  return (
    <Screen
      virtualized
      androidCompact
      keptAbove={head}
      // One for all filters: with its own place for each, the field would jump away from whoever types.
      androidScrollKey="community-directory"
      androidScrollReady={isReady}
      androidScrollScopeCurrent={isCurrent}
      androidScrollDataRevision={revision}
      refreshing={isReady && (everyone.loading || own.loading)}
      onRefresh={isReady ? refresh : undefined}
      loadingMore={everyone.loadingMore || own.loadingMore}
      moreError={everyone.moreError || own.moreError}
      onEndReached={isReady && (everyone.hasMore || own.hasMore) ? loadMore : undefined}
    >
      {isReady && (
        <>
          {isOwnKnown && joined.length === 0 ? (
            <Card>
              <Text style={styles.hintTitle}>您还未加入或创建社群</Text>
              <Text style={styles.hint}>可直接浏览下方公开社群，或使用上方入口创建自己的社群。</Text>
            </Card>
          ) : (
            <AndroidSectionHeading>我的社群</AndroidSectionHeading>
          )}
          {!isOwnKnown && (
            <AndroidListStatus
              {...own}
              count={0}
              name="我的社群"
              unit="个"
              emptyMessage="您还未加入或创建社群"
              onRetry={own.retry}
            />
          )}
          {joined.length > 0 && <AndroidPageSummary>{summary(own.total, joined.length)}</AndroidPageSummary>}
          {joined.map(card)}

          <AndroidSectionHeading>发现更多社群</AndroidSectionHeading>
          {everyone.loading || everyone.refreshError ? (
            <AndroidListStatus
              {...everyone}
              count={found.length}
              name="公开社群"
              unit="个"
              emptyMessage="没有找到相关社群"
              onRetry={everyone.retry}
            />
          ) : (
            <>
              <AndroidPageSummary>{summary(everyone.total, found.length)}</AndroidPageSummary>
              {found.length === 0 && !everyone.hasMore && <Empty>没有找到相关社群</Empty>}
            </>
          )}
          {found.map(card)}
        </>
      )}
    </Screen>
  );
}

const useStyles = paletteStyles((palette) => ({
  hintTitle: { ...socialTypography.feedBody, color: palette.text },
  hint: { ...socialTypography.meta, marginTop: 4, color: palette.secondaryText },
}));
