import { useEffect, useState } from 'react';

import { labelFor } from '../../../core/labels';
import { yuanText } from '../../../core/money';
import { useController } from '../../../core/useController';
import { useAndroidPendingChanges } from '../../../navigation/useAndroidPendingChanges';
import { Button, Card, Notice, Outcome } from '../../../ui/widgets';
import { CardGap, CardLine, CardTitle } from '../../orders/CardLine';
import { CONSUMER_INVOICE_STATUS, type ConsumerInvoice } from './consumerInvoice';
import type { ConsumerInvoiceDraft } from './consumerInvoiceDraft';
import type { ConsumerInvoiceClient } from './createConsumerInvoiceClient';
import { createInvoiceForm, INVOICE_KINDS, TITLE_TYPES } from './createInvoiceForm';
import { InvoiceFields } from './InvoiceFields';

interface ConsumerInvoicePanelProps {
  client: ConsumerInvoiceClient;
  /** False while the order is read. What was typed stays, and leaving still asks about it. */
  shown?: boolean;
}

export function AndroidConsumerInvoicePanel({ client, shown = true }: ConsumerInvoicePanelProps) {
  const [isExpanded, setExpanded] = useState(false);
  if (isExpanded) return <InvoiceForm client={client} shown={shown} />;
  return shown && <Button title="申请或查看本单发票" variant="light" onPress={() => setExpanded(true)} />;
}

function InvoiceForm({ client, shown }: Required<ConsumerInvoicePanelProps>) {
  const [{ snapshot, draft, dirty, busy, denied, message }, form] = useController(
    () => createInvoiceForm(client),
    [client],
    shown,
  );
  useEffect(() => client.dispose, [client]);
  useAndroidPendingChanges('orders', dirty, form.discard, busy);
  const pending = snapshot?.pending ?? false;
  if (!shown) return null;

  return (
    <>
      <CardGap />
      <Card>
        <CardTitle>消费者交易发票</CardTitle>
        <Notice>按原订单实际经营主体开票，不与平台技术服务费混开；金额和开票结果以服务端为准。</Notice>
        {message !== '' && <Outcome>{message}</Outcome>}
        {snapshot?.invoice && pending && <UnconfirmedRequest draft={snapshot.draft} />}
        {snapshot?.invoice && <InvoiceFacts invoice={snapshot.invoice} />}
        {!denied && !snapshot?.invoice && (
          <>
            <InvoiceFields draft={draft} busy={busy} pending={pending} onEdit={form.edit} />
            {!client.canSubmit() && (
              <Notice>申请提交暂未开放，可先填写并保存本机草稿；不会申请真实发票。</Notice>
            )}
            {pending && <Notice>原申请结果尚未确认；仅核对原记录，不会重复提交。</Notice>}
            {snapshot && !snapshot.eligible && <Notice>当前订单不满足开票条件。</Notice>}
            <Button
              title="保存本机开票草稿"
              variant="light"
              disabled={busy || pending}
              onPress={() => void form.save()}
            />
            <Button
              title="提交发票申请"
              disabled={busy || pending || !snapshot?.eligible || !client.canSubmit()}
              onPress={() => void form.submit()}
            />
          </>
        )}
        <Button title="重新核对原申请" variant="light" disabled={busy} onPress={() => void form.reread()} />
      </Card>
    </>
  );
}

function UnconfirmedRequest({ draft }: { draft: ConsumerInvoiceDraft }) {
  return (
    <>
      <Notice>原申请结果尚未确认；当前发票仅供查看，不代表本次申请已确认。不会重复提交。</Notice>
      <CardLine>原申请抬头：{draft.purchaserName}</CardLine>
      <CardLine>原申请抬头类型：{TITLE_TYPES[draft.titleType]}</CardLine>
    </>
  );
}

function InvoiceFacts({ invoice }: { invoice: ConsumerInvoice }) {
  return (
    <>
      <CardLine>申请号：{invoice.invoiceRequestNo}</CardLine>
      <CardLine>开票方：{invoice.issuerName}</CardLine>
      <CardLine>
        发票类型：{labelFor(INVOICE_KINDS, invoice.invoiceKind, '未提供，发票类型以记录为准')}
      </CardLine>
      <CardLine>抬头：{invoice.purchaserName}</CardLine>
      <CardLine>票面金额：{yuanText(invoice.netAmountMinor)}</CardLine>
      <CardLine>开票状态：{CONSUMER_INVOICE_STATUS[invoice.status]}</CardLine>
    </>
  );
}
