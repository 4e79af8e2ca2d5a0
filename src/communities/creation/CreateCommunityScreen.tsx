import type { Navigate } from '../../navigation/routes';
import { useIOSRouteFocus, useIOSUnsavedChanges } from '../../ui/ios/routeContext';
import { Button, Header, Notice, Screen } from '../../ui/widgets';
import { hasUnsavedEdits } from './createCommunityCreation';
import { CreationFields } from './CreationFields';
import { barsCreation } from './creationRecord';
import { plainCreationRules } from './creationRules';
import { useCommunityCreation } from './useCommunityCreation';

export interface CreateCommunityScreenProps {
  accountId: string;
  token: string;
  navigate: Navigate;
}

/** A plainer screen over the same journal, without the way into the community. No Android route shows it. */
export function CreateCommunityScreen(props: CreateCommunityScreenProps) {
  return (
    <Screen>
      <Header eyebrow="CREATE COMMUNITY" title="创建社群" />
      <Notice>创建免费加入的社群，不购买创建码或套餐。创建资格、数量限制及审核结果由平台核定。</Notice>
      <CreationForm {...props} />
    </Screen>
  );
}

function CreationForm({ accountId, token, navigate }: CreateCommunityScreenProps) {
  const { focused } = useIOSRouteFocus();
  const { state, creation, isActive } = useCommunityCreation(accountId, token, plainCreationRules, focused);
  const { loaded, busy, notice, record } = state;
  useIOSUnsavedChanges(hasUnsavedEdits(state));

  return (
    <>
      {!loaded && (
        <Button
          title="重新读取本机创建记录"
          disabled={busy || !isActive}
          onPress={() => void creation.reload()}
        />
      )}
      {loaded && barsCreation(record) && (
        <Button title="查询我的社群" onPress={() => navigate('communities', 'discover')} />
      )}
      {loaded && !barsCreation(record) && (
        <CreationFields
          state={state}
          creation={creation}
          name={{ placeholder: '社群名称（2—100字）' }}
          description={{ placeholder: '社群简介' }}
          submitTitle={busy ? '正在创建…' : '确认创建社群'}
        />
      )}
      {notice !== '' && <Notice>{notice}</Notice>}
    </>
  );
}
