import { yuanText } from '../../src/core/money';
import type { World } from '../world';
import type { Invoice, InvoiceAdjustment } from '../world/invoiceRecords';
import { pdfOf } from './pdf';
import { zipOf } from './zip';

function linesOf(invoice: Invoice, adjustment?: InvoiceAdjustment): string[] {
  const kind = invoice.invoiceKind === 'special' ? '增值税专用发票' : '普通发票';
  return [
    `电子发票（${adjustment ? '红字' : kind}）`,
    `发票号码：${invoice.invoiceNo}`,
    `购买方：${invoice.purchaserName} ${invoice.purchaserTaxNo ?? ''}`,
    `销售方：${invoice.issuerName}`,
    `项目名称：${invoice.itemName}`,
    `价税合计：${yuanText(adjustment ? -adjustment.amountMinor : invoice.amountMinor)}`,
    '备注：沙盒样票，不能用于报销。',
  ];
}

/** A link to the PDF of an invoice, or of one of its adjustments. */
export function pdfLink({ storage }: World, invoice: Invoice, adjustment?: InvoiceAdjustment) {
  const { id, objectKey = `tax-invoices/drawn/${id}.pdf` } = adjustment ?? invoice;
  if (!storage.arrived(objectKey)) {
    storage.keep({ objectKey, mimeType: 'application/pdf' }, pdfOf([linesOf(invoice, adjustment)]));
  }
  return storage.link(objectKey);
}

/** The lasting address under which the provider shows a buyer an invoice that it has issued. */
export function providerAddress({ storage }: World, invoice: Invoice): string {
  const objectKey = `tax-invoices/provider/${invoice.id}.pdf`;
  if (!storage.arrived(objectKey)) {
    storage.keep({ objectKey, mimeType: 'application/pdf', isPublic: true }, pdfOf([linesOf(invoice)]));
  }
  return storage.publicUrl(objectKey);
}

/** A link to an OFD archive that names the invoice. It has no pages. */
export function ofdLink({ storage }: World, { id }: Invoice) {
  const objectKey = `tax-invoices/drawn/${id}.ofd`;
  const main = `<OFD Version="1.1" DocType="OFD"><DocBody><DocInfo><DocID>${id}</DocID></DocInfo></DocBody></OFD>`;
  storage.keep({ objectKey, mimeType: 'application/ofd' }, zipOf({ 'OFD.xml': main }));
  return storage.link(objectKey);
}
