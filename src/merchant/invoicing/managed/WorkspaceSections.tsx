/*
 * Draws the three blocks of the managed invoicing page: the merchant's standing with its tax
 * mappings, one application in the list, and the review form for the selected application. The
 * components hold no state. They render a workspace that has already been checked, together with
 * the values of ManagedInvoices, and hand taps and typing back through onSelect, edit and approve.
 * Whether an approval may go ahead is decided in the hook; here that only disables controls.
 */
import { percentText } from '../../../core/money';
import { AndroidAuthoringField } from '../../../ui/pageChrome';
import { Button, Notice, RecordCard } from '../../../ui/widgets';
import { MAX_NOTE_LENGTH } from './createManagedInvoiceClient';
import type { ManagedInvoice } from './managedInvoice';
import type { ManagedInvoiceWorkspace, ManagedTaxItem } from './managedInvoiceWorkspace';
import type { ManagedInvoices } from './useManagedInvoices';

const MAPPING_LABELS = { approved: '已审核', suspended: '已暂停', pending_review: '待审核' };

export function MerchantState({ workspace }: { workspace: ManagedInvoiceWorkspace }) {
  const { merchantName, capabilityLabel, providerReady, policy, taxItems, mappings } = workspace;
  const isAutomatic = policy.processingMode === 'AUTO_AFTER_APPLICATION';
  // The workspace reader refuses a mapping whose taxItemId isn't among the tax items, so the
  // lookup below finds a name for each mapping, even when the item is no longer active.
  const names = new Map(taxItems.map(({ id, name }) => [id, name]));
  const mapped = mappings.map(
    ({ taxItemId, status }) => `${names.get(taxItemId)} · ${MAPPING_LABELS[status]}`,
  );
  return (
    <>
      <RecordCard
        title={merchantName}
        lines={[
          capabilityLabel,
          providerReady ? '服务端配置已通过当前检查，仍需逐单审核' : '服务端开票通道尚未确认就绪',
          `处理方式：${isAutomatic ? '申请后按服务端规则处理' : '逐单人工审核'}`,
        ]}
      />
      <RecordCard
        title="税目与业务映射"
        lines={mapped.length > 0 ? mapped : ['暂无业务税目映射，请由有权限人员在平台配置']}
      />
    </>
  );
}

interface ApplicationProps {
  invoice: ManagedInvoice;
  disabled: boolean;
  onSelect: () => void;
}

export function Application({ invoice, disabled, onSelect }: ApplicationProps) {
  const { title, number, statusLabel, lifecycle, issuanceMethod } = invoice;
  return (
    <RecordCard title={title} lines={[`${number} · ${statusLabel}`]}>
      {lifecycle === 'RESULT_UNKNOWN' && <Notice>结果未明，只能查询原单，不能再次提交。</Notice>}
      {issuanceMethod === 'manual' && <Notice>此申请已选择手工开票，不会同时提交自动开票。</Notice>}
      <Button title={`查看申请 ${number}`} variant="light" disabled={disabled} onPress={onSelect} />
    </RecordCard>
  );
}

/**
 * taxRateBps counts hundredths of a percent, so 600 stands for 6%.
 */
const taxItemTitle = ({ name, taxRateBps }: ManagedTaxItem, isChosen: boolean) =>
  `${isChosen ? '已选 · ' : ''}${name} · 服务端税率 ${percentText(taxRateBps)}`;

export function Approval(props: ManagedInvoices) {
  const { workspace, selection, draft, busy, message, failed, isApprovable, writesEnabled, edit, approve } =
    props;
  // Nothing is drawn until a workspace has been read and an application chosen; past this line
  // both are non-null.
  if (!workspace || !selection) return null;
  // Choosing a tax item and typing a note need only isOpen. The submit button also needs
  // writesEnabled, so with writes off the form can be filled in but not sent.
  const isOpen = isApprovable && !busy;
  return (
    <RecordCard title={`审核原申请：${selection.invoice.number}`} lines={[selection.invoice.statusLabel]}>
      {selection.pending && <Notice>原单处理中或结果未明，请刷新查询，不会再次提交。</Notice>}
      {workspace.taxItems
        .filter(({ active }) => active)
        .map((item) => (
          <Button
            key={item.id}
            title={taxItemTitle(item, item.id === draft.taxItemId)}
            variant={item.id === draft.taxItemId ? 'gold' : 'light'}
            disabled={!isOpen}
            onPress={() => edit({ taxItemId: item.id })}
          />
        ))}
      <AndroidAuthoringField
        label="开票审核说明"
        maxLength={MAX_NOTE_LENGTH}
        editable={isOpen}
        value={draft.note}
        onChangeText={(note) => edit({ note })}
      />
      {/* The pane's own notice stands above the list, far from this button. */}
      {message !== '' && <Notice danger={failed}>{message}</Notice>}
      <Button title="确认审核并提交开票" disabled={!isOpen || !writesEnabled} onPress={approve} />
    </RecordCard>
  );
}
