import { memo } from 'react';
import { Text } from 'react-native';

import { androidDateTime } from '../../core/dateTime';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { Pressable } from '../../ui/Pressable';
import { Tag } from '../../ui/Tag';
import { socialTokens, socialTypography } from '../../ui/tokens';
import { MemberRemark } from '../people/MemberRemark';
import type { PostComment } from './postComment';

export interface CommentCardProps {
  comment: PostComment;
  /** Whom it answers; null when that comment isn't on the page, absent when it answers nobody. */
  answered?: string | null;
  pinned?: boolean;
  disabled?: boolean;
  onReply?: (comment: PostComment) => void;
}

export const CommentCard = memo(function CommentCard(props: CommentCardProps) {
  const { comment, answered, pinned, disabled, onReply } = props;
  const { author, body, createdAt } = comment;
  const styles = useStyles();
  return (
    <MemberRemark
      nickname={author.nickname}
      mark={pinned && <Tag>置顶</Tag>}
      body={body}
      note={answered === null ? '回复评论（原评论不在本页）' : answered && `回复 ${answered}`}
      time={androidDateTime(createdAt)}
      testID="post-comment"
      action={
        onReply && (
          <Pressable
            role="button"
            disabled={disabled}
            onPress={() => onReply(comment)}
            style={({ pressed }) => [styles.reply, (disabled || pressed) && styles.faint]}
          >
            <Text numberOfLines={1} style={styles.replyText}>{`回复 ${author.nickname}`}</Text>
          </Pressable>
        )
      }
    />
  );
});

const useStyles = paletteStyles((palette) => ({
  reply: { maxWidth: '100%', justifyContent: 'center', minHeight: socialTokens.touchTarget.android },
  replyText: { ...socialTypography.label, color: palette.accent },
  faint: { opacity: 0.5 },
}));
