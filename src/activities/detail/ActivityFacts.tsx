import { Text } from 'react-native';

import { androidDateTime } from '../../core/dateTime';
import { androidStatusLabel } from '../../core/messages/mobileErrorMessage';
import { yuanText } from '../../core/money';
import { Card } from '../../ui/widgets';
import type { ActivityDetailRecord } from './activityDetail';
import { useDetailStyles } from './useDetailStyles';

export function ActivityFacts({ activity }: { activity: ActivityDetailRecord }) {
  const { status, mode, description, startsAt, location, tickets } = activity;
  const styles = useDetailStyles();
  return (
    <Card style={styles.card}>
      <Text style={styles.note}>
        {androidStatusLabel('activity', status)} · {mode === 'online' ? '线上活动' : '线下活动'}
      </Text>
      <Text style={styles.description}>{description}</Text>
      <Text style={styles.line}>开始 · {androidDateTime(startsAt)}</Text>
      <Text style={styles.line}>地点 · {location}</Text>
      {tickets.map(({ id, name, priceMinor }) => (
        <Text key={id} style={styles.line}>
          {name} · {priceMinor === 0 ? '免费' : yuanText(priceMinor)}
        </Text>
      ))}
    </Card>
  );
}
