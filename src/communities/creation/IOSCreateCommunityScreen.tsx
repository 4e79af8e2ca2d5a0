import type { ReactNode } from 'react';
import { Text } from 'react-native';

import { addsNothing } from '../../core/edits';
import type { AccessContext } from '../../navigation/access';
import type { Navigate } from '../../navigation/routes';
import { useAndroidPendingChanges } from '../../navigation/useAndroidPendingChanges';
import { Button, Card, Header, Outcome, Screen } from '../../ui/widgets';
import { hasUnsavedEdits } from './createCommunityCreation';
import { CreationFields } from './CreationFields';
import { androidCreationRules } from './creationRules';
import { useCommunityCreation } from './useCommunityCreation';
import { useCreationStyles } from './useCreationStyles';

export interface IOSCreateCommunityScreenProps {
  accountId: string;
  token: string;
  access: AccessContext | null;
  navigate: Navigate;
  onActivate: (communityId: string) => Promise<boolean>;
}

/** Despite its name, this is the screen that Android shows. */
export function IOSCreateCommunityScreen(props: IOSCreateCommunityScreenProps) {
  const back = <Button title="返回" variant="light" onPress={() => props.navigate('communities')} />;
  return (
    <Screen>
      <Header eyebrow="CREATE COMMUNITY" title="创建社群" action={back} />
      <AndroidCreationForm {...props} />
    </Screen>
  );
}

function ownedCommunity(access: AccessContext | null, accountId: string) {
  if (access?.userId !== accountId) return null;
  const owned = access.communities.find(({ membershipRole }) =>
    ['owner', 'creator'].includes(membershipRole),
  );
  return owned ? { id: owned.communityId, name: owned.name } : null;
}

function AndroidCreationForm({
  accountId,
  token,
  access,
  navigate,
  onActivate,
}: IOSCreateCommunityScreenProps) {
  const { state, creation, isActive, isSameSession } = useCommunityCreation(
    accountId,
    token,
    androidCreationRules,
  );
  const { loaded, busy, notice, record } = state;
  const receipt = record?.operation?.receipt;
  const target = receipt ?? ownedCommunity(access, accountId);
  // Entering navigates before React has drawn the end of the busy period.
  const isBusyNow = () => creation.getSnapshot().busy;
  const isUnsaved = hasUnsavedEdits(state);
  const keep = () => addsNothing(state.typed, record?.draft) || creation.saveDraft();
  useAndroidPendingChanges('createCommunity', isUnsaved, creation.discard, isBusyNow, keep);

  async function enter(screen: 'community' | 'resources', id: string): Promise<void> {
    if ((await creation.activate(id, onActivate)) && isSameSession()) navigate(screen, id);
  }

  function card() {
    if (record?.operation?.phase === 'pending') {
      return <TitledCard title="正在确认创建结果" text="创建记录已保存，结果确认前请不要再次提交。" />;
    }
    if (target) {
      return (
        <TitledCard
          title={receipt ? '社群已创建' : '你已经创建过社群'}
          text={`当前社群为“${target.name}”。点击下方按钮进入，不会重复创建。`}
        >
          <Button
            title={busy ? '正在核对…' : '进入我的社群'}
            disabled={busy}
            onPress={() => void enter('community', target.id)}
          />
          <Button
            title="查看社群年度方案与续费"
            variant="light"
            disabled={busy}
            onPress={() => void enter('resources', target.id)}
          />
        </TitledCard>
      );
    }
    return (
      <TitledCard title="建立你的社群空间" text="当前可创建免费社群，提交后等待平台审核。">
        <CreationFields
          state={state}
          creation={creation}
          name={{ label: '社群名称', placeholder: '2-100 个字符' }}
          description={{ label: '社群介绍', placeholder: '介绍社群定位、成员与内容方向' }}
          submitTitle={busy ? '提交中…' : '提交审核'}
        />
      </TitledCard>
    );
  }

  return (
    <>
      {loaded ? (
        card()
      ) : (
        <Button
          title="重新读取本机创建记录"
          disabled={busy || !isActive}
          onPress={() => void creation.reload()}
        />
      )}
      {notice !== '' && <Outcome inPlace>{notice}</Outcome>}
    </>
  );
}

function TitledCard({ title, text, children }: { title: string; text: string; children?: ReactNode }) {
  const styles = useCreationStyles();
  return (
    <Card>
      <Text role="heading" style={styles.title}>
        {title}
      </Text>
      <Text style={styles.text}>{text}</Text>
      {children}
    </Card>
  );
}
