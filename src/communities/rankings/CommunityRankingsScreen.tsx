import { type ReactNode, useEffect, useState } from 'react';
import { Text } from 'react-native';

import { apiRequest } from '../../core/api';
import { useViewState } from '../../core/useController';
import type { AccessContext } from '../../navigation/access';
import type { Navigate } from '../../navigation/routes';
import { CommunityRankingHeading } from '../../social/badges/CommunityRankingHeading';
import { type SocialPalette, socialTypography } from '../../ui/tokens';
import {
  BrandLoadingIndicator,
  Button,
  Card,
  ChoiceRow,
  Empty,
  Notice,
  Outcome,
  Screen,
} from '../../ui/widgets';
import { createCommunityRankings } from './createCommunityRankings';
import { type RankingKind, rankingKinds } from './rankingPage';

export interface RankingsProps {
  token: string;
  access: AccessContext | null;
  navigate: Navigate;
  onSelectCommunity: (communityId: string) => Promise<boolean>;
}

export interface RankingsPresentation {
  palette: SocialPalette;
  renderHeader: (goBack: () => void) => ReactNode;
}

const kinds = Object.keys(rankingKinds) as RankingKind[];

/** The communities that stood out in the last 30 days. */
export function CommunityRankingsScreen(props: RankingsProps & { presentation: RankingsPresentation }) {
  const { token, access, navigate, onSelectCommunity, presentation } = props;
  const { palette, renderHeader } = presentation;
  const [rankings] = useState(() => createCommunityRankings(apiRequest));
  const state = useViewState(rankings);
  useEffect(() => rankings.open(token), [rankings, token]);

  const { kind, ranking, isRefreshing, isLoadingMore, error, moreError, entering } = state;
  const hasMore = ranking !== null && ranking.page < ranking.pageCount;
  const entries = ranking && !ranking.isColdStart ? ranking.entries : [];
  const enter = (id: string) => {
    const communities = Array.isArray(access?.communities) ? access.communities : [];
    const isMember = communities.some((community) => community?.communityId === id);
    const show = () => navigate('community', id);
    void rankings.enter(id, show, isMember ? () => onSelectCommunity(id) : undefined);
  };
  const quiet = { ...socialTypography.meta, color: palette.secondaryText };

  const head = (
    <>
      {renderHeader(() => navigate('communities'))}
      <ChoiceRow
        choices={kinds.map((value) => ({ value, label: rankingKinds[value].label }))}
        selected={kind}
        onSelect={rankings.choose}
      />
      {(error || moreError) && (
        <>
          <Outcome inPlace={error === ''} danger>
            {error || moreError}
          </Outcome>
          <Button title="刷新排行榜" variant="light" onPress={rankings.refresh} />
        </>
      )}
    </>
  );
  return (
    <Screen
      virtualized
      androidCompact
      keptAbove={head}
      onRefresh={rankings.refresh}
      loadingMore={isLoadingMore}
      onEndReached={hasMore ? rankings.loadMore : undefined}
    >
      {isRefreshing && <BrandLoadingIndicator label="排行榜加载中" />}
      {ranking && entries.length === 0 && <Empty>暂无符合条件的社群，暂不生成排名</Empty>}
      {ranking && <Text style={[quiet, { marginBottom: 8 }]}>{`近 30 天 · 共 ${ranking.total} 个社群`}</Text>}
      {ranking &&
        entries.map(({ id, rank, name, description, memberCount, metric }) => (
          <Card key={id}>
            <CommunityRankingHeading
              name={name}
              kind={kind}
              rank={rank}
              windowEnd={ranking.windowEnd}
              color={palette.text}
            />
            <Text numberOfLines={2} style={{ ...quiet, color: palette.text }}>
              {description}
            </Text>
            <Text style={quiet}>
              {`${memberCount === null ? '' : `${memberCount} 位成员 · `}${metric} ${rankingKinds[kind].unit}`}
            </Text>
            <Button
              title={entering === id ? '进入中…' : `查看社群 · ${name}`}
              variant="light"
              disabled={entering !== null}
              onPress={() => enter(id)}
            />
          </Card>
        ))}
      {hasMore && moreError !== '' && <Notice danger>{moreError}</Notice>}
      {hasMore && (
        <Button
          title={isLoadingMore ? '加载中…' : '加载更多社群'}
          variant="light"
          disabled={isLoadingMore}
          onPress={rankings.loadMore}
        />
      )}
      {ranking && <Text style={quiet}>{`${ranking.summary} 仅展示公开汇总指标，不展示社群私域金额。`}</Text>}
    </Screen>
  );
}
