import { useState } from 'react';

import { useOpaqueRenderKey } from '../../../navigation/useOpaqueRenderKey';
import { useIOSRouteFocus } from '../../../ui/ios/routeContext';
import { Button, ButtonRow, Header, Notice, Screen } from '../../../ui/widgets';
import { IOSFinancialList } from '../IOSFinancialList';
import { IOSKycApplication } from '../kyc/IOSKycApplication';
import { type WithdrawalKind, withdrawalRecord } from './earningsReads';
import { IOSWithdrawalApplication } from './IOSWithdrawalApplication';
import { Account, WithdrawalType } from './overviewPanels';
import { NoticePage } from '../../pageParts';

export interface IOSWithdrawalScreenProps {
  accountId: string;
  token: string;
  navigate: (screen: 'account') => void;
  submissionEnabled?: boolean;
  kycProtocolEnabled?: boolean;
  kycMaterialUploadsEnabled?: boolean;
}

const TABS = [
  ['account', '收益与实名资料'],
  ['personal', '个人提现记录'],
  ['corporate', '企业提现记录'],
  ['history', '历史申请记录'],
] as const;

export function IOSWithdrawalScreen(props: IOSWithdrawalScreenProps) {
  const { accountId, token } = props;
  const key = useOpaqueRenderKey(JSON.stringify([accountId, token]));
  if (!accountId || !token) return <NoticePage>请重新登录后查看收益与提现资料。</NoticePage>;
  return <WithdrawalScreen key={key} {...props} />;
}

function WithdrawalScreen({ accountId, token, navigate, ...switches }: IOSWithdrawalScreenProps) {
  const { focused } = useIOSRouteFocus();
  const [tab, setTab] = useState<(typeof TABS)[number][0]>('account');
  const [opened, setOpened] = useState<WithdrawalKind | 'kyc' | null>(null);
  const scope = { accountId, token };
  const onExit = () => setOpened(null);

  if (opened === 'kyc') {
    return (
      <IOSKycApplication
        {...{ scope, onExit }}
        protocolEnabled={switches.kycProtocolEnabled}
        materialUploadsEnabled={switches.kycMaterialUploadsEnabled}
      />
    );
  }
  if (opened) {
    return (
      <IOSWithdrawalApplication
        {...{ scope, onExit }}
        kind={opened}
        writesEnabled={switches.submissionEnabled}
      />
    );
  }
  const back = <Button title="返回我的" variant="light" onPress={() => focused && navigate('account')} />;
  return (
    <Screen>
      <Header eyebrow="EARNINGS" title="收益与提现" action={back} />
      <Notice>
        这里是本人创作者收益，不是当前社群商户结算款，也不是钻石余额。可准备并核对申请，实际提交须以当前开放情况及平台审核为准，不自动确认收款。
      </Notice>
      {[0, 2].map((first) => (
        <ButtonRow key={first}>
          {TABS.slice(first, first + 2).map(([value, title]) => (
            <Button
              key={value}
              title={title}
              variant={value === tab ? 'gold' : 'light'}
              onPress={() => setTab(value)}
            />
          ))}
        </ButtonRow>
      ))}
      {tab === 'account' ? (
        <Account scope={scope} onPrepareKyc={() => setOpened('kyc')} />
      ) : tab === 'history' ? (
        <IOSFinancialList
          scope={scope}
          gate="account"
          path="/me/withdrawals/page"
          title="历史提现申请"
          parse={(row) => withdrawalRecord(row, 'history', accountId)}
        />
      ) : (
        <WithdrawalType key={tab} type={tab} scope={scope} onPrepare={() => setOpened(tab)} />
      )}
    </Screen>
  );
}
