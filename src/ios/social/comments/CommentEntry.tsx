import { Text } from 'react-native';

import { isDateTime, shortDateTime } from '../../../core/dateTime';
import type { PostComment } from '../../../social/comments/postComment';
import { Card } from '../../../ui/widgets';
import { useTextStyles } from '../../useTextStyles';

export function CommentEntry({ comment: { author, body, createdAt } }: { comment: PostComment }) {
  const text = useTextStyles();
  return (
    <Card>
      <Text style={text.callout}>{author.nickname}</Text>
      <Text style={text.body}>{body}</Text>
      <Text style={text.footnote}>{isDateTime(createdAt) && shortDateTime(createdAt)}</Text>
    </Card>
  );
}
