import { Text, View } from 'react-native';

import { androidDateTime } from '../../core/dateTime';
import { labelFor } from '../../core/labels';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { useRecordStyles } from '../../ui/useRecordStyles';
import { Button, ButtonRow, Card } from '../../ui/widgets';
import { type MemberNotification, NOTIFICATION_CATEGORIES } from './notification';

export interface NotificationCardProps {
  item: MemberNotification;
  busy: boolean;
  onOpen: () => void;
  onRemove: () => void;
}

export function NotificationCard({ item, busy, onOpen, onRemove }: NotificationCardProps) {
  const { id, title, body, category, createdAt, readAt, action } = item;
  const styles = useRecordStyles();
  const dots = useDots();
  const readTitle = readAt ? '已读' : '标为已读';
  return (
    <Card testID={`notification-${id}`}>
      <View style={styles.lines}>
        <View style={styles.spread}>
          <View
            accessible
            role="img"
            aria-label={readAt ? '已读动态' : '未读动态'}
            style={[dots.dot, !readAt && dots.unread]}
          />
          <Text style={[styles.name, styles.wide]}>{title}</Text>
          <Text style={styles.accent}>{labelFor(NOTIFICATION_CATEGORIES, category, '')}</Text>
        </View>
        <Text style={styles.body}>{body}</Text>
        <Text style={styles.meta}>{androidDateTime(createdAt)}</Text>
      </View>
      <ButtonRow>
        <Button
          title={action ? '查看详情' : readTitle}
          variant={readAt ? 'light' : 'gold'}
          disabled={busy}
          onPress={onOpen}
          testID={`notification-open-${id}`}
        />
        <Button title="删除" variant="light" disabled={busy} onPress={onRemove} />
      </ButtonRow>
    </Card>
  );
}

const useDots = paletteStyles((palette) => ({
  dot: { width: 8, height: 8, borderRadius: 4, opacity: 0.4, backgroundColor: palette.secondaryText },
  unread: { opacity: 1, backgroundColor: palette.accent },
}));
