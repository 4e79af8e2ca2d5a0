import { yuanText } from '../../../core/money';
import { Button, Card, Notice, Outcome } from '../../../ui/widgets';
import { CardGap, CardLine, CardTitle } from '../../orders/CardLine';
import type { CustomerRefundClient } from '../createAndroidCustomerRefundClient';
import { customerRefundHandlingNotice } from '../refundRules';
import type { CustomerRefundView, RefundWish } from '../refundView';
import { RefundForm } from './RefundForm';
import { type RefundPanel, useRefundPanel } from './useRefundPanel';

export function AndroidCustomerRefundPanel({ client }: { client: CustomerRefundClient }) {
  return <Panel key={client.scopeKey} client={client} />;
}

function Panel({ client }: { client: CustomerRefundClient }) {
  const panel = useRefundPanel(client);
  const { view, busy, message, isPending } = panel;
  if (!panel.isOpen) return <Button title="退款申请与申诉" variant="light" onPress={panel.open} />;

  const refresh = isPending ? '核对上次提交' : '刷新售后记录';
  return (
    <Card>
      <CardTitle>退款申请与申诉</CardTitle>
      {message !== '' && !isPending && <Outcome danger={panel.failed}>{message}</Outcome>}
      {!panel.canSubmit && <Notice>提交暂未开放，仍可查看原订单与售后记录；不会发起真实退款。</Notice>}
      <Button title={busy ? '正在核对售后' : refresh} variant="light" disabled={busy} onPress={panel.load} />
      {view && (
        <>
          <CardGap />
          <Standing view={view} />
          {view.state === 'submitted' && view.originalRequest && (
            <OriginalRequest {...view.originalRequest} />
          )}
          <Records view={view} panel={panel} />
          <RefundForm view={view} panel={panel} />
        </>
      )}
      <Button title="关闭售后填写" variant="light" disabled={busy} onPress={() => void panel.close()} />
    </Card>
  );
}

function Standing({ view }: { view: CustomerRefundView }) {
  const { state, summary, order, requestReason } = view;
  // A request that was just sent and isn't confirmed is answered here.
  const Reason = state === 'pending' ? Outcome : Notice;
  return (
    <>
      <CardLine>原订单：{summary.orderNo}</CardLine>
      <CardLine strong>{summary.subjectTitle}</CardLine>
      {view.originalSnapshotOnly && <Notice>此处为原申请提交时的订单快照，不代表当前余额或可退额度。</Notice>}
      {order && <CardLine>原订单金额：{yuanText(order.paidMinor)}</CardLine>}
      {order && view.canRequest && <CardLine>本次申请金额上限：{yuanText(order.remainingMinor)}</CardLine>}
      <Notice>{customerRefundHandlingNotice(order)}</Notice>
      {order && order.optionsMessage !== requestReason && <Notice>{order.optionsMessage}</Notice>}
      {requestReason !== '' && <Reason>{requestReason}</Reason>}
    </>
  );
}

function OriginalRequest({ amountMinor, reason, exceptionReason, evidence }: RefundWish) {
  return (
    <Card>
      <CardLine strong>原现金退款申请</CardLine>
      <CardLine>本次原申请金额：{yuanText(amountMinor)}</CardLine>
      <CardLine>原申请原因：{reason}</CardLine>
      {exceptionReason !== null && <CardLine>充值异常原因已按原选择提交。</CardLine>}
      {evidence.map(({ type, url }, place) => (
        <CardLine key={place} selectable>{`${place + 1}. ${type} · ${url}`}</CardLine>
      ))}
    </Card>
  );
}

function Records({ view, panel }: { view: CustomerRefundView; panel: RefundPanel }) {
  return view.records.map(({ id, number, status, statusLabel, title }) => (
    <Card key={id}>
      <CardLine strong>{`${number} · ${statusLabel}`}</CardLine>
      <CardLine>{title}</CardLine>
      {status === 'owner_rejected' && (
        <Button
          title={`申诉 ${number}`}
          variant="light"
          disabled={!panel.isEditable}
          onPress={() => panel.edit({ appealId: id, reason: '', exceptionReason: null })}
        />
      )}
    </Card>
  ));
}
