import { useScoped } from '../../../core/currentness/useScoped';
import { serverMoney } from '../../../core/money';
import { useController } from '../../../core/useController';
import { useAndroidLocalBack } from '../../../navigation/useAndroidLocalBack';
import { useAndroidPendingChanges } from '../../../navigation/useAndroidPendingChanges';
import { useLatest } from '../../../navigation/useLatest';
import { AndroidSubpageHeader } from '../../../ui/pageChrome';
import { Button, Card, Field, Notice, Outcome, Screen, Spoken } from '../../../ui/widgets';
import { CardGap } from '../../orders/CardLine';
import { Headline, Line, TitledCard } from '../cardParts';
import { androidWithdrawalStatus, androidWithdrawalTaxStatus } from '../records/withdrawalLabels';
import { madeOrRefused, RefusedPage } from '../RefusedPage';
import { createPersonalPanel, type PersonalPanel } from './createPersonalPanel';
import type { CreatePersonalApplication } from './createPersonalWithdrawalApplication';
import {
  personalApplicationTerminal,
  type PersonalWithdrawal,
  type PersonalWithdrawalEligibility,
} from './personalWithdrawal';

export interface AndroidPersonalWithdrawalPanelProps {
  /** Another function starts the panel anew. */
  createApplication: CreatePersonalApplication;
  onBack: () => void;
  onChanged: () => void;
}

const HEADER = { title: '个人提现', backLabel: '返回收益' };

export function AndroidPersonalWithdrawalPanel(props: AndroidPersonalWithdrawalPanelProps) {
  const { createApplication, onBack } = props;
  const latest = useLatest(props);
  const panel = useScoped([createApplication], () =>
    madeOrRefused(() => createPersonalPanel(createApplication, () => latest.current.onChanged())),
  );
  useAndroidLocalBack('earnings', true, onBack);
  if (panel instanceof Error) return <RefusedPage {...HEADER} onBack={onBack} refusal={panel} />;
  return <PersonalWorkspace panel={panel} onBack={onBack} />;
}

function PersonalWorkspace({ panel, onBack }: { panel: PersonalPanel; onBack: () => void }) {
  const [{ journal, record, eligibility, amountText, busy, loaded, message }] = useController(
    () => panel,
    [panel],
  );
  const isUnsent = !journal && amountText !== '';
  // Reading can be left at any time.
  useAndroidPendingChanges('earnings', isUnsent, () => panel.typeAmount(''), busy && loaded);
  const awaited = record?.state === 'awaiting_confirmation' ? '此笔提现等待本人确认收款。' : '';
  return (
    <Screen androidCompact>
      <AndroidSubpageHeader {...HEADER} onBack={onBack} />
      <Notice>个人提现按累计预扣规则处理，税额、净额及到账状态以平台回包为准。审核通过不等于到账。</Notice>
      {busy && <Notice>正在核对个人原申请…</Notice>}
      {message !== '' && <Outcome danger>{message}</Outcome>}
      <Button title="重新加载原申请" variant="light" disabled={busy} onPress={panel.refresh} />
      <CardGap />
      {eligibility && <BalanceCard {...eligibility} />}
      <Notice>{`${awaited}当前版本暂不支持在 App 内确认微信收款；请以平台通知及原单状态为准。`}</Notice>

      {journal && (
        <TitledCard title="原申请">
          <Line>{`税前申请金额：${serverMoney(journal.amountMinor)}`}</Line>
          {journal.withdrawalId ? (
            <Line faint>原申请编号已保存，刷新只查询该原单。</Line>
          ) : (
            <>
              <Notice>提交结果暂未确认，原金额已保留。不会自动再次申请。</Notice>
              <Button title="查询原申请" variant="light" disabled={busy} onPress={panel.refresh} />
            </>
          )}
        </TitledCard>
      )}
      {!journal && loaded && (
        <TitledCard title="申请金额">
          {!eligibility?.eligible && (
            <Notice>当前个人提现申请不可用，请核对个人认证、余额及开放状态。</Notice>
          )}
          <Field
            aria-label="税前申请金额（元）"
            placeholder="税前申请金额（元）"
            keyboardType="decimal-pad"
            editable={!busy}
            value={amountText}
            onChangeText={panel.typeAmount}
          />
          <Button title="申请个人提现" disabled={busy || !eligibility?.eligible} onPress={panel.apply} />
        </TitledCard>
      )}

      {record && (
        <Card>
          <RecordLines {...record} />
          {personalApplicationTerminal(record) && (
            <Button
              title="完成本单，申请下一笔"
              variant="light"
              disabled={busy || !loaded}
              onPress={panel.complete}
            />
          )}
        </Card>
      )}
    </Screen>
  );
}

function BalanceCard({ accountBalance, capability }: PersonalWithdrawalEligibility) {
  return (
    <TitledCard title="平台收益账户参考">
      <Headline>{`账户可提现余额：${serverMoney(accountBalance.withdrawableMinor)}`}</Headline>
      <Line>{`待结算：${serverMoney(accountBalance.pendingMinor)}`}</Line>
      <Line>{`风险准备金：${serverMoney(accountBalance.reserveMinor)}`}</Line>
      <Notice>以上为平台收益账户汇总参考，不包含充值钻石或商户微信货款；个人可申请金额仍由平台核定。</Notice>
      <Line faint>
        {capability.enabled
          ? `最低税前申请额：${serverMoney(capability.minimumMinor)}；单次上限：${serverMoney(capability.maximumMinor)}。`
          : '个人提现申请暂未开放，仍可查询原申请。'}
      </Line>
    </TitledCard>
  );
}

function RecordLines(record: PersonalWithdrawal) {
  return (
    <>
      <Line faint>{`申请编号：${record.withdrawalNo}`}</Line>
      <Spoken>
        <Headline>{androidWithdrawalStatus('personal', record.state)}</Headline>
      </Spoken>
      <Line>{`税前申请金额：${serverMoney(record.amountMinor)}`}</Line>
      <Line>{`预扣税额：${serverMoney(record.personalTaxMinor)}`}</Line>
      <Line>{`其他税费：${serverMoney(record.otherTaxesMinor)}`}</Line>
      <Line>{`净额：${serverMoney(record.netPayoutMinor)}`}</Line>
      <Line faint>{androidWithdrawalTaxStatus(record.taxState)}</Line>
      {record.reviewNote ? <Line>{`审核意见：${record.reviewNote}`}</Line> : null}
    </>
  );
}
