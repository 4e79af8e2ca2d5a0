import { Text } from 'react-native';

import { isDateTime } from '../../../core/dateTime';
import type { PostComment } from '../../../social/comments/postComment';
import { useIOSDesign } from '../../../ui/ios/design';
import { Card } from '../../../ui/widgets';

export function CommentEntry({ comment: { author, body, createdAt } }: { comment: PostComment }) {
  const { colors, typography } = useIOSDesign().theme;
  return (
    <Card>
      <Text style={[typography.callout, { color: colors.text }]}>{author.nickname}</Text>
      <Text style={[typography.body, { color: colors.text }]}>{body}</Text>
      <Text style={[typography.footnote, { color: colors.secondaryText }]}>
        {isDateTime(createdAt) && new Date(createdAt).toLocaleString('zh-CN')}
      </Text>
    </Card>
  );
}
