import { Image, StyleSheet, Text, View } from 'react-native';

import { Tag } from '../../../ui/Tag';
import { socialTokens } from '../../../ui/tokens';
import { Button, ButtonRow, Card } from '../../../ui/widgets';
import { useTextStyles } from '../../useTextStyles';
import type { SocialPost } from '../socialPost';
import type { PostDetailActions } from './createPostDetail';

interface PostCardProps {
  post: SocialPost;
  actions: PostDetailActions;
  onBlocked: () => void;
}

/** Every reader gets every button: the server refuses what isn't theirs to do. */
export function PostCard({ post, actions, onBlocked }: PostCardProps) {
  const text = useTextStyles();
  const { author, body, pictures, featured, likedByMe, likeCount, savedByMe } = post;
  return (
    <Card>
      <View style={styles.author}>
        <Text style={[text.callout, styles.nickname]}>{author.nickname}</Text>
        {featured && <Tag>精华</Tag>}
      </View>
      <Text style={[text.body, styles.body]}>{body}</Text>
      {pictures.map((uri, place) => (
        <Image key={place} source={{ uri }} style={styles.picture} />
      ))}
      <ButtonRow>
        <Button
          title={`${likedByMe ? '取消' : ''}点赞 ${likeCount ?? ''}`.trim()}
          variant="light"
          onPress={() => void actions.toggle('like')}
        />
        <Button
          title={savedByMe ? '取消收藏' : '收藏'}
          variant="light"
          onPress={() => void actions.toggle('save')}
        />
      </ButtonRow>
      <Button
        title={featured ? '取消精华（管理）' : '设为精华（管理）'}
        variant="light"
        onPress={() => void actions.feature(post)}
      />
      <Button title="屏蔽该作者" variant="danger" onPress={() => void actions.block(post, onBlocked)} />
    </Card>
  );
}

const styles = StyleSheet.create({
  author: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  nickname: { flexShrink: 1 },
  body: { marginVertical: 8 },
  picture: { width: '100%', height: 260, marginBottom: 8, borderRadius: socialTokens.radius.media },
});
