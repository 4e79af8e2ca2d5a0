/*
 * Shows the identity application page: the status notices, the recovery of an earlier request, the
 * profile summary and, when the state allows editing, the form. All state comes from one
 * controller, and the buttons call its methods directly. The two switches, off unless given, reach
 * both the controller and the form, so what is offered on screen agrees with what the controller
 * accepts.
 */
import type { FinancialSession } from '../../../core/finance/financialRequest';
import { useController } from '../../../core/useController';
import { Header, Notice, Screen } from '../../../ui/widgets';
import { MessageLine, NoticePage, StepButton } from '../../pageParts';
import { FinancialLines } from '../FinancialLines';
import { useFinancialFocus } from '../useFinancialRead';
import { kycRead } from '../withdrawal/earningsReads';
import { createKycApplication, type KycSwitches } from './createKycApplication';
import { KycForm } from './KycForm';
import { isInReview } from './kycProfile';
import { isEditable, mayRequestChange } from './kycState';

interface KycProps extends Partial<KycSwitches> {
  scope: FinancialSession;
  onExit: () => void;
}

const RECEIPTS = {
  submitted: '原申请回执：已受理待审核，不代表审核通过。',
  cancelled: '原请求回执：已终止，请重新读取并明确准备新申请。',
};

/** What the member types or picks here stays in memory, and goes with every loss of focus. */
export function IOSKycApplication(props: KycProps) {
  const { scope, onExit, protocolEnabled = false, materialUploadsEnabled = false } = props;
  // This object is new in each render, so the list given to `useController` names the two booleans
  // instead of the object.
  const switches = { protocolEnabled, materialUploadsEnabled };
  const focused = useFinancialFocus();
  const [state, page] = useController(
    () => createKycApplication(scope, switches),
    [scope.accountId, scope.token, protocolEnabled, materialUploadsEnabled],
    focused,
  );
  // Stands after the hooks because React needs them called in the same order in every render,
  // focused or not.
  if (!focused)
    return <NoticePage>已离开实名办理页面，敏感输入与材料引用已清除，返回后须重新读取。</NoticePage>;

  const { loaded, profile, pendingRequest, receipt, busy } = state;
  // Before loading has finished this is false and no summary is drawn. A loaded null profile still
  // goes through `kycRead`, since having no profile is a valid result.
  const summary = loaded && kycRead(profile, scope.accountId);
  // Running work is stopped before the exit, so it is not left to go on behind the next screen.
  function leave(): void {
    page.stop();
    onExit();
  }
  return (
    <Screen>
      <Header eyebrow="IDENTITY VERIFICATION" title="收益方实名办理" />
      <StepButton title="返回收益与提现" onPress={leave} />
      <Notice>资料由平台人工审核；本页不表示支付或银行渠道已自动完成同名核验。</Notice>
      {!protocolEnabled && <Notice>当前可准备并核对资料，认证提交尚未开放。</Notice>}
      <Notice>
        敏感输入和材料仅用于当前页面，不保存姓名、证件号、账户或材料副本；离开、进入后台或重启后须重新填写并勾选协议。
      </Notice>
      <StepButton title="重新读取实名资料" disabled={busy} onPress={page.reload} />
      <MessageLine {...state} />
      {pendingRequest !== null && (
        <>
          <Notice>原实名申请结果仍待核对，不能建立另一请求。查询未返回记录不表示原提交已被终止。</Notice>
          <StepButton
            title="核对原认证申请"
            variant="dark"
            disabled={!protocolEnabled || (busy && !state.submitting)}
            onPress={page.recover}
          />
          <Notice>核对会查询原编号；仍未知时只处理该编号，已存在的申请或审核不会被取消。</Notice>
        </>
      )}
      {receipt && <Notice>{RECEIPTS[receipt.state]}</Notice>}
      {summary && <FinancialLines {...summary} />}
      {loaded && !profile && !pendingRequest && !receipt && (
        <Notice>当前未登记资料，可准备首次实名申请。</Notice>
      )}
      {state.submissionUnknown && (
        <Notice danger>原实名申请结果仍待平台核对。当前摘要不能证明原提交完成，本页不再提交原请求。</Notice>
      )}
      {state.uncertain.length > 0 && (
        <Notice danger>
          原材料传送结果仍待平台核对，对应材料不能重复传送；刷新或重启不会自动清除此状态。
        </Notice>
      )}
      {isInReview(profile) && <Notice>平台审核中，当前资料只可查看，不能覆盖待审申请。</Notice>}
      {profile?.status === 'approved' && !state.changeRequested && (
        <>
          {Boolean(profile.rejectionReason) && (
            <Notice>请同时核对平台退回说明；当前审核通过状态不代表最近一次资料变更已通过。</Notice>
          )}
          <StepButton
            title="申请变更实名与收款资料"
            variant="dark"
            disabled={!mayRequestChange(state)}
            onPress={page.requestChange}
          />
        </>
      )}
      {isEditable(state) && <KycForm {...{ state, page }} {...switches} />}
    </Screen>
  );
}
