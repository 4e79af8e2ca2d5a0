/*
 * Draws a refund as a card, one for the owner who decides and one for the buyer who follows it.
 * Both take their texts from the screen and report each edit to `page` under the refund's id.
 * Buttons start an action of the page and are disabled while `busy`; the outcome doesn't come back
 * to the card but through the page's message.
 */
import { Text } from 'react-native';

import { useIOSDesign } from '../../../ui/ios/design';
import { useRecordStyles } from '../../../ui/useRecordStyles';
import { Button, ButtonRow, Field, RecordCard, SpacedButton } from '../../../ui/widgets';
import type { FieldProps } from '../../../ui/widgets/Field';
import { plainMoney, UNKNOWN_VALUE } from '../plainValues';
import type { DecisionMode, RefundsPage, RefundTexts } from './createRefundsPage';
import type { ShownRefund } from './shownRefund';

interface RefundCardProps {
  refund: ShownRefund;
  /**
   * Undefined until something is typed for this refund.
   */
  texts: RefundTexts | undefined;
  busy: boolean;
  page: RefundsPage;
}

/**
 * An absent text becomes '', so the field stays controlled from the first render on.
 */
const fieldOf = (
  { refund, texts, page }: RefundCardProps,
  name: keyof RefundTexts,
  label: string,
  input?: FieldProps,
) => (
  <Field
    aria-label={label}
    placeholder={label}
    value={texts?.[name] ?? ''}
    onChangeText={(text) => page.edit(refund.id, { [name]: text })}
    {...input}
  />
);

/**
 * The four decisions share one reason field. Amount and percentage can both be filled in, and the
 * button pressed decides which of them is read.
 */
export function OwnerQueueCard(props: RefundCardProps) {
  const { refund, busy, page } = props;
  // Gives each button the same lock, so one request on its way blocks all four.
  const decides = (mode: DecisionMode) => ({ disabled: busy, onPress: () => void page.decide(refund, mode) });
  return (
    <RecordCard
      kicker={refund.status}
      title={refund.refundNo}
      lines={[`申请 ${plainMoney(refund.requestedMinor)} · ${refund.reason}`]}
    >
      {fieldOf(props, 'reason', '审核理由（必填）')}
      {fieldOf(props, 'amount', '部分退款金额（元）', { inputMode: 'decimal' })}
      <SpacedButton title="按填写金额同意" variant="light" {...decides('amount')} />
      {fieldOf(props, 'percent', '部分退款比例（1-100%）', { inputMode: 'numeric' })}
      <Button title="按填写比例同意" variant="light" {...decides('percent')} />
      <ButtonRow>
        <Button title="拒绝退款" variant="danger" {...decides('reject')} />
        <Button title="全额同意" {...decides('full')} />
      </ButtonRow>
    </RecordCard>
  );
}

/**
 * The appeal form shows only while the status is `owner_rejected`. An attempt count of 0 is shown
 * as 0, and only null becomes 待确认.
 */
export function OwnRefundCard(props: RefundCardProps) {
  const { refund, busy, page } = props;
  // Both hooks run on every render, ahead of the conditions below. The colour comes second in the
  // array and so wins over that of the body style.
  const danger = [useRecordStyles().body, { color: useIOSDesign().theme.colors.danger }];
  const amounts = `申请 ${plainMoney(refund.requestedMinor)} · 已退 ${plainMoney(refund.refundedMinor)}`;
  return (
    <RecordCard title={refund.refundNo} lines={[`${refund.status} · ${amounts}`]}>
      {refund.decisionReason !== '' && <Text style={danger}>{refund.decisionReason}</Text>}
      {refund.lastChannelError !== '' && (
        <Text
          style={danger}
        >{`渠道错误：${refund.lastChannelError}（已尝试${refund.channelAttemptCount ?? UNKNOWN_VALUE} 次）`}</Text>
      )}
      {refund.status === 'owner_rejected' && (
        <>
          {fieldOf(props, 'appeal', '补充申诉理由、交付情况和协商记录', { multiline: true })}
          <Button title="提交平台申诉" disabled={busy} onPress={() => void page.appeal(refund.id)} />
        </>
      )}
    </RecordCard>
  );
}
