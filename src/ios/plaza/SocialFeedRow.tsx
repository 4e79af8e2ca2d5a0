import { Image, StyleSheet, Text, View } from 'react-native';

import { API_URL } from '../../core/api';
import { publicBadgesOf } from '../../social/badges/publicBadges';
import { publicSocialUrl } from '../../social/share/publicLinks';
import { socialCount, socialPriceLabel, socialTime } from '../../social/socialFormatters';
import { useIOSDesign } from '../../ui/ios/design';
import { IOSSymbol } from '../../ui/ios/IOSSymbol';
import { ListEntry } from '../../ui/ListEntry';
import { Pressable } from '../../ui/Pressable';
import { type SocialAction, SocialActionBar } from '../social/SocialActionBar';
import { SocialPostHeader } from '../social/SocialPostHeader';
import { useTextStyles } from '../useTextStyles';
import type { FeedItem } from './feedPage';

export interface SocialFeedRowProps {
  item: FeedItem;
  liked?: boolean;
  likes?: number;
  saved?: boolean;
  saves?: number;
  busy?: boolean;
  shareBusy?: boolean;
  onLike: () => void;
  /** Without it the row offers no saving. */
  onSave?: () => void;
  onOpen: () => void;
  onCommunity: () => void;
  onShare: () => void;
  /** Without it the header shows the community's picture and leads there. */
  onAuthor?: () => void;
}

function actionsOf(props: SocialFeedRowProps): SocialAction[] {
  const {
    item,
    liked,
    likes,
    saved,
    saves,
    busy,
    shareBusy = false,
    onLike,
    onSave,
    onOpen,
    onShare,
  } = props;
  const label = shareBusy ? '正在打开分享…' : '分享';
  const share: SocialAction = { key: 'share', icon: 'share', label, disabled: shareBusy, onPress: onShare };
  if (item.subjectType !== 'post') {
    const label = item.subjectType === 'course' ? '查看课程' : '查看活动';
    return [{ key: 'open', icon: item.subjectType, label, onPress: onOpen }, share];
  }
  const comments = socialCount(item.metadata.commentCount) ?? undefined;
  const actions: SocialAction[] = [
    {
      key: 'like',
      icon: 'heart',
      label: '点赞',
      count: likes,
      selected: liked,
      disabled: busy,
      onPress: onLike,
    },
    { key: 'comment', icon: 'comment', label: '评论', count: comments, onPress: onOpen },
  ];
  if (onSave) {
    actions.push({
      key: 'save',
      icon: 'bookmark',
      label: '收藏',
      count: saves,
      selected: saved,
      disabled: busy,
      onPress: onSave,
    });
  }
  return [...actions, share];
}

function priceLineOf({ metadata, subjectType }: FeedItem): string | null {
  const price = socialPriceLabel(metadata);
  if (price === null || price === '付费内容') return price;
  return `${price} · ${subjectType === 'course' ? '课程' : '付费内容'}`;
}

export function SocialFeedRow(props: SocialFeedRowProps) {
  const { item, onOpen, onCommunity, onAuthor } = props;
  const { title, excerpt } = item;
  const { colors, radius } = useIOSDesign().theme;
  const text = useTextStyles();
  const avatar = onAuthor ? null : publicSocialUrl(item.communityAvatarUrl, API_URL);
  const cover = publicSocialUrl(item.coverUrl, API_URL);
  const price = priceLineOf(item);

  return (
    <ListEntry onPress={onOpen} style={styles.row} testID="ios-feed-row">
      <SocialPostHeader
        author={item.publisher.nickname}
        community={item.community.name}
        time={socialTime(item.publishedAt)}
        avatar={avatar ?? undefined}
        badges={publicBadgesOf(item)}
        onAuthor={onAuthor}
        onCommunity={onCommunity}
      />
      <Pressable role="button" aria-label={title} onPress={onOpen} style={styles.content}>
        <Text style={text.headline}>{title}</Text>
        {excerpt !== '' && excerpt !== title && (
          <Text numberOfLines={5} style={text.body}>
            {excerpt}
          </Text>
        )}
        {price !== null && (
          <View style={styles.price}>
            <IOSSymbol name="lock" size={16} color={colors.accent} />
            <Text style={text.accent}>{price}</Text>
          </View>
        )}
        {cover !== null && (
          <Image
            accessibilityLabel={`${title}配图`}
            source={{ uri: cover }}
            style={[styles.cover, { borderRadius: radius.control, backgroundColor: colors.raised }]}
          />
        )}
      </Pressable>
      <SocialActionBar actions={actionsOf(props)} />
    </ListEntry>
  );
}

export { SocialFeedRow as IOSFeedCard };

/** The link that couldn't be shared, to be copied by hand. */
export function FallbackLink({ url }: { url: string | null }) {
  const text = useTextStyles();
  if (url === null) return null;
  return (
    <Text selectable style={[text.footnote, styles.link]}>
      {url}
    </Text>
  );
}

const styles = StyleSheet.create({
  row: { paddingBottom: 0 },
  content: { gap: 6, minHeight: 44, marginVertical: 8 },
  price: { flexDirection: 'row', alignItems: 'center', gap: 5 },
  cover: { width: '100%', aspectRatio: 1.65, marginTop: 4 },
  link: { paddingVertical: 8 },
});
