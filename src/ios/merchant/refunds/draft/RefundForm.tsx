import { Button, Notice, Outcome, SectionTitle, SpacedButton } from '../../../../ui/widgets';
import { cashMoneyValue, hasCashUnits } from '../../../finance/cashUnits';
import { DecisionFields } from '../DecisionFields';
import { awaitsOwner, NO_LONGER_OPEN, refundDecisionFingerprint } from '../ownerQueueRefund';
import { type RefundFormProps, useRefundDraft } from './useRefundDraft';

/** Prepares a decision on this phone, and sends it where that is switched on. */
export function RefundForm(props: RefundFormProps) {
  if (awaitsOwner(props.original)) return <DraftForm {...props} />;
  // The queue can list a refund that has an approved or refunded amount already. No draft can be made of it.
  return (
    <>
      <SpacedButton title="返回退款待办" variant="light" onPress={props.onDone} />
      <Notice danger>{NO_LONGER_OPEN}</Notice>
    </>
  );
}

function DraftForm(props: RefundFormProps) {
  const { draft, isOff, ...form } = useRefundDraft(props);
  const { original, pending } = draft;
  const hasUnits = hasCashUnits(original);
  const isLocked = isOff || !hasUnits || pending;
  const isOutdated = refundDecisionFingerprint(original) !== refundDecisionFingerprint(props.original);

  return (
    <>
      <SpacedButton title="返回退款待办" variant="light" disabled={isOff} onPress={form.leave} />
      <SectionTitle>{`原退款申请 ${original.refundNo}`}</SectionTitle>
      <Notice>{`用户申请 ${cashMoneyValue(original.requestedMinor, original)}。批准金额不能超过申请金额，实际可退余额由平台再次核验。`}</Notice>
      {!hasUnits && <Notice>金额单位待确认，仅可查看和查询原申请，暂不能保存或提交审核。</Notice>}
      {original.reason !== '' && <Notice>{original.reason}</Notice>}
      {form.message !== '' && <Outcome danger={form.failed}>{form.message}</Outcome>}
      {pending && (
        <Notice>
          {draft.acknowledged
            ? '已收到与原申请一致的审核回执；后续原路退款结果仍待平台确认。'
            : '原审核结果待确认，记录已保留；仅查询原申请，不再次提交。'}
        </Notice>
      )}
      {isOutdated && <Notice>原待办信息与本机草稿不同，请重新核对，不能沿用旧确认。</Notice>}
      <DecisionFields input={draft} locked={isLocked} hasUnits={hasUnits} onChange={form.edit} />
      <Button title="保存本机审核资料" variant="light" disabled={isLocked} onPress={form.save} />
      {isOutdated && !pending && (
        <Button
          title="按当前申请重新准备"
          variant="light"
          disabled={isOff || !hasCashUnits(props.original)}
          onPress={form.prepareAgain}
        />
      )}
      <Button
        title="确认提交审核决定"
        disabled={isLocked || !props.enabled || isOutdated}
        onPress={form.submit}
      />
      <Button title="查询原审核待办" variant="light" disabled={isOff} onPress={form.lookUp} />
    </>
  );
}
