/*
 * Renders one form for two purposes, and the draft's `appealId` decides which: if it matches a
 * refund in the view, this is an appeal, otherwise a new request. Values come from the panel's
 * draft and go back through `edit`, while `submit` starts the confirmation and the write. An
 * appeal asks for a reason alone, since its amount comes from the refund appealed.
 */
import { AndroidSectionHeading } from '../../../ui/pageChrome';
import { Button, Field, Notice } from '../../../ui/widgets';
import { CardGap, CardLine } from '../../orders/CardLine';
import type { CustomerRefundView } from '../refundView';
import { EvidenceFields } from './EvidenceFields';
import { appealedIn } from './refundDraft';
import type { RefundPanel } from './useRefundPanel';

/** A new request or an appeal. While one is pending, it shows what was stored and takes no input. */
export function RefundForm({ view, panel }: { view: CustomerRefundView; panel: RefundPanel }) {
  const { draft, isKeyed, isPending, isEditable, canSubmit, edit, submit } = panel;
  const { order } = view;
  // Looked up anew on each render, so an id that is no longer among the records turns the form
  // back into a new request.
  const appealed = appealedIn(view, draft);
  // A pending write is shown even if the order's options couldn't be read. Otherwise the form
  // needs those options, plus either permission for a new request or a refund to appeal.
  if (!isPending && !(order && (view.canRequest || appealed))) return null;
  // A legacy stored draft has no amount to show: `draftUnder` leaves it as an empty string.
  const hasAmount = !appealed && !view.pendingDraft?.legacy;

  return (
    <>
      <AndroidSectionHeading>
        {appealed ? `申诉原申请：${appealed.number}` : '填写退款申请'}
      </AndroidSectionHeading>
      {hasAmount && order && (
        <Field
          aria-label="申请退款金额（元）"
          placeholder="申请退款金额（元）"
          keyboardType="decimal-pad"
          value={draft.amount}
          editable={isEditable}
          onChangeText={(amount) => edit({ amount })}
        />
      )}
      {hasAmount && !order && isKeyed && <CardLine>原申请现金金额：¥{draft.amount}</CardLine>}
      {order?.requiresDiamondException && !appealed && (
        <>
          <Notice>这是人民币充值订单的退款申请，不是钻石消费退钻。请主动选择本次充值异常原因。</Notice>
          {order.exceptionReasons.map(({ code, label }) => (
            <Button
              key={code}
              title={code === draft.exceptionReason ? `✓ ${label}` : label}
              variant="light"
              disabled={!isEditable}
              onPress={() => edit({ exceptionReason: code })}
            />
          ))}
          <CardGap />
        </>
      )}
      <Field
        aria-label={appealed ? '申诉原因' : '退款原因'}
        placeholder="说明原因，最多2000字"
        multiline
        maxLength={2000}
        value={draft.reason}
        editable={isEditable}
        onChangeText={(reason) => edit({ reason })}
      />
      {hasAmount && isKeyed && (
        <EvidenceFields
          evidence={draft.evidence}
          editable={isEditable}
          onChange={(evidence) => edit({ evidence })}
        />
      )}
      <Button
        title={appealed ? '提交申诉' : '提交退款申请'}
        disabled={!isEditable || !canSubmit || draft.reason.trim() === ''}
        onPress={submit}
      />
    </>
  );
}
