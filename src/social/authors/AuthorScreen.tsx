import { useCallback, useContext } from 'react';
import { Text, View } from 'react-native';

import { API_URL } from '../../core/api';
import { useIOSActivityLease } from '../../core/currentness/useIOSActivityLease';
import { useIOSReadScope } from '../../core/currentness/useIOSReadScope';
import { AndroidNavigationContext } from '../../navigation/navigationContext';
import { useAndroidReturnScene } from '../../navigation/returnScene';
import type { Navigate } from '../../navigation/routes';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTypography } from '../../ui/tokens';
import { Button, Card, ChoiceRow, Empty, Header, Notice, Screen, SectionTitle } from '../../ui/widgets';
import { detailScreens } from '../plaza/plazaItem';
import { publicSocialUrl } from '../share/publicLinks';
import { type AuthorProfile, joinedText } from './authorProfile';
import { AuthorWorkCard } from './AuthorWorkCard';
import { type AuthorWork, authorWorkFilters, authorWorkLabel } from './authorWorks';
import { PublicAuthorAvatar } from './PublicAuthorAvatar';
import { useAuthorProfile } from './useAuthorProfile';
import { useAuthorPublicWorks } from './useAuthorPublicWorks';

export interface AuthorScreenProps {
  token: string;
  authorId: string;
  navigate: Navigate;
}

/** A member as everyone sees them, with what they have published. */
export function AuthorScreen({ token, authorId, navigate }: AuthorScreenProps) {
  const navigation = useContext(AndroidNavigationContext);
  const { visible } = useAndroidReturnScene();
  const lease = useIOSActivityLease();
  const { generation } = lease;
  const isInSight = visible && lease.active;
  const isOnShow = useIOSReadScope(String(generation), isInSight);
  const isCurrent = useCallback(() => isOnShow() && lease.isCurrent(), [isOnShow, lease]);

  const author = useAuthorProfile({ token, authorId, generation, isInSight, isCurrent });
  const { value: profile, error: profileError } = author;
  const works = useAuthorPublicWorks({ token, authorId, isCurrent });
  const { filter, items, loaded, loading, error } = works;

  const openWork = useCallback(
    ({ subjectType, subjectId }: AuthorWork) => {
      if (isCurrent()) navigate(detailScreens[subjectType], subjectId);
    },
    [isCurrent, navigate],
  );
  const goBack = () => {
    const previous = navigation?.previousRoute();
    if (isCurrent()) navigate(previous?.screen ?? 'plaza', previous?.entityId);
  };

  return (
    <Screen
      virtualized
      androidCompact
      androidScrollKey={`author-works:${filter}`}
      androidScrollReady={loaded}
      androidScrollScopeCurrent={isCurrent}
      refreshing={works.refreshing}
      onRefresh={works.refresh}
    >
      <Header
        eyebrow="PUBLIC PROFILE"
        title="作者资料"
        action={<Button title="返回" variant="light" onPress={goBack} />}
      />
      {!profile && !profileError && <Notice>正在读取作者公开资料…</Notice>}
      {profileError !== '' && <Notice danger>{profileError}</Notice>}
      {profileError !== '' && <Button title="重新读取作者资料" onPress={author.reload} />}
      {profile && <Profile profile={profile} isCurrent={isCurrent} />}

      <SectionTitle>作者作品</SectionTitle>
      <ChoiceRow
        role="button"
        tone="dark"
        choices={authorWorkFilters.map((one) => ({ ...one, disabled: one.value === filter }))}
        selected={filter}
        onSelect={works.select}
      />
      {!loaded && !error && <Notice>正在读取作者作品…</Notice>}
      {loaded && works.total === 0 && !error && (
        <Empty>
          {filter === 'all'
            ? '这位作者暂时没有可公开查看的作品'
            : `暂无可公开查看的${authorWorkLabel(filter)}`}
        </Empty>
      )}
      {items.map((work) => (
        <AuthorWorkCard key={work.submissionId} work={work} onPress={openWork} />
      ))}
      {error !== '' && <Notice danger>{error}</Notice>}
      {error !== '' && <Button title="重试作品列表" onPress={works.retry} />}
      {loaded && loading && !works.refreshing && <Notice>正在加载更多作品…</Notice>}
      {loaded && <PageCount {...works} />}
      {works.hasMore && !error && <Button title="加载更多作品" disabled={loading} onPress={works.loadMore} />}
      <Button title="继续搜索" variant="light" onPress={() => navigate('search')} />
      <Button title="发现社群" variant="light" onPress={() => navigate('communities', 'discover')} />
    </Screen>
  );
}

function Profile({ profile, isCurrent }: { profile: AuthorProfile; isCurrent: () => boolean }) {
  const styles = useStyles();
  const { nickname, bio, memberSince } = profile;
  const avatar = publicSocialUrl(profile.avatarUrl, API_URL);
  return (
    <Card style={styles.profile}>
      {avatar && <PublicAuthorAvatar key={avatar} uri={avatar} nickname={nickname} isCurrent={isCurrent} />}
      <View style={styles.person}>
        <Text role="heading" style={styles.nickname}>
          {nickname}
        </Text>
        <Text style={styles.bio}>{bio || '这位同行者还没有填写个人简介。'}</Text>
        <Text style={styles.joined}>{joinedText(memberSince)}</Text>
      </View>
    </Card>
  );
}

function PageCount({ page, pageCount, total }: { page: number; pageCount: number; total: number }) {
  return <Text style={useStyles().pageCount}>{`第 ${page} / ${pageCount} 页，共 ${total} 项`}</Text>;
}

const useStyles = paletteStyles((palette) => ({
  profile: { flexDirection: 'row', alignItems: 'flex-start', gap: 16 },
  person: { flex: 1, minWidth: 0, gap: 4 },
  nickname: { ...socialTypography.pageTitle, color: palette.text },
  bio: { ...socialTypography.feedBody, color: palette.text },
  joined: { ...socialTypography.counter, color: palette.secondaryText },
  pageCount: {
    ...socialTypography.counter,
    paddingVertical: 14,
    textAlign: 'center',
    color: palette.secondaryText,
  },
}));
