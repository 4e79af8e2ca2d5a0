import { StyleSheet, View } from 'react-native';

import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { yuanText } from '../../../core/money';
import { serverNow } from '../../../core/serverClock';
import { links } from '../../../platform/links';
import { AndroidAuthoringField, AndroidEditorButton } from '../../../ui/pageChrome';
import { RecordCard, TextLine } from '../../../ui/widgets';
import type { MerchantInvoiceRow } from '../../records/merchantInvoice';
import { useAdjustmentUpload } from './useAdjustmentUpload';
import type { Workspace } from './useMerchantWorkspace';

export function InvoiceCard({ entry, workspace }: { entry: MerchantInvoiceRow; workspace: Workspace }) {
  async function view(signal: AbortSignal): Promise<void> {
    const { url, expiresAt } = await workspace.client.document(entry, signal);
    if (signal.aborted || serverNow() >= expiresAt)
      throw new NonpaymentInputError('票据授权已过期，请重新点击');
    await links.open(url);
  }

  return (
    <RecordCard
      title={`${entry.number} · ${entry.statusLabel}`}
      lines={[`${entry.title} · 票面金额 ${yuanText(entry.amountMinor)}`]}
    >
      {entry.documentAvailable && (
        <AndroidEditorButton
          title="查看电子票据"
          variant="light"
          disabled={workspace.busy}
          onPress={() => workspace.confirmAndRun('查看电子票据', view, { keepsForm: true })}
        />
      )}
      {entry.canIssueManually && (
        <AndroidEditorButton
          title="办理开票或红字调整"
          variant="light"
          disabled={workspace.busy}
          onPress={() => workspace.open({ selected: entry })}
        />
      )}
    </RecordCard>
  );
}

export function AdjustmentForm({
  adjustment,
  workspace,
}: {
  adjustment: MerchantInvoiceRow;
  workspace: Workspace;
}) {
  const { form, client, busy, mayWrite, confirmAndRun } = workspace;
  const { uploaded } = form;
  const { code, number, reason } = form.texts;
  const upload = useAdjustmentUpload(adjustment, workspace);

  function issue(): void {
    if (!uploaded) return;
    confirmAndRun('提交手工票据', (signal) =>
      client.issue(adjustment, { code, number, ...uploaded }, true, signal),
    );
  }
  const reject = () =>
    confirmAndRun('拒绝开票申请', (signal) => client.rejectInvoice(adjustment, reason, true, signal));

  return (
    <>
      <TextLine kind="title">{`手工票据办理 · ${adjustment.number}`}</TextLine>
      <AndroidAuthoringField label="发票代码" maxLength={64} editable={!busy} {...form.field('code')} />
      <AndroidAuthoringField label="发票号码" maxLength={64} editable={!busy} {...form.field('number')} />
      <AndroidEditorButton
        title={uploaded ? '重新选择PDF票据' : '选择PDF票据'}
        variant="light"
        disabled={!mayWrite}
        onPress={upload}
      />
      <AndroidEditorButton title="确认提交票据" disabled={!mayWrite || !uploaded} onPress={issue} />
      <View style={styles.rejection}>
        <AndroidAuthoringField label="拒绝原因" maxLength={1000} editable={!busy} {...form.field('reason')} />
      </View>
      <AndroidEditorButton title="确认拒绝开票" variant="light" disabled={!mayWrite} onPress={reject} />
    </>
  );
}

const styles = StyleSheet.create({ rejection: { marginTop: 16 } });
