import { Text, View } from 'react-native';

import { useRecordStyles } from '../../ui/useRecordStyles';
import { Card } from '../../ui/widgets';
import { AndroidPersonalAction, personalReferralLayout as layout } from './AndroidPersonalAction';
import { formatPersonalReferralTime } from './formatPersonalReferralTime';
import type { InvitedUsersPage } from './referralRecords';

export function InvitedUsers(props: {
  invited: InvitedUsersPage;
  busy: boolean;
  onTurn: (page: number) => void;
}) {
  const { invited, busy, onTurn } = props;
  const { items, page, pageCount } = invited;
  const styles = useRecordStyles();
  return (
    <Card style={layout.block}>
      <Text style={styles.meta}>注册时间（北京时间）</Text>
      {items.map(({ publicId, displayName, registeredAt }) => (
        <View key={publicId}>
          <Text style={styles.name}>{displayName}</Text>
          <Text style={styles.meta}>{`${publicId} · ${formatPersonalReferralTime(registeredAt)}`}</Text>
        </View>
      ))}
      {items.length === 0 && <Text style={styles.body}>暂无邀请注册记录</Text>}
      <Text style={[styles.meta, layout.centred]}>{`第 ${page} / ${pageCount} 页`}</Text>
      <View style={layout.actions}>
        <AndroidPersonalAction
          label="上一页邀请"
          text="上一页"
          disabled={busy || page === 1}
          onPress={() => onTurn(page - 1)}
        />
        <AndroidPersonalAction
          label="下一页邀请"
          text="下一页"
          disabled={busy || page >= pageCount}
          onPress={() => onTurn(page + 1)}
        />
      </View>
    </Card>
  );
}
