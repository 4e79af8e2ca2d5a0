import { memo, useEffect, useRef, useState } from 'react';
import { type GestureResponderEvent, Text, View } from 'react-native';

import { isSafeInteger } from '../../core/json';
import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import { runtimeConfig } from '../../core/release/runtimeConfig';
import type { Navigate } from '../../navigation/routes';
import { useAndroidSocialColors } from '../../ui/appearance/useAndroidAppearance';
import { AndroidOutlineIcon } from '../../ui/icons/AndroidOutlineIcon';
import { ListEntry } from '../../ui/ListEntry';
import { Pressable } from '../../ui/Pressable';
import { socialTokens } from '../../ui/tokens';
import { ContentTypeBadge } from '../../ui/widgets';
import { publicBadgesOf } from '../badges/publicBadges';
import { PublicBadgeStrip } from '../badges/PublicBadgeStrip';
import { InitialAvatar } from '../people/InitialAvatar';
import {
  type PostInteractionBinding,
  useAndroidPostLike,
  useAndroidSavedPost,
} from '../posts/useAndroidPostInteraction';
import { AndroidSocialAction } from '../share/AndroidSocialAction';
import { AndroidWechatShareAction } from '../share/AndroidWechatShareAction';
import { androidSocialPrice } from '../socialFormatters';
import { cardScreens, type PlazaItem, plazaTypeLabels } from './plazaItem';
import { usePlazaStyles } from './usePlazaStyles';

export interface PlazaCardProps {
  item: PlazaItem;
  /** The reader belongs to the community that the entry comes from. */
  isMember: boolean;
  navigate: Navigate;
  onMessage: (text: string) => void;
  token: string;
  /** What sharing belongs to: account, access and community. */
  shareScope: string;
  shareEnabled: boolean;
}

function actionLabel({ value, needsReview }: PostInteractionBinding, word: string): string {
  if (needsReview) return `核对${word}`;
  return value ? `取消${word}` : word;
}

/** One entry of the plaza. */
export const PlazaCard = memo(function PlazaCard(props: PlazaCardProps) {
  const { item, isMember, navigate, onMessage, token, shareScope, shareEnabled } = props;
  const { submissionId, subjectType, subjectId, publisher, community, metadata } = item;
  const styles = usePlazaStyles();
  const postId = subjectType === 'post' ? subjectId : '';
  const like = useAndroidPostLike(token, postId);
  const save = useAndroidSavedPost(token, postId);
  const { busy, write } = useSingleWrite(onMessage);
  const likeCount = like.count ?? (isSafeInteger(metadata.likeCount, 0) ? metadata.likeCount : 0);

  const openSubject = () => navigate(cardScreens[subjectType], subjectId);
  const toggle = (interaction: PostInteractionBinding) =>
    postId ? void write(interaction.toggle) : openSubject();

  return (
    <ListEntry onPress={openSubject} style={styles.card} testID="plaza-card">
      <PublicBadgeStrip
        badges={publicBadgesOf(item)}
        publisher={publisher.nickname}
        community={community.name}
      />
      <Source item={item} isMember={isMember} navigate={navigate} />
      <Pressable role="button" onPress={openSubject} style={styles.titleLine}>
        <ContentTypeBadge type={subjectType} />
        <Text numberOfLines={2} style={styles.title}>
          {item.title}
        </Text>
      </Pressable>
      <Price metadata={metadata} />
      {item.excerpt !== '' && (
        <Text numberOfLines={5} style={styles.excerpt}>
          {item.excerpt}
        </Text>
      )}
      <View style={styles.actions}>
        <AndroidSocialAction
          icon="like"
          label={actionLabel(like, '点赞')}
          count={likeCount}
          active={like.value}
          disabled={busy || like.busy}
          onPress={() => toggle(like)}
        />
        <AndroidSocialAction
          icon="comment"
          label="评论"
          count={typeof metadata.commentCount === 'number' ? metadata.commentCount : 0}
          onPress={openSubject}
        />
        <AndroidSocialAction
          icon="bookmark"
          label={actionLabel(save, '收藏')}
          count={save.count}
          active={save.value}
          disabled={busy || save.busy}
          onPress={() => toggle(save)}
        />
        <AndroidWechatShareAction
          target={{ subjectType, subjectId }}
          token={token}
          webUrl={runtimeConfig.webUrl}
          scopeKey={[shareScope, token, submissionId, community.id].join(':')}
          disabled={busy || !shareEnabled}
        />
      </View>
    </ListEntry>
  );
});

/** Lets one write of the card run at a time, and passes on what it says while the card is still there. */
function useSingleWrite(onMessage: (text: string) => void) {
  const [busy, setBusy] = useState(false);
  const card = useRef({ shown: true, writing: false });
  useEffect(() => {
    const { current } = card;
    current.shown = true;
    return () => {
      current.shown = false;
    };
  }, []);

  async function write(operation: () => Promise<string | undefined>): Promise<void> {
    const { current } = card;
    if (!current.shown || current.writing) return;
    current.writing = true;
    setBusy(true);
    let message: string | undefined;
    try {
      message = await operation();
    } catch (error) {
      message = mobileErrorMessage(error, '操作失败');
    }
    current.writing = false;
    if (!current.shown) return;
    setBusy(false);
    if (message) onMessage(message);
  }
  return { busy, write };
}

function Source({ item, isMember, navigate }: Pick<PlazaCardProps, 'item' | 'isMember' | 'navigate'>) {
  const { publisher, community, subjectType } = item;
  const styles = usePlazaStyles();
  const origin = `来自「${community.name}」 · ${plazaTypeLabels[subjectType]}`;
  const open = (screen: 'author' | 'community', id: string) => (event: GestureResponderEvent) => {
    event.stopPropagation();
    navigate(screen, id);
  };
  return (
    <View style={styles.source}>
      <Pressable
        role="button"
        aria-label={`查看作者 ${publisher.nickname}`}
        accessibilityValue={{ text: origin }}
        onPress={open('author', publisher.userId)}
        style={({ pressed }) => [styles.author, pressed && styles.pressed]}
      >
        <InitialAvatar name={publisher.nickname} size={socialTokens.avatar.feed} />
        <View style={styles.authorText}>
          <Text numberOfLines={1} style={styles.nickname}>
            {publisher.nickname}
          </Text>
          <Text numberOfLines={1} style={styles.origin}>
            {origin}
          </Text>
        </View>
      </Pressable>
      <Pressable
        role="button"
        onPress={open('community', community.id)}
        style={({ pressed }) => [styles.community, pressed && styles.pressed]}
      >
        <Text style={[styles.communityPill, !isMember && styles.communityPillActive]}>
          {isMember ? '查看社群' : '加入社群'}
        </Text>
      </Pressable>
    </View>
  );
}

function Price({ metadata }: Pick<PlazaItem, 'metadata'>) {
  const styles = usePlazaStyles();
  const { accent } = useAndroidSocialColors();
  const price = androidSocialPrice(metadata);
  if (!price) return null;
  return (
    <View style={styles.price}>
      <AndroidOutlineIcon
        name={metadata.isPaid === true ? 'lock' : 'content'}
        size={socialTokens.icon.inline}
        color={accent}
      />
      <Text style={styles.priceText}>{price}</Text>
    </View>
  );
}
