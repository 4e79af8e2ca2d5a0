import { memo } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';

import { androidDateTime } from '../../core/dateTime';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTokens, socialTypography } from '../../ui/tokens';
import { InitialAvatar } from '../people/InitialAvatar';
import type { PostComment } from './postComment';

export interface CommentCardProps {
  comment: PostComment;
  /** Whom it answers; null when that comment isn't on the page, absent when it answers nobody. */
  answered?: string | null;
  disabled: boolean;
  onReply: (comment: PostComment) => void;
}

export const CommentCard = memo(function CommentCard(props: CommentCardProps) {
  const { comment, answered, disabled, onReply } = props;
  const { author, body, createdAt } = comment;
  const styles = useStyles();
  return (
    <View style={styles.card} testID="post-comment">
      <InitialAvatar name={author.nickname} size={socialTokens.avatar.compact} />
      <View style={styles.content}>
        <Text numberOfLines={1} style={styles.nickname}>
          {author.nickname}
        </Text>
        <Text style={styles.body}>{body}</Text>
        {answered !== undefined && (
          <Text style={styles.answered}>
            {answered === null ? '回复评论（原评论不在本页）' : `回复 ${answered}`}
          </Text>
        )}
        <View style={styles.foot}>
          <Text style={styles.time}>{androidDateTime(createdAt)}</Text>
          <Pressable
            role="button"
            disabled={disabled}
            onPress={() => onReply(comment)}
            style={({ pressed }) => [styles.reply, (disabled || pressed) && styles.faint]}
          >
            <Text numberOfLines={1} style={styles.replyText}>{`回复 ${author.nickname}`}</Text>
          </Pressable>
        </View>
      </View>
    </View>
  );
});

const useStyles = paletteStyles((palette) => ({
  card: {
    flexDirection: 'row',
    gap: 10,
    paddingTop: 14,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: palette.separator,
  },
  content: { flex: 1 },
  nickname: { ...socialTypography.label, color: palette.secondaryText },
  body: { ...socialTypography.feedBody, marginTop: 2, color: palette.text },
  answered: { ...socialTypography.counter, marginTop: 4, color: palette.secondaryText },
  // Large text needs a line for each.
  foot: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    columnGap: 12,
  },
  time: { ...socialTypography.counter, color: palette.secondaryText },
  reply: { maxWidth: '100%', justifyContent: 'center', minHeight: socialTokens.touchTarget.android },
  replyText: { ...socialTypography.label, color: palette.accent },
  faint: { opacity: 0.5 },
}));
