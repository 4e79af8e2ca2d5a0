import type { ReactNode } from 'react';
import { Image, StyleSheet, Text, View } from 'react-native';

import type { Navigate } from '../../navigation/routes';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { Pressable } from '../../ui/Pressable';
import { Tag } from '../../ui/Tag';
import { socialTokens, socialTypography } from '../../ui/tokens';
import { Card } from '../../ui/widgets';
import { InitialAvatar } from '../people/InitialAvatar';
import type { PostDetail } from './postDetail';

export interface PostArticleProps {
  post: PostDetail;
  navigate: Navigate;
  paidPart: ReactNode;
  actions: ReactNode;
}

export function PostArticle({ post, navigate, paidPart, actions }: PostArticleProps) {
  const styles = useStyles();
  const { author, title, body, pictures, featured } = post;
  return (
    <Card style={styles.card}>
      <View style={styles.source}>
        <Pressable
          role="button"
          aria-label={`查看作者 ${author.nickname}`}
          onPress={() => navigate('author', author.id)}
          style={({ pressed }) => [styles.author, pressed && styles.pressed]}
        >
          <InitialAvatar name={author.nickname} size={socialTokens.avatar.feed} />
          <Text numberOfLines={1} style={styles.nickname}>
            {author.nickname}
          </Text>
        </Pressable>
        {featured && <Tag>精华</Tag>}
      </View>
      <Text role="heading" style={styles.title}>
        {title}
      </Text>
      {body !== '' && <Text style={styles.body}>{body}</Text>}
      {pictures.map(({ id, publicUrl }) => (
        <Image key={id} source={{ uri: publicUrl }} resizeMode="contain" style={styles.picture} />
      ))}
      {paidPart}
      {actions}
    </Card>
  );
}

const useStyles = paletteStyles((palette) => ({
  // Flat, so that the text has the whole width.
  card: {
    padding: 0,
    marginBottom: 0,
    borderWidth: 0,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderRadius: 0,
    backgroundColor: 'transparent',
  },
  source: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  author: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: socialTokens.touchTarget.android,
  },
  pressed: { opacity: 0.7 },
  nickname: { ...socialTypography.author, flexShrink: 1, color: palette.text },
  title: { fontSize: 22, lineHeight: 32, fontWeight: '600', marginTop: 10, color: palette.text },
  body: { ...socialTypography.body, lineHeight: 28, marginTop: 8, marginBottom: 6, color: palette.text },
  picture: {
    width: '100%',
    height: 260,
    marginTop: 10,
    borderRadius: socialTokens.radius.media,
    backgroundColor: palette.raised,
  },
}));
