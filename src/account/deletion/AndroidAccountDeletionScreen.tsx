import { useEffect, useState } from 'react';
import { View } from 'react-native';

import { useScoped } from '../../core/currentness/useScoped';
import { isConfirmed } from '../../core/isConfirmed';
import { userFacingNotice } from '../../core/messages/userFacing';
import type { Navigate } from '../../navigation/routes';
import { useAndroidLocalBack } from '../../navigation/useAndroidLocalBack';
import { OpaqueRenderScope } from '../../navigation/useOpaqueRenderKey';
import type { User } from '../../navigation/user';
import { appLifecycle } from '../../platform/appLifecycle';
import { isInForeground } from '../../platform/foreground';
import { useRecordStyles } from '../../ui/useRecordStyles';
import { Button, Field, Header, Notice, Screen } from '../../ui/widgets';
import { type AccountDeletionState, CONFIRMATION_WORD } from './createAndroidAccountDeletionClient';
import { openAccountDeletion } from './openAccountDeletion';

export interface AndroidAccountDeletionScreenProps {
  token: string;
  user: Pick<User, 'id' | 'publicId' | 'phoneMasked'>;
  navigate: Navigate;
  onLogout: () => Promise<void>;
}

const RETAINED = '依法需要保留的交易等记录不会立即删除，具体请查看隐私政策或联系平台。';
const isBusy = ({ phase }: AccountDeletionState) => ['loading', 'confirming', 'submitting'].includes(phase);

export function AndroidAccountDeletionScreen(props: AndroidAccountDeletionScreenProps) {
  const identity = JSON.stringify([props.user.id, props.user.publicId, props.token]);
  const current = useScoped([identity], (isLatest) => isLatest);
  return (
    <OpaqueRenderScope identity={identity}>
      <DeletionSession {...props} current={current} />
    </OpaqueRenderScope>
  );
}

function DeletionSession(props: AndroidAccountDeletionScreenProps & { current: () => boolean }) {
  const { token, user, current, navigate, onLogout } = props;
  const styles = useRecordStyles();
  const [client] = useState(() => openAccountDeletion({ token, user, current }));
  const [state, setState] = useState(client.snapshot);
  const [typed, setTyped] = useState('');
  const { phase, receipt, message } = state;
  const busy = isBusy(state);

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

  async function prepare(): Promise<void> {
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

  const light = { variant: 'light', disabled: busy } as const;
  return (
    <Screen>
      <Header
        eyebrow="账号与隐私"
        title="注销账号"
        action={<Button title="返回" {...light} onPress={back} />}
      />
      <Notice>{`当前账号：${user.publicId} · ${user.phoneMasked}`}</Notice>
      <Notice>
        注销不是退出登录。请先处理未完成交易、退款及社群管理交接；是否符合注销条件以核验结果为准。
      </Notice>
      <Notice>
        账号资料和内容将按隐私政策删除或去除可识别个人的信息；依法必须保留的财务及风控记录除外。申请处理期间请勿重复提交。
      </Notice>
      <View style={styles.buttonAbove}>
        <Button title="查看隐私政策" {...light} onPress={() => navigate('privacy')} />
      </View>
      {message !== '' && <Notice danger={phase === 'unknown' || phase === 'failed'}>{message}</Notice>}
      {receipt && <Notice>{`申请编号：${receipt.requestId} · 申请时间：${receipt.requestedAt}`}</Notice>}
      {receipt && phase === 'completed' && (
        <Notice>{userFacingNotice(receipt.retainedFinancialDataNotice, RETAINED)}</Notice>
      )}
      {['ready', 'confirming', 'submitting'].includes(phase) && (
        <>
          <Field
            aria-label="输入 DELETE 确认注销"
            placeholder="输入 DELETE 确认注销"
            autoCorrect={false}
            autoCapitalize="characters"
            readOnly={busy}
            value={typed}
            onChangeText={setTyped}
            testID="android-deletion-confirmation"
          />
          <Button
            title={phase === 'submitting' ? '正在提交…' : '核对身份并继续注销'}
            disabled={busy || typed !== CONFIRMATION_WORD}
            onPress={() => void prepare()}
            testID="android-deletion-prepare"
          />
        </>
      )}
      {phase !== 'completed' && (
        <Button
          title={phase === 'loading' ? '正在查询…' : '查询注销状态'}
          {...light}
          onPress={() => void client.refresh()}
          testID="android-deletion-refresh"
        />
      )}
      <Button title="联系平台核验" {...light} onPress={() => navigate('feedback')} />
      <Button title="退出当前账号" {...light} onPress={() => void onLogout()} />
    </Screen>
  );
}
