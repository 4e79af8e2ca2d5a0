import { Text } from 'react-native';

import { apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { useLease } from '../../core/currentness/useLease';
import { useController } from '../../core/useController';
import type { Navigate } from '../../navigation/routes';
import { useAndroidPendingChanges } from '../../navigation/useAndroidPendingChanges';
import { useLatest } from '../../navigation/useLatest';
import type { User } from '../../navigation/user';
import { useIOSUnsavedChanges } from '../../ui/ios/routeContext';
import { useRecordStyles } from '../../ui/useRecordStyles';
import { Button, Card, Field, Header, Notice, Outcome, Screen, SectionTitle } from '../../ui/widgets';
import { createPasswordForm } from './createPasswordForm';

export interface SecurityScreenProps {
  token: string;
  user: User;
  navigate: Navigate;
  onUserUpdated: (user: User) => void;
  onLogout: () => Promise<void>;
}

const MIN_LENGTH = 10;
const secret = { secureTextEntry: true, autoCapitalize: 'none', autoCorrect: false } as const;

/** Switches on the sign-in by password, or changes the password. */
export function SecurityScreen({ token, user, navigate, onUserUpdated, onLogout }: SecurityScreenProps) {
  const styles = useRecordStyles();
  const updateUser = useLatest(onUserUpdated);
  const { isCurrent } = useLease([user.id, user.publicId, token], { followsForeground: false });
  const [{ currentPassword, password, saving, locked, notice }, form] = useController(
    () =>
      createPasswordForm({
        token,
        isCurrent,
        request: apiRequest,
        onSessionExpired: notifySessionExpiredFromExternal,
        onUserUpdated: (next) => updateUser.current(next),
      }),
    [isCurrent],
  );
  const isDirty = currentPassword !== '' || password !== '';
  useAndroidPendingChanges('security', isDirty, form.discard, saving);
  useIOSUnsavedChanges(isDirty);

  const hasPassword = user.passwordConfigured;
  const editable = !saving && !locked;
  const isFilled = password.length >= MIN_LENGTH && (!hasPassword || currentPassword.length >= MIN_LENGTH);
  const saveTitle = hasPassword ? '更新密码' : '启用密码登录';
  return (
    <Screen>
      <Header
        eyebrow="ACCOUNT SECURITY"
        title="登录与安全"
        action={<Button title="返回" variant="light" onPress={() => navigate('account')} />}
      />
      {notice !== '' && <Outcome>{notice}</Outcome>}
      {locked && <Button title="退出并重新登录核验" variant="light" onPress={() => void onLogout()} />}
      <SectionTitle>{hasPassword ? '修改登录密码' : '启用通行证密码'}</SectionTitle>
      <Card style={styles.lines}>
        <Text style={styles.body}>
          {`Zentrova通行证 ${user.publicId} 由平台固定分配且不可修改。手机号验证码登录始终保留，可用于找回密码和高风险复核。`}
        </Text>
        {hasPassword && (
          <Field
            {...secret}
            aria-label="当前登录密码"
            placeholder="当前密码"
            textContentType="password"
            value={currentPassword}
            onChangeText={(text) => form.type({ currentPassword: text })}
            editable={editable}
          />
        )}
        <Field
          {...secret}
          aria-label="新的登录密码，至少10位并包含三类字符"
          placeholder="新密码至少10位，包含三类字符"
          textContentType="newPassword"
          value={password}
          onChangeText={(text) => form.type({ password: text })}
          editable={editable}
        />
        <Button
          title={saving ? '保存中…' : saveTitle}
          disabled={!editable || !isFilled}
          onPress={() => void form.save(user)}
        />
      </Card>
      <Notice>
        {'密码更新后，其他设备需要重新登录。安全记录由平台按权限处理， 本页不提供其他设备或网络地址明细。'}
      </Notice>
    </Screen>
  );
}
