import { Image, Text, View } from 'react-native';

import type { Navigate } from '../../navigation/routes';
import type { User } from '../../navigation/user';
import { InitialAvatar } from '../../social/people/InitialAvatar';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { useDisplayUri } from '../../ui/useDisplayUri';
import { useRecordStyles } from '../../ui/useRecordStyles';
import { Button, Card, Field, Header, Notice, Outcome, Screen, SectionTitle } from '../../ui/widgets';
import { ownTexts } from '../ownTexts';
import { MAX_BIO_LENGTH, MAX_NICKNAME_LENGTH } from './profileRules';
import { AndroidProfileRevisionNotice } from './revision/AndroidProfileRevisionNotice';
import { type ProfileOwner, useProfileForm } from './useProfileForm';

type ProfileForm = ReturnType<typeof useProfileForm>;

const AVATAR_SIZE = 88;

/** The member's public identity, and the form that changes it. */
export function ProfileAndroid({ navigate, ...owner }: ProfileOwner & { navigate: Navigate }) {
  const styles = useRecordStyles();
  const profile = useProfileForm(owner);
  const { state, form, revision } = profile;
  const { user } = owner;
  return (
    <Screen>
      <Header
        eyebrow="PUBLIC IDENTITY"
        title="个人资料"
        action={<Button title="返回" variant="light" onPress={() => navigate('account')} />}
      />
      {state.message !== '' && <Outcome>{state.message}</Outcome>}
      {state.reading && <Notice>正在读取最新资料…</Notice>}
      {state.readError !== '' && (
        <>
          <Notice>{state.readError}</Notice>
          <Button
            title="重新读取资料"
            variant="light"
            disabled={state.busy || state.reading}
            onPress={form.refreshProfile}
          />
        </>
      )}
      <AndroidProfileRevisionNotice value={revision} />
      <Identity {...profile} user={user} />
      <SectionTitle>公开资料</SectionTitle>
      <PublicTexts {...profile} />
      <SectionTitle>账号信息</SectionTitle>
      <Card style={styles.lines}>
        <Text style={styles.body}>{`手机号 · ${user.phoneMasked}`}</Text>
        <Text style={styles.body}>{`验证状态 · ${user.phoneVerified ? '已验证' : '待验证'}`}</Text>
        <Text style={styles.body}>{`密码登录 · ${user.passwordConfigured ? '已启用' : '未启用'}`}</Text>
        <Button title="管理登录与安全" variant="light" onPress={() => navigate('security')} />
      </Card>
    </Screen>
  );
}

export { ProfileAndroid as ProfileScreen };

function Identity({ state, form, revision, user }: ProfileForm & { user: User }) {
  const styles = { ...useRecordStyles(), ...useStyles() };
  const { nickname, image, draft, busy } = state;
  const uri = useDisplayUri(image);
  return (
    <Card style={styles.lines}>
      <View style={styles.identity}>
        {image ? (
          <Image accessibilityLabel="当前头像" source={uri ? { uri } : undefined} style={styles.avatar} />
        ) : (
          <InitialAvatar name={nickname} size={AVATAR_SIZE} />
        )}
        <Text style={[styles.title, styles.centred]}>{nickname || ownTexts(user).nickname}</Text>
        <Text selectable style={styles.accent}>{`Zentrova通行证 · ${user.publicId}`}</Text>
        <Text style={styles.meta}>平台自动分配，不可填写或修改</Text>
      </View>
      <Button
        title="从相册更换头像"
        variant="light"
        disabled={busy || revision.blocked}
        onPress={form.chooseAvatar}
        testID="profile-choose-avatar"
      />
      {draft?.status === 'pending' && (
        <Button
          title="重新检测头像"
          disabled={busy}
          onPress={form.recheckAvatar}
          testID="profile-recheck-avatar"
        />
      )}
      {draft && (
        <Button
          title="取消头像修改"
          variant="light"
          disabled={busy}
          onPress={form.discardAvatar}
          testID="profile-discard-avatar"
        />
      )}
    </Card>
  );
}

function PublicTexts({ state, form, revision }: ProfileForm) {
  const styles = useRecordStyles();
  const { nickname, bio, draft, busy } = state;
  const editable = revision.active ? revision.ready : !busy;
  const awaitsAvatar = draft !== null && draft.status !== 'ready';
  return (
    <Card style={styles.lines}>
      <Text style={styles.name}>昵称</Text>
      <Field
        aria-label="昵称"
        placeholder="请输入公开昵称"
        value={nickname}
        onChangeText={(text) => form.type({ nickname: text })}
        maxLength={MAX_NICKNAME_LENGTH}
        editable={editable}
        testID="profile-nickname"
      />
      <View style={styles.spread}>
        <Text style={[styles.name, styles.wide]}>个人简介</Text>
        <Text style={styles.meta}>{`${bio.length}/${MAX_BIO_LENGTH}`}</Text>
      </View>
      <Field
        aria-label="个人简介"
        placeholder="介绍你的事业、专长与希望同行的人"
        value={bio}
        onChangeText={(text) => form.type({ bio: text })}
        maxLength={MAX_BIO_LENGTH}
        editable={editable}
        multiline
        textAlignVertical="top"
        testID="profile-bio"
      />
      <Button
        title={busy ? '保存中…' : '保存公开资料'}
        disabled={busy || revision.blocked || nickname.trim() === '' || awaitsAvatar}
        onPress={form.saveProfile}
        testID="profile-save"
      />
    </Card>
  );
}

const useStyles = paletteStyles((palette) => ({
  identity: { alignItems: 'center', gap: 6, paddingVertical: 6 },
  avatar: {
    width: AVATAR_SIZE,
    height: AVATAR_SIZE,
    borderRadius: AVATAR_SIZE / 2,
    backgroundColor: palette.raised,
  },
  centred: { textAlign: 'center' },
}));
