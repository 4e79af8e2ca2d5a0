import { typedYuan } from '../../../core/money';
import { AndroidAuthoringField } from '../../../ui/pageChrome';
import { Button, ButtonRow, ChoiceRow, RecordCard } from '../../../ui/widgets';
import { type MerchantRefundDecisionInput, merchantRefundLabels } from '../../records/merchantRefund';
import type { OwnerRefundReview } from './ownerRefundReview';

const MODES = [
  { value: 'full', label: '全额', spokenLabel: '全额退款' },
  { value: 'amount', label: '金额', spokenLabel: '指定金额' },
  { value: 'percent', label: '比例', spokenLabel: '指定比例' },
] as const;

export type DecisionDraft = Omit<MerchantRefundDecisionInput, 'decision'>;
export const NO_DECISION: DecisionDraft = { mode: 'full', value: '', reason: '' };

interface OwnerDecisionFormProps {
  review: OwnerRefundReview;
  busy: boolean;
  mayDecide: boolean;
  draft: DecisionDraft;
  onEdit: (changes: Partial<DecisionDraft>) => void;
  onDecide: (input: MerchantRefundDecisionInput) => void;
}

export function OwnerDecisionForm({
  review: { refund, order },
  busy,
  mayDecide,
  draft,
  onEdit,
  onDecide,
}: OwnerDecisionFormProps) {
  const { mode, value, reason } = draft;
  const disabled = busy || !mayDecide || refund.status !== 'owner_review';
  const decide = (decision: 'approve' | 'reject') => () => onDecide({ ...draft, decision });

  return (
    <RecordCard
      title={`原退款单号：${refund.refundNo}`}
      lines={[
        `原订单单号：${order.orderNo}`,
        `当前状态：${merchantRefundLabels[refund.status]}`,
        `申请 ${typedYuan(refund.requestedMinor)} 元 · 原单未退金额 ${typedYuan(order.refundableRemainingMinor)} 元`,
      ]}
    >
      <ChoiceRow
        label="退款金额方式"
        role="radio"
        choices={MODES}
        selected={mode}
        onSelect={(next) => onEdit({ mode: next })}
        disabled={busy}
      />
      {mode !== 'full' && (
        <AndroidAuthoringField
          label={mode === 'amount' ? '批准金额（元）' : '批准比例（%）'}
          keyboardType="decimal-pad"
          editable={!busy}
          value={value}
          onChangeText={(text) => onEdit({ value: text })}
        />
      )}
      <AndroidAuthoringField
        label="审核理由"
        maxLength={2000}
        editable={!busy}
        value={reason}
        onChangeText={(text) => onEdit({ reason: text })}
      />
      <ButtonRow>
        <Button title="确认批准退款" disabled={disabled} onPress={decide('approve')} />
        <Button title="确认拒绝退款" variant="danger" disabled={disabled} onPress={decide('reject')} />
      </ButtonRow>
    </RecordCard>
  );
}
