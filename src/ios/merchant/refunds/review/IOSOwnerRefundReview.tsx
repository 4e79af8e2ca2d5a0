import { OpaqueRenderScope } from '../../../../navigation/useOpaqueRenderKey';
import { Button, Notice, Outcome, SectionTitle, SpacedButton } from '../../../../ui/widgets';
import { cashMoneyValue } from '../../../finance/cashUnits';
import { FinancialLink } from '../../../finance/FinancialReadStatus';
import { refundStatusLabel } from '../../../finance/financialRecords';
import { DecisionFields } from '../DecisionFields';
import type { OwnerReviewSnapshot } from './ownerReview';
import { recordSentence } from './reviewTexts';
import { type OwnerReviewProps, useOwnerReview } from './useOwnerReview';

/** Decides one refund under a request key, and looks up a decision that is unconfirmed. */
export function IOSOwnerRefundReview(props: OwnerReviewProps) {
  return (
    <OpaqueRenderScope identity={JSON.stringify([props.scope, props.refundId])}>
      <Review {...props} />
    </OpaqueRenderScope>
  );
}

function Review(props: OwnerReviewProps) {
  const { snapshot, record, busy, isLocked, ...review } = useOwnerReview(props);
  if (!review.active) return null;
  return (
    <>
      <SpacedButton title="返回退款待办" variant="light" disabled={busy} onPress={review.leave} />
      {!props.enabled && <Notice>本版暂不提交真实退款审核，仅核对原申请和原审核记录。</Notice>}
      {review.message !== '' && <Outcome danger={review.failed}>{review.message}</Outcome>}
      {review.isLegacyBlocked && (
        <Notice>旧版原审核结果尚未确认，请保留资料联系支持，不能补发新审核。</Notice>
      )}
      {review.needsReload && (
        <FinancialLink title="重新读取原申请" disabled={busy} onPress={review.refresh} />
      )}
      {snapshot && (
        <>
          <Request {...snapshot} />
          <DecisionFields input={review.input} locked={isLocked} onChange={review.edit} />
          <SpacedButton
            title="确认提交审核决定"
            disabled={!props.enabled || isLocked || snapshot.refund.status !== 'owner_review'}
            onPress={review.submit}
          />
        </>
      )}
      {record && (
        <>
          <Notice>{recordSentence(record)}</Notice>
          <Button title="查询原审核结果" variant="light" disabled={busy} onPress={review.lookUp} />
        </>
      )}
    </>
  );
}

function Request({ refund, order }: OwnerReviewSnapshot) {
  const money = (minor: number) => cashMoneyValue(minor, order);
  return (
    <>
      <SectionTitle>{`原退款单：${refund.refundNo}`}</SectionTitle>
      <Notice>{`原订单：${order.orderNo}`}</Notice>
      <Notice>{order.subjectTitle}</Notice>
      <Notice>{`用户申请：${money(refund.requestedMinor)}；当前可退：${money(order.refundableRemainingMinor)}`}</Notice>
      <Notice>{`当前申请状态：${refundStatusLabel(refund.status)}`}</Notice>
    </>
  );
}
