import { useState } from 'react';
import { View } from 'react-native';

import type { Navigate } from '../../navigation/routes';
import { useAndroidLocalBack } from '../../navigation/useAndroidLocalBack';
import type { User } from '../../navigation/user';
import { androidAppearanceStyles } from '../../ui/appearance/preferences';
import { useAndroidAppearance } from '../../ui/appearance/useAndroidAppearance';
import { useRecordStyles } from '../../ui/useRecordStyles';
import { Button, Header, Row, RowGroup, Screen, SectionTitle } from '../../ui/widgets';
import { AndroidAppearanceScreen } from '../appearance/AndroidAppearanceScreen';

export interface SettingsScreenProps {
  user: Pick<User, 'passwordConfigured'>;
  navigate: Navigate;
  onLogout: () => Promise<void>;
}

/** The menu of the settings. The appearance has no route of its own and opens in its place. */
export function SettingsScreen({ user, navigate, onLogout }: SettingsScreenProps) {
  const styles = useRecordStyles();
  const { style } = useAndroidAppearance().preferences;
  const [showsAppearance, setShowsAppearance] = useState(false);
  const closeAppearance = () => setShowsAppearance(false);
  useAndroidLocalBack('settings', showsAppearance, closeAppearance);

  if (showsAppearance) return <AndroidAppearanceScreen onBack={closeAppearance} />;
  return (
    <Screen>
      <Header
        eyebrow="SETTINGS"
        title="设置中心"
        action={<Button title="返回" variant="light" onPress={() => navigate('account')} />}
      />
      <SectionTitle>账户设置</SectionTitle>
      <RowGroup>
        <Row
          title="登录与安全"
          value={user.passwordConfigured ? '已启用' : '未启用'}
          onPress={() => navigate('security')}
        />
        <Row
          title="外观"
          value={androidAppearanceStyles.find(({ value }) => value === style)?.label ?? '魔色'}
          onPress={() => setShowsAppearance(true)}
        />
        <Row title="通知偏好" onPress={() => navigate('notificationSettings')} />
      </RowGroup>
      <SectionTitle>支持与隐私</SectionTitle>
      <RowGroup>
        <Row title="已屏蔽用户" onPress={() => navigate('settings', 'blocked-users')} />
        <Row title="意见反馈" onPress={() => navigate('feedback')} />
        <Row title="隐私政策与用户协议" onPress={() => navigate('privacy')} />
      </RowGroup>
      <SectionTitle>账户操作</SectionTitle>
      <View style={styles.buttonAbove}>
        <Button
          title="退出当前账号"
          variant="light"
          onPress={() => void onLogout()}
          testID="settings-logout"
        />
      </View>
      <Row title="注销账号" onPress={() => navigate('settings', 'account-deletion')} />
    </Screen>
  );
}
