import { AndroidEditorButton } from '../../../ui/pageChrome';
import { Card, Outcome } from '../../../ui/widgets';
import { NormalManualInvoiceEditor } from '../manual/NormalManualInvoiceEditor';
import { FeeCard, FeeInvoiceForm } from './feePane';
import { AdjustmentForm, InvoiceCard } from './invoicePane';
import { RefundCard, RefundDecisionForm } from './refundPane';
import type { Workspace } from './useMerchantWorkspace';

/** The page's records, with the open form right below its own: at the end of ten it would open out of sight. */
export function RecordList({ workspace }: { workspace: Workspace }) {
  const { refunds = [], invoices = [], fees = [], form } = workspace;
  const rows = [
    ...refunds.map((refund) => <RefundCard key={refund.id} {...{ refund, workspace }} />),
    ...invoices.map((entry) => <InvoiceCard key={entry.id} {...{ entry, workspace }} />),
    ...fees.map((fee) => <FeeCard key={fee.id} {...{ fee, workspace }} />),
  ];
  const openId = form.selected?.id ?? form.feeId;
  if (openId === null) return rows;

  // The form keeps its key, and so its input, while the list is read again.
  const place = rows.findIndex(({ key }) => key === openId) + 1 || rows.length;
  const openForm = <OpenForm key={`form ${form.opening}`} workspace={workspace} />;
  return [...rows.slice(0, place), openForm, ...rows.slice(place)];
}

function OpenForm({ workspace }: { workspace: Workspace }) {
  const { selected, feeId } = workspace.form;
  if (!selected) return feeId && <FeeInvoiceForm {...{ feeId, workspace }} />;
  return (
    <Card>
      {'orderId' in selected ? (
        <RefundDecisionForm refund={selected} workspace={workspace} />
      ) : selected.kind === 'adjustment' ? (
        <AdjustmentForm adjustment={selected} workspace={workspace} />
      ) : (
        <NormalManualInvoiceEditor
          invoice={selected}
          client={workspace.client}
          enabled={workspace.writesOpen && !workspace.isUnsettled}
          onRecordChanged={workspace.onInvoiceChanged}
          {...workspace.editor.reports}
        />
      )}
      {workspace.formFailure !== '' && (
        <Outcome inPlace danger>
          {workspace.formFailure}
        </Outcome>
      )}
      <AndroidEditorButton
        title="关闭本次编辑"
        variant="light"
        disabled={workspace.busy}
        onPress={() => workspace.open({})}
      />
    </Card>
  );
}
