import { StyleSheet, View } from 'react-native';

import { yuanText } from '../../../core/money';
import { AndroidAuthoringField, AndroidEditorButton } from '../../../ui/pageChrome';
import { RecordCard, TextLine } from '../../../ui/widgets';
import type { MerchantRefund } from '../../records/merchantRefund';
import type { Workspace } from './useMerchantWorkspace';

interface RefundProps {
  refund: MerchantRefund;
  workspace: Workspace;
}

const DECISION_MODES = [
  { mode: 'full', label: '全额' },
  { mode: 'amount', label: '指定金额' },
  { mode: 'percent', label: '指定比例' },
] as const;

export function RefundCard({ refund, workspace }: RefundProps) {
  const amount =
    refund.unit === 'CNY'
      ? `申请退款 ${yuanText(refund.requestedMinor)}`
      : '申请计价单位尚待确认，请核对原单';
  return (
    <RecordCard title={`${refund.number} · ${refund.statusLabel}`} lines={[amount]} footnote={refund.reason}>
      <AndroidEditorButton
        title="查看审核选项"
        variant="light"
        disabled={workspace.busy}
        onPress={() => workspace.open({ selected: refund })}
      />
    </RecordCard>
  );
}

export function RefundDecisionForm({ refund, workspace }: RefundProps) {
  const { form, client, busy, mayWrite } = workspace;
  const { value, reason } = form.texts;
  const decide = (title: string, decision: 'approve' | 'reject') => () =>
    workspace.confirmAndRun(title, (signal) =>
      client.decideRefund(refund, { decision, mode: form.mode, value, reason }, true, signal),
    );

  return (
    <>
      <TextLine kind="title">{`退款审核 · ${refund.number}`}</TextLine>
      <View style={styles.modes}>
        {DECISION_MODES.map(({ mode, label }) => (
          <AndroidEditorButton
            key={mode}
            title={mode === form.mode ? `已选 · ${label}` : label}
            variant="light"
            narrow
            disabled={busy}
            onPress={() => form.setMode(mode)}
          />
        ))}
      </View>
      {form.mode !== 'full' && (
        <AndroidAuthoringField
          label={form.mode === 'amount' ? '批准金额（元）' : '批准比例（%）'}
          keyboardType="decimal-pad"
          editable={!busy}
          {...form.field('value')}
        />
      )}
      <AndroidAuthoringField label="审核理由" maxLength={2000} editable={!busy} {...form.field('reason')} />
      <AndroidEditorButton
        title="确认批准退款"
        disabled={!mayWrite || refund.unit !== 'CNY'}
        onPress={decide('批准退款审核', 'approve')}
      />
      <AndroidEditorButton
        title="确认拒绝退款"
        variant="light"
        disabled={!mayWrite}
        onPress={decide('拒绝退款申请', 'reject')}
      />
    </>
  );
}

const styles = StyleSheet.create({
  modes: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 8, marginBottom: 12 },
});
