import { useState } from 'react';
import { View } from 'react-native';

import { hasEdits } from '../../../core/edits';
import { isConfirmed } from '../../../core/isConfirmed';
import { refusalOr } from '../../../core/messages/refusalOr';
import { AndroidEditorButton, AndroidSectionHeading } from '../../../ui/pageChrome';
import { Notice, Outcome, TextLine } from '../../../ui/widgets';
import { useReported } from '../../../navigation/useReported';
import { invoiceWritesEnabled } from '../invoicingPorts';
import { SessionBound } from '../SessionBound';
import { type InvoicingPanelProps, useInvoicingPanel } from '../useInvoicingPanel';
import {
  createManagedInvoicePolicyClient,
  type ManagedInvoicePolicyClient,
} from './createManagedInvoicePolicyClient';
import { changesOf, draftOf, type PolicyDraft } from './policyDraft';
import { PolicyForm } from './PolicyForm';

interface Props extends InvoicingPanelProps {
  onDirtyChange?: (dirty: boolean) => void;
}

/** How a merchant's invoices are processed and delivered, and which kinds it issues. */
export function AndroidInvoicePolicyEditor(props: Props) {
  return (
    <SessionBound session={props} mismatch="开票政策账号或社群已变化，请重新进入">
      <PolicyEditor {...props} />
    </SessionBound>
  );
}

const askToSave = () =>
  isConfirmed(
    '保存开票政策？',
    '此设置影响后续发票申请，不会代为开票授权或修改平台结算规则。结果不明时只查询原政策，不会再次提交。',
    { text: '确认保存' },
  );

function PolicyEditor(props: Props) {
  const [client, setClient] = useState<ManagedInvoicePolicyClient | null>(null);
  const [draft, setDraft] = useState<PolicyDraft | null>(null);
  const { busy, asking, message, failed, askAndRun, reload } = useInvoicingPanel(props, {
    async load(ports, running) {
      const fresh = createManagedInvoicePolicyClient(ports);
      const inspection = await fresh.inspect(running.signal);
      if (!running.isCurrent()) return;
      setClient(fresh);
      setDraft((earlier) => draftOf(inspection, earlier?.changes));
      return inspection.confirmed ? '原政策回执已与当前版本核对，保存已确认。' : '';
    },
    sentenceFor: (error) => refusalOr(error, '开票政策读取失败，原输入与未决记录均保留，请重新查询。'),
  });
  const writesOn = invoiceWritesEnabled(props.ports);
  const pending = draft?.pending ?? false;
  const dirty = draft !== null && !pending && hasEdits(draft.changes);
  // The yes belongs to the choices that it was asked about, so they hold still while the question is open.
  const editable = writesOn && !busy && !asking && !failed && !pending;
  useReported(dirty, props.onDirtyChange);

  function save(): void {
    if (!client || !draft) return;
    void askAndRun(
      askToSave,
      async ({ signal, isCurrent }) => {
        try {
          const saved = await client.save(draft.snapshot, changesOf(draft), true, signal);
          if (isCurrent()) setDraft(draftOf(saved));
        } catch (error) {
          const isKept = await client.pending(signal).then(Boolean, () => true);
          if (isCurrent()) setDraft({ ...draft, pending: isKept });
          throw error;
        }
        return '开票政策已保存并核对当前版本。';
      },
      (error) => refusalOr(error, '政策结果尚未确认，请查询原政策，不要重复提交。'),
    );
  }

  return (
    <View>
      <AndroidSectionHeading>开票政策</AndroidSectionHeading>
      <AndroidEditorButton
        title={pending ? '返回开票列表' : '取消编辑'}
        variant="light"
        disabled={busy}
        onPress={props.onClose}
      />
      {busy && <TextLine kind="hint">正在核对开票政策…</TextLine>}
      {draft && <PolicyForm draft={draft} editable={editable} onChange={setDraft} />}
      {!writesOn && <Notice>本版本只查询开票政策，实际变更尚未开放。</Notice>}
      <Notice>开票策略不代表已取得开票授权；平台结算限制保持原规则。</Notice>
      {pending && (
        <Notice>原政策结果仍待核对。当前值相同不代表本次请求已确认；未决记录保留，不会重复提交。</Notice>
      )}
      {message !== '' && <Outcome>{message}</Outcome>}
      <AndroidEditorButton title="重新查询政策与原结果" variant="light" disabled={busy} onPress={reload} />
      <AndroidEditorButton title="保存开票政策" disabled={!editable || !dirty} onPress={save} />
    </View>
  );
}
