import { Image, StyleSheet, Text, View } from 'react-native';

import { PublicBadgeStrip } from '../../social/badges/PublicBadgeStrip';
import { useIOSDesign } from '../../ui/ios/design';
import { socialTokens, socialTypography } from '../../ui/tokens';
import { SocialPressable, SymbolButton } from './SocialPressable';

export interface SocialPostHeaderProps {
  author: string;
  community?: string;
  time: string;
  avatar?: string;
  badges?: unknown;
  /** What the badges call the community, where its name isn't shown. */
  badgeCommunity?: string;
  onAuthor?: () => void;
  onCommunity?: () => void;
  onMore?: () => void;
}

export function SocialPostHeader(props: SocialPostHeaderProps) {
  const { author, community, badges, badgeCommunity, onAuthor, onCommunity, onMore } = props;
  const communityLabel = `查看社群，${community ?? author}`;
  const onIdentity = onAuthor ?? onCommunity;
  return (
    <View style={styles.header}>
      {onIdentity ? (
        <SocialPressable
          label={onAuthor ? `查看作者，${author}` : communityLabel}
          onPress={onIdentity}
          style={styles.identity}
        >
          <Identity {...props} />
        </SocialPressable>
      ) : (
        <View style={styles.identity}>
          <Identity {...props} />
        </View>
      )}
      {onAuthor && onCommunity && (
        <SymbolButton symbol="communities" label={communityLabel} onPress={onCommunity} />
      )}
      {onMore && <SymbolButton symbol="more" label="更多操作" onPress={onMore} />}
      <PublicBadgeStrip
        badges={badges}
        publisher={author}
        community={badgeCommunity ?? community ?? '当前社群'}
      />
    </View>
  );
}

function Identity({ author, community, time, avatar }: SocialPostHeaderProps) {
  const { colors } = useIOSDesign().theme;
  const [initial = 'Z'] = author;
  return (
    <>
      {avatar ? (
        <Image source={{ uri: avatar }} aria-label={`${community ?? author}头像`} style={styles.avatar} />
      ) : (
        <View aria-hidden style={[styles.avatar, { backgroundColor: colors.accentSurface }]}>
          <Text style={[socialTypography.author, { color: colors.accent }]}>{initial}</Text>
        </View>
      )}
      <View style={styles.names}>
        <Text numberOfLines={1} style={[socialTypography.author, { color: colors.text }]}>
          {author}
        </Text>
        <Text numberOfLines={2} style={[socialTypography.meta, { color: colors.secondaryText }]}>
          {[community, time].filter(Boolean).join(' · ')}
        </Text>
      </View>
    </>
  );
}

const size = socialTokens.avatar.feed;

const styles = StyleSheet.create({
  header: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 4 },
  identity: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minWidth: 144,
    minHeight: socialTokens.touchTarget.ios,
  },
  avatar: {
    width: size,
    height: size,
    borderRadius: size / 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
  names: { flex: 1 },
});
