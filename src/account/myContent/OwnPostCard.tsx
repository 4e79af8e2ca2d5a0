import { Text, View } from 'react-native';

import { shortDate } from '../../core/dateTime';
import { labelFor } from '../../core/labels';
import type { Navigate } from '../../navigation/routes';
import { useRecordStyles } from '../../ui/useRecordStyles';
import { Button, ButtonRow, Card } from '../../ui/widgets';
import { type OwnPost, POST_STATUSES } from './ownPost';

export interface OwnPostCardProps {
  post: OwnPost;
  communityName: string | undefined;
  navigate: Navigate;
}

export function OwnPostCard({ post, communityName = '历史社群', navigate }: OwnPostCardProps) {
  const { id, status, title, body, likeCount, commentCount, tipDiamondCount, updatedAt } = post;
  const styles = useRecordStyles();
  return (
    <Card testID={`own-post-${id}`}>
      <View style={styles.lines}>
        <View style={styles.spread}>
          <Text style={[styles.meta, styles.wide]}>{communityName}</Text>
          <Text style={styles.accent}>{labelFor(POST_STATUSES, status, '')}</Text>
        </View>
        <Text numberOfLines={1} style={styles.title}>
          {title || '未命名内容'}
        </Text>
        <Text numberOfLines={2} style={styles.body}>
          {body || '这条内容暂时没有正文。'}
        </Text>
        <View style={styles.spread}>
          <Text style={[styles.meta, styles.wide]}>
            {`${likeCount ?? '—'} 赞 · ${commentCount ?? '—'} 评论 · ${tipDiamondCount ?? '—'} 钻石`}
          </Text>
          <Text style={styles.meta}>{updatedAt && shortDate(updatedAt)}</Text>
        </View>
      </View>
      <ButtonRow>
        {status === 'published' && (
          <Button title="查看" variant="light" onPress={() => navigate('postDetail', id)} />
        )}
        <Button
          title={status === 'draft' ? '继续编辑' : '编辑'}
          variant="light"
          onPress={() => navigate('postEdit', id)}
        />
      </ButtonRow>
    </Card>
  );
}
