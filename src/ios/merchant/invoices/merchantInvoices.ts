import { haveDistinctIds } from '../../../core/areDistinct';
import { ensure } from '../../../core/ensure';
import { readFinancial } from '../../../core/finance/financialRequest';
import { countValue } from '../../../core/finance/financialValues';
import type { JsonRecord } from '../../../core/json';
import { verifyInvoice } from '../../finance/financialRecords';
import { booksPath, type FinanceScope } from '../financeScope';

function merchantInvoice(value: unknown, merchantProfileId: string) {
  const invoice = verifyInvoice(value);
  ensure(invoice.merchantProfileId === merchantProfileId, '票据不属于当前商户');
  const amountMinor = countValue(invoice.amountMinor);
  const version = countValue(invoice.version);
  const generation = countValue(invoice.generation);
  ensure(
    version >= 1 && generation >= 1 && invoice.netAmountMinor <= amountMinor,
    '原票据金额或版本尚未确认',
  );
  return Object.assign(invoice, { merchantProfileId, amountMinor, version, generation });
}
export type MerchantInvoice = ReturnType<typeof merchantInvoice>;

export function readMerchantInvoices(reply: unknown, merchantId: string): MerchantInvoice[] {
  ensure(Array.isArray(reply), '商户票据列表读取失败，请重新查询');
  const invoices = reply.map((value) => merchantInvoice(value, merchantId));
  ensure(haveDistinctIds(invoices), '票据记录重复，请重新核对列表');
  return invoices;
}

export const loadMerchantInvoices = (
  scope: FinanceScope,
  merchantId: string,
  signal: AbortSignal,
  isCurrent: () => boolean,
) =>
  readFinancial(
    scope,
    'finance',
    booksPath(scope),
    signal,
    (reply) => readMerchantInvoices(reply, merchantId),
    isCurrent,
  );

const PINNED = [
  'id',
  'merchantProfileId',
  'orderId',
  'version',
  'status',
  'lifecycleStatus',
  'amountMinor',
  'netAmountMinor',
  'generation',
  'providerApplicationId',
  'providerInvoiceId',
];

/** Drafts store this text, so its order is fixed, and an absent member differs from a null one. */
export const invoiceFingerprint = (invoice: JsonRecord): string =>
  JSON.stringify(Object.fromEntries(PINNED.map((name) => [name, invoice[name]])));

/** The others are the platform's invoices for its fees. */
export const isMerchantSale = ({ invoiceType, issuerType }: JsonRecord): boolean =>
  invoiceType === 'consumer_sale' && issuerType === 'community_merchant';
