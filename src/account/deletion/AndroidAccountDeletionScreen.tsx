import { useEffect, useState } from 'react';

import { useScoped } from '../../core/currentness/useScoped';
import { isConfirmed } from '../../core/isConfirmed';
import { useAndroidLocalBack } from '../../navigation/useAndroidLocalBack';
import { OpaqueRenderScope } from '../../navigation/useOpaqueRenderKey';
import { appLifecycle } from '../../platform/appLifecycle';
import { isInForeground } from '../../platform/foreground';
import { type AccountDeletionScreenProps, DeletionPage, isBusy } from './DeletionPage';
import { openAccountDeletion } from './openAccountDeletion';

const TEXTS = {
  eyebrow: '账号与隐私',
  explanations: [
    '注销不是退出登录。请先处理未完成交易、退款及社群管理交接；是否符合注销条件以核验结果为准。',
    '账号资料和内容将按隐私政策删除或去除可识别个人的信息；依法必须保留的财务及风控记录除外。申请处理期间请勿重复提交。',
  ],
  testID: 'android-deletion',
};

export function AndroidAccountDeletionScreen(props: AccountDeletionScreenProps) {
  const identity = JSON.stringify([props.user.id, props.user.publicId, props.token]);
  const current = useScoped([identity], (isLatest) => isLatest);
  return (
    <OpaqueRenderScope identity={identity}>
      <DeletionSession {...props} current={current} />
    </OpaqueRenderScope>
  );
}

function DeletionSession(props: AccountDeletionScreenProps & { current: () => boolean }) {
  const { token, user, current, navigate } = props;
  const [client] = useState(() => openAccountDeletion({ token, user, current }));
  const [state, setState] = useState(client.snapshot);

  useEffect(() => {
    function followApp(): void {
      client.setActive(isInForeground());
      void client.refresh();
    }
    const subscriptions = [client.subscribe(setState), appLifecycle.onState(followApp)];
    followApp();
    return () => {
      for (const unsubscribe of subscriptions) unsubscribe();
      client.dispose();
    };
  }, [client]);

  function back(): void {
    if (!isBusy(client.snapshot())) navigate('settings');
  }
  useAndroidLocalBack('settings', true, back);

  async function prepare(typed: string): Promise<void> {
    const confirmation = await client.prepare(typed);
    if (!confirmation) return;
    if (!current() || client.snapshot().phase !== 'confirming') return confirmation.cancel();
    const isSure = await isConfirmed(
      '确认永久注销账号？',
      `将注销 ${user.publicId}，不是退出登录。账号资料与内容将按隐私政策处理；依法必须保留的交易及风控记录不会立即删除。提交后不可撤销。`,
      { text: '确认注销', style: 'destructive' },
      '保留账号',
    );
    return isSure ? confirmation.confirm() : confirmation.cancel();
  }

  return (
    <DeletionPage
      {...props}
      state={state}
      texts={TEXTS}
      onBack={back}
      onPrepare={(typed) => void prepare(typed)}
      onRefresh={() => void client.refresh()}
    />
  );
}
