import { serverMoney } from '../../../core/money';
import { useController } from '../../../core/useController';
import { useAndroidLocalBack } from '../../../navigation/useAndroidLocalBack';
import { useAndroidPendingChanges } from '../../../navigation/useAndroidPendingChanges';
import { useLatest } from '../../../navigation/useLatest';
import { AndroidSubpageHeader } from '../../../ui/pageChrome';
import { Button, Field, Notice, Outcome, Screen } from '../../../ui/widgets';
import {
  corporateWithdrawalNative,
  type CorporateWithdrawalPorts,
} from '../../documents/corporateWithdrawalNative';
import { Line, TitledCard } from '../cardParts';
import { CorporateDetailCard } from './CorporateDetailCard';
import { CorporateDocumentPage } from './CorporateDocumentPage';
import { isUploadInDoubt } from './corporateJournal';
import { type CorporatePanelOptions, createCorporatePanel, hasUnsentInput } from './createCorporatePanel';

export interface AndroidCorporateWithdrawalPanelProps extends Omit<CorporatePanelOptions, 'ports'> {
  native?: CorporateWithdrawalPorts;
}

/** Another `createClient`, `withdrawalId` or `native` starts it anew, and drops a running upload. */
export function AndroidCorporateWithdrawalPanel(props: AndroidCorporateWithdrawalPanelProps) {
  const { createClient, withdrawalId, native } = props;
  const latest = useLatest(props);
  const [state, panel] = useController(
    () =>
      createCorporatePanel({
        createClient,
        withdrawalId,
        ports: native ?? corporateWithdrawalNative(),
        onBack: () => latest.current.onBack(),
        onChanged: () => latest.current.onChanged(),
      }),
    [createClient, withdrawalId, native],
  );
  const leave = () => void panel.requestLeave();
  useAndroidLocalBack('earnings', true, leave);
  const { withdrawal, journal, eligible, busy, message, shownPage } = state;
  // Reading, which proves the eligibility last, can be left at any time.
  useAndroidPendingChanges('earnings', hasUnsentInput(state), panel.discardInput, busy && eligible);

  const shownId = withdrawal?.id ?? withdrawalId;
  const matching = shownId && journal?.withdrawalId !== shownId ? null : journal;
  return (
    <Screen androidCompact>
      <AndroidSubpageHeader title="企业提现" backLabel="返回收益" onBack={leave} />
      <Notice>
        企业先开票、单管理员审核，财务对公转账并核验银行回单。审核通过不等于到账，不转入个人微信零钱，不代扣个人所得税。
      </Notice>
      {message !== '' && <Outcome danger>{message}</Outcome>}
      {busy && <Notice>正在处理企业原单，请勿重复操作…</Notice>}

      {!shownId && !journal && (
        <TitledCard title="申请企业提现">
          <Line faint>税前申请金额（元，最低100元，以当前服务能力为准）</Line>
          <Field
            aria-label="企业提现金额"
            keyboardType="decimal-pad"
            editable={!busy}
            value={state.amountText}
            onChangeText={panel.typeAmount}
          />
          <Button title="申请企业提现" disabled={busy || !eligible} onPress={panel.apply} />
        </TitledCard>
      )}
      {journal && (
        <Notice>
          {`本机保留原申请金额 ${serverMoney(journal.amountMinor)}`}
          {matching
            ? '，只查询或继续同一原单，不自动重新申请。'
            : '，另一本机原单仍在处理中；当前只读查看所选原单，不会替换原记录。'}
        </Notice>
      )}
      {isUploadInDoubt(matching) && (
        <>
          <Notice danger>
            原上传授权或传输结果尚未确认。保留原文档责任，不自动新建授权或重复上传；仅在服务端确认原对象缺失且你明确同意时继续。
          </Notice>
          <Button title="查询原PDF上传授权" variant="light" disabled={busy} onPress={panel.queryUpload} />
          <Button title="继续同一PDF原上传" disabled={busy || !eligible} onPress={panel.resumeUpload} />
        </>
      )}
      {matching?.phase === 'submit_unknown' && <Notice>发票提交结果未知，只查询原单，不会重复提交。</Notice>}

      {withdrawal && (
        <CorporateDetailCard withdrawal={withdrawal} matching={matching} state={state} panel={panel} />
      )}
      {shownPage && (
        <CorporateDocumentPage shown={shownPage} onTurn={panel.showDocument} onClose={panel.closeFile} />
      )}
      <Button title="查询原企业提现" variant="light" disabled={busy} onPress={panel.query} />
    </Screen>
  );
}
