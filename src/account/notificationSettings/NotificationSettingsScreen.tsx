import { Text, View } from 'react-native';

import { apiRequest } from '../../core/api';
import { androidDateTime } from '../../core/dateTime';
import { useController } from '../../core/useController';
import { registerPushDevice } from '../../navigation/push/pushDevice';
import type { Navigate } from '../../navigation/routes';
import { useRecordStyles } from '../../ui/useRecordStyles';
import {
  Button,
  Card,
  Empty,
  Header,
  Notice,
  Outcome,
  Screen,
  SectionTitle,
  SwitchRow,
} from '../../ui/widgets';
import { createNotificationSettings, showsInRow } from './createNotificationSettings';
import type { PreferenceKey, RegisteredDevice } from './notificationPreferences';

export interface NotificationSettingsScreenProps {
  accountId: string;
  token: string;
  navigate: Navigate;
}

const CATEGORIES: [key: PreferenceKey, title: string, description: string][] = [
  ['transaction', '交易与退款', '支付、退款、申诉和订单状态'],
  ['activity', '活动', '延期、取消、候补和签到'],
  ['content', '内容', '评论、举报和审核结果'],
  ['course', '课堂', '课程交付和学习提醒'],
  ['community', '社群', '成员、权限和社群状态'],
  ['earnings', '收益', '打赏、结算、认证和提现'],
  ['system', '系统公告', '平台维护和重要规则更新'],
];

/** Which notifications reach the member's phones, and which phones those are. */
export function NotificationSettingsScreen({ accountId, token, navigate }: NotificationSettingsScreenProps) {
  const [{ preferences, devices, refreshing, writing, locked, message }, settings] = useController(
    () =>
      createNotificationSettings({
        accountId,
        token,
        request: apiRequest,
        registerDevice: registerPushDevice,
      }),
    [accountId, token],
  );
  const styles = useRecordStyles();
  const disabled = writing || locked || refreshing;
  return (
    <Screen>
      <Header
        eyebrow="消息提醒"
        title="通知偏好"
        action={<Button title="返回" variant="light" onPress={() => navigate('notifications')} />}
      />
      {message !== '' && <Outcome inPlace={showsInRow(message)}>{message}</Outcome>}
      <View style={styles.buttonAbove}>
        <Button
          title="刷新通知设置"
          variant="light"
          disabled={writing}
          onPress={() => void settings.load()}
        />
      </View>
      {locked && <Notice>操作结果待核实，请先刷新，避免重复提交。</Notice>}
      {preferences && (
        <>
          <Card>
            <SwitchRow
              title="允许系统通知"
              description="关闭后仍保留完整站内动态"
              value={preferences.pushEnabled}
              disabled={disabled}
              onChange={(value) => void settings.update('pushEnabled', value)}
            />
          </Card>
          <SectionTitle>消息分类</SectionTitle>
          {CATEGORIES.map(([key, title, description]) => (
            <Card key={key}>
              <SwitchRow
                title={title}
                description={description}
                spokenLabel={`${title}通知`}
                value={preferences[key]}
                disabled={disabled}
                onChange={(value) => void settings.update(key, value)}
              />
            </Card>
          ))}
        </>
      )}
      <SectionTitle>接收通知的设备</SectionTitle>
      <View style={styles.buttonAbove}>
        <Button title="授权并注册当前设备" disabled={disabled} onPress={() => void settings.register()} />
      </View>
      {!refreshing && devices.length === 0 && <Empty>暂无已登记设备；站内动态功能不受影响。</Empty>}
      {devices.map((device) => (
        <DeviceCard
          key={device.id}
          device={device}
          disabled={disabled}
          onStop={() => void settings.remove(device.id)}
        />
      ))}
    </Screen>
  );
}

function DeviceCard(props: { device: RegisteredDevice; disabled: boolean; onStop: () => void }) {
  const { platform, active, tokenMasked, lastSeenAt } = props.device;
  const styles = useRecordStyles();
  return (
    <Card style={styles.spread}>
      <View style={[styles.lines, styles.wide]}>
        <Text
          style={styles.name}
        >{`${platform.toUpperCase() || '未知设备'} · ${active ? '有效' : '已停用'}`}</Text>
        <Text style={styles.meta}>{`${tokenMasked}\n最后活跃 ${androidDateTime(lastSeenAt)}`}</Text>
      </View>
      {active && (
        <View style={styles.buttonBeside}>
          <Button title="停用" variant="light" disabled={props.disabled} onPress={props.onStop} />
        </View>
      )}
    </Card>
  );
}
