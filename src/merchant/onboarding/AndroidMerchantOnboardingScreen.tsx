import { useState } from 'react';

import { API_URL } from '../../core/api';
import { useLease } from '../../core/currentness/useLease';
import { isUuidText } from '../../core/ids';
import { useReading } from '../../core/useReading';
import { type AccessContext, androidBusinessPermission } from '../../navigation/access';
import type { Navigate } from '../../navigation/routes';
import { useAndroidLocalBack } from '../../navigation/useAndroidLocalBack';
import { useOpaqueRenderKey } from '../../navigation/useOpaqueRenderKey';
import { AndroidEditorButton, AndroidFlatSection, AndroidSubpageHeader } from '../../ui/pageChrome';
import { Notice, Row, Screen, TextLine } from '../../ui/widgets';
import { AndroidInvoiceBindingApplication } from '../invoicing/binding/AndroidInvoiceBindingApplication';
import { merchantPorts, type MerchantSession } from '../merchantPorts';
import { AndroidMerchantApplicationEditor } from './editor/AndroidMerchantApplicationEditor';
import {
  createAndroidMerchantOnboardingReadClient,
  NOT_AUTHORIZED,
} from './journey/createAndroidMerchantOnboardingReadClient';
import { JourneySections } from './JourneySections';

export interface AndroidMerchantOnboardingScreenProps {
  accountId: string;
  token: string;
  access: AccessContext | null;
  communityId?: string;
  navigate: Navigate;
}

export function AndroidMerchantOnboardingScreen(props: AndroidMerchantOnboardingScreenProps) {
  const { accountId, token, access, navigate } = props;
  const communityId = props.communityId || access?.currentCommunity?.communityId;
  const key = useOpaqueRenderKey(
    JSON.stringify([API_URL, accountId, token, communityId, access?.contextVersion]),
  );
  const onBack = () => navigate('management', communityId);

  if (
    isUuidText(communityId) &&
    androidBusinessPermission(access, accountId, communityId, ['merchant.open'])
  ) {
    return <OnboardingWorkspace key={key} session={{ accountId, token, communityId }} onBack={onBack} />;
  }
  return (
    <Screen androidCompact>
      <Header onBack={onBack} />
      <Notice danger>{NOT_AUTHORIZED}</Notice>
    </Screen>
  );
}

function Header({ onBack }: { onBack: () => void }) {
  return <AndroidSubpageHeader title="自主收款商户" backLabel="返回社群管理" onBack={onBack} />;
}

function OnboardingWorkspace({ session, onBack }: { session: MerchantSession; onBack: () => void }) {
  const [opened, setOpened] = useState<'editor' | 'binding' | null>(null);
  const [showsNotes, setShowsNotes] = useState(false);
  const lease = useLease([]);
  const {
    value: journey,
    loading,
    error,
    reload,
  } = useReading([lease], {
    read: (signal) =>
      createAndroidMerchantOnboardingReadClient(merchantPorts(session, lease.isCurrent)).load(signal),
    failure: '商户办理信息暂不可用，请稍后重试',
    paused: !lease.active,
  });

  if (opened === 'binding') return <BindingPage session={session} onClose={() => setOpened(null)} />;

  function closeEditor(): void {
    setOpened(null);
    reload();
  }

  return (
    <Screen androidCompact refreshing={loading} onRefresh={reload}>
      <Header onBack={onBack} />
      {opened === null && <Row title="开票主体绑定" onPress={() => setOpened('binding')} />}
      <Notice>微信进件审核、商户结算资格和 APP 支付开通是不同步骤。进件通过不代表 APP 已能收款。</Notice>
      {opened === 'editor' ? (
        <AndroidMerchantApplicationEditor {...session} onClose={closeEditor} />
      ) : (
        <AndroidEditorButton title="填写或补充申请资料" onPress={() => setOpened('editor')} />
      )}
      {loading && <TextLine kind="hint">正在读取办理进度…</TextLine>}
      {error !== '' && <Notice danger>{error}</Notice>}
      <AndroidEditorButton title="刷新已保存进度" variant="light" disabled={loading} onPress={reload} />
      {journey && <JourneySections journey={journey} />}
      <AndroidFlatSection>
        <AndroidEditorButton
          title={showsNotes ? '收起办理须知' : '查看办理须知'}
          variant="light"
          onPress={() => setShowsNotes(!showsNotes)}
        />
        {showsNotes && (
          <TextLine>
            需核对主体资质、法定代表人、经营场景及同名结算账户。企业使用对公结算账户；个体工商户按对应主体规则办理。本页仅查看平台已保存的进度。申请编辑页可核对填写项；实际提交、同步与授权仅在平台明确开放后执行，不会自动变更收款账户或开通收款。
          </TextLine>
        )}
      </AndroidFlatSection>
    </Screen>
  );
}

function BindingPage({ session, onClose }: { session: MerchantSession; onClose: () => void }) {
  const [busy, setBusy] = useState(true);
  function close(): void {
    if (!busy) onClose();
  }
  useAndroidLocalBack('merchant', true, close);
  return (
    <Screen androidCompact>
      <AndroidSubpageHeader title="开票主体绑定" backLabel="返回收款开通" onBack={close} />
      <AndroidInvoiceBindingApplication
        {...session}
        backLabel="返回收款开通"
        onClose={close}
        onBusyChange={setBusy}
      />
    </Screen>
  );
}
