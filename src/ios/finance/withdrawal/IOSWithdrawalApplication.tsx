import { useState } from 'react';

import type { FinancialSession } from '../../../core/finance/financialRequest';
import { moneyValue } from '../../../core/finance/financialValues';
import { isSameJsonText } from '../../../core/json';
import { textOf } from '../../../core/text';
import { useController } from '../../../core/useController';
import { useOpaqueRenderKey } from '../../../navigation/useOpaqueRenderKey';
import { useIOSUnsavedChanges } from '../../../ui/ios/routeContext';
import { SightMark } from '../../../ui/SightMark';
import { Field, Header, Notice, Screen, SectionTitle } from '../../../ui/widgets';
import { FinancialLines } from '../FinancialLines';
import { useFinancialFocus } from '../useFinancialRead';
import { CONFIRMATIONS, createWithdrawalApplication } from './createWithdrawalApplication';
import { KIND_NAMES, type WithdrawalKind, withdrawalRecord } from './earningsReads';
import { IOSCorporateInvoice } from './invoice/IOSCorporateInvoice';
import { MessageLine, NoticePage, StepButton, wantsToLeave } from '../../pageParts';
import { channelMaximum, isClosed, type Withdrawal, type WithdrawalContext } from './withdrawalClient';

interface ApplicationProps {
  scope: FinancialSession;
  kind: WithdrawalKind;
  writesEnabled?: boolean;
  onExit: () => void;
}

const TAX_NOTICES = {
  personal:
    '个人税额及其他税费由平台审核后确定，不在本机按固定比例估算，不默认税额为零。实际到账可能小于申请金额；本人微信绑定和收款条件须在提交时核验。',
  corporate:
    '企业申请使用已审核的企业主体及对公账户，需提交企业发票并经审核后出款；企业依法自行申报税务，本页不代替银行回单确认。',
};

function conditionLines({ earnings, kyc, capability }: WithdrawalContext): string[] {
  const maximum = channelMaximum(capability);
  const given = (masked: unknown) => textOf(masked) || '未提供';
  return [
    `可提现参考额：${moneyValue(earnings.withdrawableMinor)}`,
    `最低申请额：${moneyValue(capability.minimumMinor)}`,
    ...(maximum === null ? [] : [`单笔最高额：${moneyValue(maximum)}`]),
    earnings.withdrawalRestricted ? '当前账户限制提现' : '未标记账户级提现限制，仍需提交时审核',
    capability.enabled ? '当前渠道已配置，实际资格由平台核验' : '当前渠道尚未开放',
    kyc
      ? `实名主体：${given(kyc.legalNameMasked)}；收款账户：${given(kyc.payoutAccountMasked)}`
      : '尚无已审核实名资料',
  ];
}

export function IOSWithdrawalApplication(props: ApplicationProps) {
  return <Application key={useOpaqueRenderKey(JSON.stringify([props.scope, props.kind]))} {...props} />;
}

function Application({ scope, kind, writesEnabled = false, onExit }: ApplicationProps) {
  const focused = useFinancialFocus();
  const [state, page] = useController(
    () => createWithdrawalApplication(scope, kind, writesEnabled),
    [writesEnabled],
    focused,
  );
  // Kept apart from the application, which is forgotten whenever the member looks something up in another app.
  const [invoiced, setInvoiced] = useState<Withdrawal | null>(null);
  const { draft, context, application, prepared, busy } = state;
  const { pending } = draft;
  const isLocked = !state.loaded || busy;
  const isUnsaved = !isSameJsonText(draft, state.saved);
  useIOSUnsavedChanges(isUnsaved);

  async function leave(): Promise<void> {
    const lost = '尚未保留的金额会丢失，已保存的原请求仍会保留。';
    if (!isUnsaved || ((await wantsToLeave('离开申请准备？', lost)) && page.isShown())) onExit();
  }

  if (invoiced && pending) {
    return (
      <IOSCorporateInvoice
        {...{ scope, pending }}
        row={invoiced}
        enabled={writesEnabled}
        onExit={() => setInvoiced(null)}
      />
    );
  }
  if (!focused) return <NoticePage>已离开申请页面，原请求仍保留，返回后重新查询。</NoticePage>;
  return (
    <Screen>
      <Header eyebrow="WITHDRAWAL APPLICATION" title={`${KIND_NAMES[kind]}提现申请`} />
      <StepButton title="返回收益与提现" disabled={busy} onPress={leave} />
      <Notice>
        本页只申请本人创作者收益，不使用社群商户款或钻石。提交不等于到账，不自动拆单或重复转账。
      </Notice>
      {!writesEnabled && <Notice>本版可准备、保存及核对申请；实际提交尚未开放，不会发起提现。</Notice>}
      <MessageLine {...state} />
      {busy && <StepButton title="停止本次处理" onPress={page.stop} />}
      {context ? (
        <FinancialLines title="当前申请条件" lines={conditionLines(context)} />
      ) : (
        <Notice>申请条件尚未确认，不以缺失数据当作零余额。</Notice>
      )}
      <Field
        aria-label="提现申请金额"
        placeholder="申请金额（元）"
        keyboardType="decimal-pad"
        editable={!isLocked && !pending}
        value={draft.amount}
        onChangeText={page.type}
      />
      <Notice>{TAX_NOTICES[kind]}</Notice>
      <StepButton title="保存申请草稿" disabled={isLocked} onPress={page.save} />
      <StepButton
        title={pending ? '核对原请求' : '提交前核对'}
        variant="dark"
        disabled={isLocked || Boolean(pending?.withdrawalId)}
        onPress={page.check}
      />
      {pending && (
        <Notice>
          {pending.withdrawalId
            ? '已保存原申请编号，重启后只查询该申请，不另建申请。'
            : '原请求尚待确认，不会按金额猜测匹配；继续处理始终使用原请求，不会生成新的申请。'}
        </Notice>
      )}
      <StepButton title="重新查询申请条件与原记录" disabled={isLocked} onPress={page.refresh} />
      {prepared && (
        <>
          <SightMark cue={prepared.amountMinor} />
          <SectionTitle>逐项确认</SectionTitle>
          <FinancialLines
            title="本次申请"
            lines={[
              `申请金额：${moneyValue(prepared.amountMinor)}`,
              '税费和最终到账金额以审核后的原申请记录为准',
            ]}
          />
          {CONFIRMATIONS.map((text, place) => (
            <StepButton
              key={text}
              title={`${prepared.confirmed[place] ? '已确认' : '请确认'}：${text}`}
              variant={prepared.confirmed[place] ? 'gold' : 'light'}
              disabled={busy}
              onPress={() => page.toggle(place)}
            />
          ))}
          <StepButton
            title={pending ? '按原请求继续核对' : '确认提交申请'}
            variant="dark"
            disabled={!writesEnabled || busy || prepared.confirmed.includes(false)}
            onPress={page.confirm}
          />
        </>
      )}
      {application && pending && (
        <>
          <FinancialLines {...withdrawalRecord(application, kind, scope.accountId)} />
          {kind === 'corporate' && application.state === 'awaiting_invoice' && (
            <StepButton title="准备本单企业发票" disabled={busy} onPress={() => setInvoiced(application)} />
          )}
          {isClosed(application) && <StepButton title="准备下一笔申请" disabled={busy} onPress={page.next} />}
        </>
      )}
    </Screen>
  );
}
