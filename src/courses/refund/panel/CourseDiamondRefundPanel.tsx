import { Text } from 'react-native';

import { useLease } from '../../../core/currentness/useLease';
import { useController } from '../../../core/useController';
import { useLatest } from '../../../navigation/useLatest';
import { useAndroidPendingChanges } from '../../../navigation/useAndroidPendingChanges';
import { useIOSRouteFocus } from '../../../ui/ios/routeContext';
import { Button, Card, Field, Notice, Outcome } from '../../../ui/widgets';
import { type CourseRefundAdapter, iosRefundAdapter } from '../refundAdapter';
import { remainingDiamonds } from '../refundPurchase';
import { isSettled, MAX_REASON_LENGTH } from '../refundRequest';
import { createRefundPanel } from './createRefundPanel';
import { HistoryRequest, PurchaseList, SelectedPurchase } from './RefundHistorySections';
import { DecisionReason, Line, type RefundSectionProps, Section, useRefundStyles } from './refundPanelParts';
import { purchaseInForm, wishIn } from './refundPanelState';

export interface CourseDiamondRefundProps {
  token: string;
  accountId: string;
  courseId: string;
  /** Awaited each time that an executed refund is shown. */
  onExecuted: (refundId: string) => Promise<void>;
  nativeAdapter?: CourseRefundAdapter;
}

/** Where a member who paid with diamonds asks for them back and follows the review. */
export function IOSCourseDiamondRefund(props: CourseDiamondRefundProps) {
  const { token, accountId, courseId, onExecuted, nativeAdapter } = props;
  const route = useIOSRouteFocus();
  const adapter = nativeAdapter ?? iosRefundAdapter(token, route.focused);
  const { recovery, submit } = adapter.flags();
  const latest = useLatest({ adapter, onExecuted });
  const lease = useLease([token, accountId, courseId, recovery, submit], { active: adapter.focused });
  const [state, panel] = useController(
    () =>
      createRefundPanel({
        scope: { accountId, courseId, token },
        isCurrent: lease.isCurrent,
        adapter: () => latest.current.adapter,
        onExecuted: (refundId) => latest.current.onExecuted(refundId),
      }),
    [lease],
  );
  const styles = useRefundStyles();
  return (
    <Card>
      <Text role="heading" style={styles.title}>
        课程钻石退钻
      </Text>
      {recovery ? (
        <Refunds state={state} panel={panel} isLive={lease.active} maySubmit={submit} />
      ) : (
        <Notice>课程退钻申请暂未开放，仍可重新查询课程权益。</Notice>
      )}
    </Card>
  );
}

export { IOSCourseDiamondRefund as CourseDiamondRefundPanel };

function Refunds(props: RefundSectionProps) {
  const { state, panel, isLive, maySubmit } = props;
  return (
    <>
      <Notice>退钻申请需审核。申请通过并处理完成后，余额和课程权益会更新。</Notice>
      {state.message !== '' && <Outcome>{state.message}</Outcome>}
      <Original {...props} />
      <Button
        title="查看本人课程购买记录"
        variant="light"
        disabled={state.busy || !isLive}
        onPress={() => void panel.listPurchases(1)}
      />
      <PurchaseList {...props} />
      <SelectedPurchase {...props} />
      <HistoryRequest {...props} />
      <RefundForm {...props} />
      {!maySubmit && <Notice>课程退钻申请提交暂未开放；已保存的原申请可继续查询。</Notice>}
    </>
  );
}

function Original({ state: { original, mayReplace, busy }, panel, isLive, maySubmit }: RefundSectionProps) {
  const check = (title: string) => (
    <Button title={title} variant="light" disabled={busy || !isLive} onPress={() => void panel.check()} />
  );
  if (!original) return check('查询原课程钻石购买');
  return (
    <>
      <Line strong>{`原申请：${original.requestedDiamonds}钻`}</Line>
      <DecisionReason request={original.result} />
      {check('查询原退钻申请')}
      {!original.result && maySubmit && (
        <Button
          title="重试原退钻申请"
          disabled={busy || !isLive}
          onPress={() => void panel.retry(original)}
        />
      )}
      {isSettled(original.result) && !mayReplace && (
        <Button
          title="核对剩余可申请钻数"
          variant="light"
          disabled={busy || !maySubmit}
          onPress={() => void panel.prepareAnother(original)}
        />
      )}
    </>
  );
}

function RefundForm({ state, panel, isLive, maySubmit }: RefundSectionProps) {
  const purchase = purchaseInForm(state);
  const isTyped = state.diamondsText !== '' || state.reasonText !== '';
  useAndroidPendingChanges('courseDetail', purchase !== null && isTyped, panel.discard);
  if (!purchase) return null;
  return (
    <Section>
      <Line strong>{`本次原购买剩余可核对钻数：${remainingDiamonds(purchase)}钻`}</Line>
      <Line>申请退回钻数</Line>
      <Field
        aria-label="申请退回钻数"
        keyboardType="number-pad"
        editable={!state.busy}
        value={state.diamondsText}
        onChangeText={panel.setDiamonds}
      />
      <Line>课程退钻原因</Line>
      <Field
        aria-label="课程退钻原因"
        multiline
        maxLength={MAX_REASON_LENGTH}
        editable={!state.busy}
        value={state.reasonText}
        onChangeText={panel.setReason}
      />
      <Button
        title="申请课程退钻"
        disabled={state.busy || !wishIn(state) || !maySubmit || !isLive}
        onPress={() => void panel.submit()}
      />
    </Section>
  );
}
