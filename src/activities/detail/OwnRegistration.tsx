import { Text } from 'react-native';

import { androidStatusLabel } from '../../core/messages/mobileErrorMessage';
import { yuanText } from '../../core/money';
import type { Navigate } from '../../navigation/routes';
import { Button, Card } from '../../ui/widgets';
import type { ActivityDetailRecord } from './activityDetail';
import type { RegistrationLookup } from './registrationPages';
import { useDetailStyles } from './useDetailStyles';

interface OwnRegistrationProps {
  detail: ActivityDetailRecord;
  lookup: RegistrationLookup;
  disabled: boolean;
  onReadOn: () => void;
  navigate: Navigate;
}

export function OwnRegistration({ detail, lookup, disabled, onReadOn, navigate }: OwnRegistrationProps) {
  const styles = useDetailStyles();
  const registration = lookup.items.find(({ activityId }) => activityId === detail.id);
  return (
    <Card style={styles.card}>
      {registration ? (
        <>
          <Text style={styles.line}>
            报名状态 · {androidStatusLabel('registration', registration.status)}
          </Text>
          <Text style={styles.line}>报名金额 · {yuanText(registration.amountMinor)}</Text>
          {registration.checkinCode !== null && (
            <Text selectable style={styles.code}>
              签到码 {registration.checkinCode}
            </Text>
          )}
          <Text style={styles.note}>支付与退款以订单结果为准。</Text>
        </>
      ) : lookup.complete ? (
        <Text style={styles.line}>已核对全部报名记录，没有该活动的报名记录。</Text>
      ) : (
        <>
          <Text style={styles.line}>已核对第 {lookup.page} 页报名，尚不能确认该活动的报名状态。</Text>
          <Button title="继续核对报名记录" disabled={disabled} onPress={onReadOn} />
        </>
      )}
      <Button
        title="查看全部报名记录"
        variant="light"
        disabled={disabled}
        onPress={() => navigate('myActivities')}
      />
      {(detail.status === 'published' || detail.status === 'postponed') && (
        <Button
          title="查看票种与报名条件"
          variant="light"
          disabled={disabled}
          onPress={() => navigate('activities', detail.id)}
        />
      )}
    </Card>
  );
}
