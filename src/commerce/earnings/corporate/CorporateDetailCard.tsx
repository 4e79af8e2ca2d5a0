import { serverMoney } from '../../../core/money';
import { Button, Field, Notice, Spoken } from '../../../ui/widgets';
import { CardGap } from '../../orders/CardLine';
import { Headline, Line, TitledCard } from '../cardParts';
import { androidWithdrawalStatus } from '../records/withdrawalLabels';
import { type CorporateWithdrawalJournal, mayEnd } from './corporateJournal';
import type { CorporateWithdrawal } from './corporateWithdrawal';
import type { CorporatePanel, CorporatePanelState } from './createCorporatePanel';

interface CorporateDetailCardProps {
  withdrawal: CorporateWithdrawal;
  /** This phone's journal, if it's about this withdrawal. */
  matching: CorporateWithdrawalJournal | null;
  state: CorporatePanelState;
  panel: CorporatePanel;
}

export function CorporateDetailCard({ withdrawal, matching, state, panel }: CorporateDetailCardProps) {
  const { eligible, busy, hasDetail, journal } = state;
  const { invoiceDocumentId, receiptDocumentId, reviewReason, paidAt, platformInvoiceTitle } = withdrawal;
  const awaitsInvoice = withdrawal.state === 'awaiting_invoice';
  const mayUpload = eligible && hasDetail && awaitsInvoice && (!journal || matching?.phase === 'created');
  const documentButton = (title: string, documentId: string | null) =>
    documentId !== null && (
      <Button
        title={title}
        variant="light"
        disabled={state.previewLoading || !panel.canPreview}
        onPress={() => panel.showDocument(documentId)}
      />
    );

  return (
    <TitledCard title="本单明细">
      <Line faint>{`申请编号：${withdrawal.withdrawalNo}`}</Line>
      <Spoken>
        <Headline>{androidWithdrawalStatus('company', withdrawal.state)}</Headline>
      </Spoken>
      <Line>{`申请金额：${serverMoney(withdrawal.amountMinor)}`}</Line>
      <Line>{`净额：${serverMoney(withdrawal.netPayoutMinor)}`}</Line>
      <Line>{`企业收款账户：${withdrawal.recipient.accountMasked}`}</Line>
      {reviewReason !== null && <Line>{`审核说明：${reviewReason}`}</Line>}
      {paidAt !== null && <Line faint>{`到账核验时间：${paidAt}`}</Line>}
      <Line>{`购方名称：${platformInvoiceTitle.name}`}</Line>
      <Line>{`购方税号：${platformInvoiceTitle.taxIdentity}`}</Line>

      {mayUpload && (
        <Button title="选择并上传PDF发票" disabled={busy} onPress={() => panel.upload(withdrawal.id)} />
      )}
      {eligible && matching?.phase === 'uploaded' && (
        <>
          <CardGap />
          <Digits
            label="企业发票号码"
            value={state.invoiceNumber}
            editable={!busy}
            onChangeText={panel.typeNumber}
          />
          <Digits
            label="企业发票代码（可空）"
            value={state.invoiceCode}
            editable={!busy}
            onChangeText={panel.typeCode}
          />
          <Button title="提交企业发票审核" disabled={busy} onPress={panel.submit} />
        </>
      )}
      {documentButton('查看本单发票', invoiceDocumentId)}
      {documentButton('查看本单银行回单', receiptDocumentId)}
      {!panel.canPreview && (invoiceDocumentId ?? receiptDocumentId) !== null && (
        <Notice>本机原生PDF查看器暂不可用；不向外部浏览器传递私有材料地址。</Notice>
      )}
      {mayEnd(matching, withdrawal) && (
        <Button title="结束本机原单处理" variant="light" disabled={busy} onPress={panel.finish} />
      )}
    </TitledCard>
  );
}

function Digits(props: {
  label: string;
  value: string;
  editable: boolean;
  onChangeText: (text: string) => void;
}) {
  const { label, ...input } = props;
  return <Field {...input} aria-label={label} placeholder={label} keyboardType="number-pad" />;
}
