import { useEffect, useState } from 'react';

import type { RunningOperation } from '../../../core/currentness/createOperations';
import { useOperation } from '../../../core/currentness/useOperation';
import { textOf } from '../../../core/text';
import { useOpaqueRenderKey } from '../../../navigation/useOpaqueRenderKey';
import { useSteadyCallback } from '../../../navigation/useSteadyCallback';
import { useIOSPanelBack, useIOSRouteFocus } from '../../../ui/ios/routeContext';
import { Notice, SectionTitle } from '../../../ui/widgets';
import { readFailure } from '../../failureSentences';
import { FinancialLines } from '../../finance/FinancialLines';
import { invoiceDetails } from '../../finance/invoices/invoiceDetails';
import { MessageLine, StepButton } from '../../pageParts';
import { type FinanceScope, scopeText } from '../financeScope';
import { useTenAtATime } from '../useTenAtATime';
import { loadMerchantInvoiceWorkspace, type MerchantInvoiceWorkspace } from './invoiceWorkspace';
import { ManualInvoicePanel } from './manual/ManualInvoicePanel';
import { isMerchantSale, loadMerchantInvoices, type MerchantInvoice } from './merchantInvoices';
import { PolicyPanel } from './policy/PolicyPanel';
import { MerchantPolicyPermissionError } from './policy/policySave';
import { nothingUnkept, type UnkeptInvoicing } from './unkeptInvoicing';

interface InvoicesProps {
  scope: FinanceScope;
  /** Switches on the four writes to the server. */
  enabled?: boolean;
  /** From a host that outlives this panel. */
  unkept?: UnkeptInvoicing;
}

/** One invoice with an odd field doesn't take the list with it. */
function linesOf(invoice: MerchantInvoice): string[] {
  try {
    return invoiceDetails(invoice);
  } catch {
    return ['发票记录暂时无法读取，请刷新后重试'];
  }
}

export function IOSMerchantInvoices(props: InvoicesProps) {
  return <InvoiceList key={useOpaqueRenderKey(scopeText(props.scope))} {...props} />;
}

function InvoiceList({ scope, enabled = false, ...host }: InvoicesProps) {
  const [{ entries, modes }] = useState(() => host.unkept ?? nothingUnkept());
  const [held, setHeld] = useState<{ workspace: MerchantInvoiceWorkspace; invoices: MerchantInvoice[] }>();
  const [openId, setOpenId] = useState<string>();
  const firstInvoices = useTenAtATime('显示更多票据');
  const drop = useSteadyCallback(() => {
    setHeld(undefined);
    setOpenId(undefined);
  });
  const { active, busy, message, failed, run, say, stop } = useOperation([], {
    active: useIOSRouteFocus().focused,
    sentenceFor(error) {
      drop();
      return readFailure('商户票据读取失败，请重新查询')(error);
    },
  });

  const read = useSteadyCallback(async ({ signal, isCurrent }: RunningOperation) => {
    const workspace = await loadMerchantInvoiceWorkspace(scope, signal, isCurrent);
    const invoices = await loadMerchantInvoices(scope, workspace.merchant.id, signal, isCurrent);
    if (!isCurrent()) return;
    setHeld({ workspace, invoices });
    setOpenId((open) => invoices.find(({ id }) => id === open)?.id);
  });
  useEffect(() => {
    void run(read);
    return drop;
  }, [run, read, drop]);
  /** The member gives up what was typed. Otherwise the panel has it again when it's next opened. */
  function close(): void {
    if (openId) entries.delete(openId);
    setOpenId(undefined);
  }
  useIOSPanelBack(close, openId !== undefined);

  function loseAccess(): void {
    stop();
    drop();
    entries.clear();
    modes.clear();
    say(new MerchantPolicyPermissionError().message, { failed: true });
  }

  function actionsOf(invoice: MerchantInvoice) {
    if (!isMerchantSale(invoice)) return <Notice>平台费用票据仅供核对，不能在商户入口开具。</Notice>;
    return (
      <>
        <StepButton title="准备已有电子发票" disabled={busy} onPress={() => setOpenId(invoice.id)} />
        {invoice.id === openId && (
          <ManualInvoicePanel {...{ scope, invoice, enabled }} typed={entries} onClose={close} />
        )}
      </>
    );
  }

  return (
    <>
      <SectionTitle>商户票据与开票策略</SectionTitle>
      <Notice>
        手工票据是补交已经开好的电子发票；“人工审核后开票”会调用开票服务，两者不同，请勿重复办理。
      </Notice>
      {!enabled && <Notice>本版可准备本机资料并查询原记录，暂不执行真实上传、交付或策略变更。</Notice>}
      <StepButton
        title={busy ? '正在读取商户票据' : '重新查询商户票据'}
        disabled={busy || !active}
        onPress={() => run(read)}
      />
      <MessageLine {...{ message, failed }} />
      {active && held && (
        <>
          <FinancialLines
            title={held.workspace.merchant.legalName}
            lines={[
              `当前主体状态：${held.workspace.merchant.status === 'active' ? '已启用' : '待核对'}`,
              '仅办理本社群实际经营主体的消费发票，不办理平台服务费发票。',
            ]}
          />
          <PolicyPanel
            key={held.workspace.merchant.id}
            {...{ scope, enabled }}
            chosen={modes}
            workspace={held.workspace}
            onAccessLost={loseAccess}
          />
          <SectionTitle>本社群票据</SectionTitle>
          {held.invoices.length === 0 && <Notice>本次查询没有票据记录。</Notice>}
          {firstInvoices(held.invoices, (invoice) => (
            <FinancialLines key={invoice.id} title={textOf(invoice.purchaserName)} lines={linesOf(invoice)}>
              {actionsOf(invoice)}
            </FinancialLines>
          ))}
        </>
      )}
    </>
  );
}
