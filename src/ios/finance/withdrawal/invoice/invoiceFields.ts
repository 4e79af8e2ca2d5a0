/*
 * Defines the invoice fields as text, fills their first values from a withdrawal and turns
 * finished fields into the body that is submitted. The draft's shape is loose, and the strict
 * rules apply only in `invoiceInput`.
 */
import { recordOf } from '../../../../core/json';
import { typedYuan } from '../../../../core/money';
import { type Checked, is } from '../../../../core/shape';
import { textOf } from '../../../../core/text';
import { parseApplicationAmount } from '../parseApplicationAmount';
import type { Withdrawal } from '../withdrawalClient';

/**
 * Limits length alone, so that a half-typed invoice can be saved as a draft.
 */
const field = is.text(0, 64);
export const invoiceFields = is.record({
  number: field,
  /** A fully digital invoice has none. */
  code: field,
  sellerTaxIdentity: field,
  buyerTaxIdentity: field,
  amount: field,
});
export type CorporateInvoiceFields = Checked<typeof invoiceFields>;
export type CorporateInvoiceBody = Omit<CorporateInvoiceFields, 'amount'> & { amountMinor: number };

const TAX_IDENTITY = /^[A-Z0-9]{18}$/;

/**
 * Used both to fill the field and to check it, so the two can't read the withdrawal differently.
 */
const buyerOf = (withdrawal: Withdrawal) => textOf(recordOf(withdrawal.platformInvoiceTitle).taxIdentity);

export const initialInvoiceFields = (withdrawal: Withdrawal): CorporateInvoiceFields => ({
  number: '',
  code: '',
  sellerTaxIdentity: '',
  buyerTaxIdentity: buyerOf(withdrawal),
  amount: typedYuan(withdrawal.amountMinor),
});

export function invoiceInput(fields: CorporateInvoiceFields, withdrawal: Withdrawal): CorporateInvoiceBody {
  const { number, code, sellerTaxIdentity, buyerTaxIdentity } = fields;
  // The code may be empty or have 10 or 12 digits; 11 fail. The number needs 8 to 30.
  if (!/^\d{8,30}$/.test(number) || !/^(?:\d{10}|\d{12})?$/.test(code)) {
    throw new Error('请填写有效发票号码；数电发票代码可留空');
  }
  if (!TAX_IDENTITY.test(sellerTaxIdentity) || !TAX_IDENTITY.test(buyerTaxIdentity)) {
    throw new Error('请填写18位企业税号');
  }
  const amountMinor = parseApplicationAmount(fields.amount);
  // Amounts are compared in minor units: '100.01' is 10_001 and doesn't match 10_000.
  if (amountMinor !== withdrawal.amountMinor || buyerTaxIdentity !== buyerOf(withdrawal)) {
    throw new Error('发票金额或购买方税号与原提现单不一致，请重新核对');
  }
  return { number, code, sellerTaxIdentity, buyerTaxIdentity, amountMinor };
}
