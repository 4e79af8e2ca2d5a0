import { memo, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { apiRequest } from '../../../core/api';
import { userFacingError } from '../../../core/messages/userFacing';
import type { Navigate } from '../../../navigation/routes';
import { InitialAvatar } from '../../../social/people/InitialAvatar';
import { cardScreens, plazaTypeLabels } from '../../../social/plaza/plazaItem';
import { useIOSDesign } from '../../../ui/ios/design';
import { Pressable } from '../../../ui/Pressable';
import { Button, Card, ContentTypeBadge } from '../../../ui/widgets';
import { postPath } from '../../social/socialPost';
import { useTextStyles } from '../../useTextStyles';
import type { FeedItem } from '../feedPage';
import { readToggle } from '../interactionReplies';
import { FallbackLink, SocialFeedRow } from '../SocialFeedRow';
import { useFeedItemShare } from '../usePublicContentShare';
import { CompactAction } from './compactActions';

export interface PlazaCardProps {
  item: FeedItem;
  isMember: boolean;
  navigate: Navigate;
  onMessage: (text: string) => void;
  token: string;
}

const numberOrZero = (value: unknown) => (typeof value === 'number' ? value : 0);

/** An entry of the simple feed. It believes what the server answers to a like. */
export const PlazaCard = memo(function PlazaCard({
  item,
  isMember,
  navigate,
  onMessage,
  token,
}: PlazaCardProps) {
  const { subjectType, subjectId, publisher, community, metadata } = item;
  const { enabled } = useIOSDesign();
  const text = useTextStyles();
  const [answer, setAnswer] = useState<ReturnType<typeof readToggle> | null>(null);
  const liked = answer?.active ?? false;
  const likes = answer?.count ?? numberOrZero(metadata.likeCount);
  const { share, sharing, fallbackUrl } = useFeedItemShare(item, token, onMessage);

  const openSubject = () => navigate(cardScreens[subjectType], subjectId);
  const openCommunity = () => navigate('community', community.id);
  async function like(): Promise<void> {
    if (subjectType !== 'post') return openSubject();
    try {
      const path = `${postPath(subjectId)}/like`;
      setAnswer(readToggle(await apiRequest(path, { method: 'POST' }, token)));
    } catch (error) {
      onMessage(userFacingError(error, '点赞失败', { operation: 'write' }));
    }
  }

  return (
    <View>
      {enabled ? (
        <SocialFeedRow
          item={item}
          liked={liked}
          likes={likes}
          shareBusy={sharing}
          onLike={() => void like()}
          onOpen={openSubject}
          onCommunity={openCommunity}
          onShare={share}
        />
      ) : (
        <Card>
          <View style={styles.row}>
            <InitialAvatar name={community.name} size={40} />
            <View style={styles.source}>
              <Text style={text.callout}>{publisher.nickname}</Text>
              <Text
                style={text.footnote}
              >{`来自「${community.name}」 · ${plazaTypeLabels[subjectType]}`}</Text>
            </View>
            <Button title={isMember ? '查看社群' : '加入社群'} variant="light" onPress={openCommunity} />
          </View>
          <Pressable role="button" onPress={openSubject} style={styles.content}>
            <View style={styles.row}>
              <ContentTypeBadge type={subjectType} />
              <Text numberOfLines={2} style={[text.headline, styles.source]}>
                {item.title}
              </Text>
            </View>
            <Text numberOfLines={5} style={text.body}>
              {item.excerpt}
            </Text>
          </Pressable>
          <View style={styles.row}>
            <CompactAction icon="♡" label="点赞" count={likes} active={liked} onPress={() => void like()} />
            <CompactAction
              icon="◇"
              label="评论"
              count={numberOrZero(metadata.commentCount)}
              onPress={openSubject}
            />
            <CompactAction
              icon="↗"
              label={sharing ? '正在打开分享…' : '分享'}
              disabled={sharing}
              onPress={share}
            />
          </View>
        </Card>
      )}
      <FallbackLink url={fallbackUrl} />
    </View>
  );
});

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  source: { flex: 1, minWidth: 0 },
  content: { gap: 6, marginVertical: 10 },
});
