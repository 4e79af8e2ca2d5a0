/*
 * Shows the merchant's automatic invoicing workspace and lets one of four set-up panes take its
 * place. The workspace hook holds the applications, the selected one and the approval draft, and
 * it goes on running while a pane is open. Busy and unsaved states from the pane and the workspace
 * are merged before they reach the host. Closing a pane resets its share of that state and reads
 * the workspace again, because the pane may have changed what can be invoiced.
 */
import { useState } from 'react';

import { SightMark } from '../../../ui/SightMark';
import { Notice, Outcome, Row, SpacedButton, TextLine } from '../../../ui/widgets';
import type { MerchantSession } from '../../merchantPorts';
import { useReported } from '../../../navigation/useReported';
import { AndroidInvoiceBindingApplication } from '../binding/AndroidInvoiceBindingApplication';
import { AndroidInvoiceBindingStatus } from '../binding/AndroidInvoiceBindingStatus';
import { AndroidInvoiceCapabilityPanel } from '../capability/AndroidInvoiceCapabilityPanel';
import type { InvoicingOverrides } from '../invoicingPorts';
import { SessionBound } from '../SessionBound';
import { AndroidInvoicePolicyEditor } from '../policy/AndroidInvoicePolicyEditor';
import { useManagedInvoices } from './useManagedInvoices';
import { Application, Approval, MerchantState } from './WorkspaceSections';

interface ManagedInvoicesProps extends MerchantSession {
  onDirtyChange?: (dirty: boolean) => void;
  onBusyChange?: (busy: boolean) => void;
  ports?: InvoicingOverrides;
}

type SetupPane = 'application' | 'binding' | 'capability' | 'policy';

/**
 * Both the first batch and the step: with 11 applications ten show, then one press raises the
 * limit to 20, the last appears and the button goes.
 */
const LISTED_AT_ONCE = 10;

/** A merchant's automatic invoicing: its set-up, and the buyers' applications, approved one at a time. */
export function AndroidManagedInvoices(props: ManagedInvoicesProps) {
  return (
    <SessionBound session={props} mismatch="开票工作区账号已变化，请重新进入">
      <ManagedInvoiceWorkspaceView {...props} />
    </SessionBound>
  );
}

/**
 * The two callbacks are split off so that panes don't get the host's own; the rest, including any
 * overriding ports, is passed on whole.
 */
function ManagedInvoiceWorkspaceView({ onDirtyChange, onBusyChange, ...session }: ManagedInvoicesProps) {
  const invoices = useManagedInvoices(session, session.ports);
  const { workspace, selection, busy, asking, message, failed, writesEnabled, reload } = invoices;
  const [listed, setListed] = useState(LISTED_AT_ONCE);
  // Goes up after each selection has finished, even of the same application, so the mark below
  // gets a new cue when the selection itself hasn't changed.
  const [picks, setPicks] = useState(0);
  const [pane, setPane] = useState<SetupPane | null>(null);
  const [isPaneBusy, setPaneBusy] = useState(false);
  const [isPolicyDirty, setPolicyDirty] = useState(false);
  // These reports, like all the hooks here, stand above the early returns for the panes: React
  // needs the same hooks in the same order on each render, and the host must hear about an open
  // pane too.
  useReported(invoices.isDirty || isPolicyDirty, onDirtyChange);
  useReported(busy || isPaneBusy, onBusyChange);

  // The flags are reset by hand because the pane is about to disappear. One left at true would
  // keep the host thinking there was work under way or unsaved.
  function onClose(): void {
    setPane(null);
    setPaneBusy(false);
    setPolicyDirty(false);
    reload();
  }

  // The pane reports busy to this component instead of the host, which then gets the combined
  // value.
  const hosted = { ...session, onClose, onBusyChange: setPaneBusy };
  if (pane === 'application') return <AndroidInvoiceBindingApplication {...hosted} />;
  if (pane === 'binding') return <AndroidInvoiceBindingStatus {...hosted} />;
  if (pane === 'capability') return <AndroidInvoiceCapabilityPanel {...hosted} />;
  // The only pane whose unsaved edits are tracked here, so only it gets a callback for them.
  if (pane === 'policy') return <AndroidInvoicePolicyEditor {...hosted} onDirtyChange={setPolicyDirty} />;

  // Gives no handler while the workspace is busy, a question is open or an application is
  // selected, so opening a pane can't hide a review in progress.
  const opening = (next: SetupPane) => (busy || asking || selection ? undefined : () => setPane(next));
  return (
    <>
      <Row title="申请开票主体绑定" onPress={opening('application')} />
      <Row title="开票主体绑定" onPress={opening('binding')} />
      <Row title="开票授权状态" onPress={opening('capability')} />
      <Row title="开票政策" value={writesEnabled ? undefined : '只读'} onPress={opening('policy')} />
      <Notice>
        复用平台现有自动开票流程。只有当前商户授权、税目及原单状态均允许时才可逐单确认；不会代为授权或批量开具。
      </Notice>
      {!writesEnabled && <Notice>当前版本只查询自动开票状态，实际审核提交仍关闭。</Notice>}
      {busy && <TextLine kind="hint">正在读取原开票记录…</TextLine>}
      {message !== '' && (
        <Outcome inPlace danger={failed}>
          {message}
        </Outcome>
      )}
      <SpacedButton title="刷新开票工作区与原单" variant="light" disabled={busy || asking} onPress={reload} />
      {workspace && (
        <>
          <MerchantState workspace={workspace} />
          {workspace.invoices.slice(0, listed).map((invoice) => (
            <Application
              key={invoice.id}
              invoice={invoice}
              disabled={busy}
              onSelect={() => void invoices.select(invoice).then(() => setPicks((count) => count + 1))}
            />
          ))}
          {workspace.invoices.length === 0 && <Notice>当前商户没有开票申请</Notice>}
          {workspace.invoices.length > listed && (
            <SpacedButton
              title="显示更多开票申请"
              variant="light"
              onPress={() => setListed(listed + LISTED_AT_ONCE)}
            />
          )}
        </>
      )}
      {selection && <SightMark cue={picks} />}
      <Approval {...invoices} />
    </>
  );
}
