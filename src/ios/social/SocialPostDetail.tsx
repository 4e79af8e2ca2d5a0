import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { socialPriceLabel, socialTime } from '../../social/socialFormatters';
import { useIOSDesign } from '../../ui/ios/design';
import { IOSSymbol } from '../../ui/ios/IOSSymbol';
import { socialTokens, socialTypography } from '../../ui/tokens';
import { IOSPostAttachments } from './attachments/IOSPostAttachments';
import { type SocialAction, SocialActionBar } from './SocialActionBar';
import type { SocialPost } from './socialPost';
import { SocialPostHeader } from './SocialPostHeader';

export interface SocialPostDetailProps {
  post: SocialPost;
  token: string;
  busy: boolean;
  shareBusy?: boolean;
  onLike: () => void;
  onSave: () => void;
  onComment: () => void;
  onShare: () => void;
  onMore?: () => void;
  onAuthor?: () => void;
  onAccessRevoked?: () => void;
  /** Takes the place of the price and the protected body. */
  paidAccess?: ReactNode;
  relatedContent?: ReactNode;
}

function actionsOf(props: SocialPostDetailProps): SocialAction[] {
  const { post, busy: disabled, shareBusy = false, onLike, onComment, onSave, onShare } = props;
  const { likeCount, likedByMe, commentCount, saveCount, savedByMe } = post;
  const shareLabel = shareBusy ? '正在打开分享…' : '分享';
  return [
    {
      key: 'like',
      icon: 'heart',
      label: '点赞',
      count: likeCount,
      selected: likedByMe,
      disabled,
      onPress: onLike,
    },
    { key: 'comment', icon: 'comment', label: '评论', count: commentCount, onPress: onComment },
    {
      key: 'save',
      icon: 'bookmark',
      label: '收藏',
      count: saveCount,
      selected: savedByMe,
      disabled,
      onPress: onSave,
    },
    { key: 'share', icon: 'share', label: shareLabel, disabled: shareBusy, onPress: onShare },
  ];
}

export function SocialPostDetail(props: SocialPostDetailProps) {
  const { post, token, paidAccess, relatedContent, onMore, onAuthor, onAccessRevoked } = props;
  const { colors } = useIOSDesign().theme;
  const { paidContent } = post;
  const marks = [post.pinned && '置顶', post.featured && '精华'].filter(Boolean).join(' · ');
  const body = [socialTypography.body, { color: colors.text }];
  const accented = [socialTypography.meta, { color: colors.accent }];
  const files = { post, token, onAccessRevoked, imageStyle: styles.image };
  return (
    <View style={styles.post}>
      <SocialPostHeader
        author={post.author.nickname}
        time={socialTime(post.time)}
        badges={post.badges}
        badgeCommunity="本图文所属社群"
        onMore={onMore}
        onAuthor={onAuthor}
      />
      <Text role="heading" style={[socialTypography.pageTitle, { color: colors.text }]}>
        {post.title}
      </Text>
      {marks !== '' && <Text style={accented}>{marks}</Text>}
      <Text selectable style={body}>
        {post.body}
      </Text>
      {!paidAccess && paidContent && (
        <>
          <View style={styles.price}>
            <IOSSymbol name="lock" size={socialTokens.icon.inline} color={colors.accent} />
            <Text style={accented}>
              {socialPriceLabel({ ...paidContent, isPaid: true })} ·{' '}
              {paidContent.unlocked ? '已解锁' : '付费正文'}
            </Text>
          </View>
          {paidContent.protectedBody !== '' && (
            <Text selectable style={body}>
              {paidContent.protectedBody}
            </Text>
          )}
        </>
      )}
      <IOSPostAttachments {...files} visibility={paidAccess ? 'preview' : 'all'} />
      {paidAccess}
      {Boolean(paidAccess) && <IOSPostAttachments {...files} visibility="paid" />}
      {relatedContent}
      <SocialActionBar actions={actionsOf(props)} />
    </View>
  );
}

const styles = StyleSheet.create({
  post: { gap: 12 },
  price: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  image: { width: '100%', aspectRatio: 4 / 3, borderRadius: socialTokens.radius.media },
});
