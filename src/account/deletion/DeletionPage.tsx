import { useState } from 'react';
import { View } from 'react-native';

import { userFacingNotice } from '../../core/messages/userFacing';
import type { Navigate } from '../../navigation/routes';
import type { User } from '../../navigation/user';
import { useRecordStyles } from '../../ui/useRecordStyles';
import { Button, Field, Header, Notice, Outcome, Screen } from '../../ui/widgets';
import { type AccountDeletionState, CONFIRMATION_WORD } from './createAndroidAccountDeletionClient';
import type { AccountDeletionReceipt } from './deletionReceipt';

export interface AccountDeletionScreenProps {
  token: string;
  user: Pick<User, 'id' | 'publicId' | 'phoneMasked'>;
  navigate: Navigate;
  onLogout: () => Promise<void>;
}

export interface DeletionView extends Pick<AccountDeletionState, 'phase' | 'message'> {
  receipt: Omit<AccountDeletionReceipt, 'completedAt'> | null;
}

interface DeletionPageProps extends AccountDeletionScreenProps {
  state: DeletionView;
  texts: { eyebrow: string; explanations: string[]; testID: string };
  onBack: () => void;
  onPrepare: (typed: string) => void;
  onRefresh: () => void;
}

const RETAINED = '依法需要保留的交易等记录不会立即删除，具体请查看隐私政策或联系平台。';
export const isBusy = ({ phase }: DeletionView) => ['loading', 'confirming', 'submitting'].includes(phase);

/** What both presentations show of a deletion. */
export function DeletionPage(props: DeletionPageProps) {
  const { user, state, texts, navigate, onBack, onPrepare, onRefresh, onLogout } = props;
  const styles = useRecordStyles();
  const [typed, setTyped] = useState('');
  const { phase, receipt, message } = state;
  const busy = isBusy(state);
  const light = { variant: 'light', disabled: busy } as const;
  return (
    <Screen>
      <Header
        eyebrow={texts.eyebrow}
        title="注销账号"
        action={<Button title="返回" {...light} onPress={onBack} />}
      />
      <Notice>{`当前账号：${user.publicId} · ${user.phoneMasked}`}</Notice>
      {texts.explanations.map((text) => (
        <Notice key={text}>{text}</Notice>
      ))}
      <View style={styles.buttonAbove}>
        <Button title="查看隐私政策" {...light} onPress={() => navigate('privacy')} />
      </View>
      {message !== '' && <Outcome danger={phase === 'unknown' || phase === 'failed'}>{message}</Outcome>}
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
            testID={`${texts.testID}-confirmation`}
          />
          <Button
            title={phase === 'submitting' ? '正在提交…' : '核对身份并继续注销'}
            disabled={busy || typed !== CONFIRMATION_WORD}
            onPress={() => onPrepare(typed)}
            testID={`${texts.testID}-prepare`}
          />
        </>
      )}
      {phase !== 'completed' && (
        <Button
          title={phase === 'loading' ? '正在查询…' : '查询注销状态'}
          {...light}
          onPress={onRefresh}
          testID={`${texts.testID}-refresh`}
        />
      )}
      <Button title="联系平台核验" {...light} onPress={() => navigate('feedback')} />
      <Button title="退出当前账号" {...light} onPress={() => void onLogout()} />
    </Screen>
  );
}
