import { UserInputError } from '../../../core/messages/inputErrors';
import { type Checked, is } from '../../../core/shape';
import { readAndroidWithdrawalCapabilities } from '../records/earningsRecords';
import { readerOf } from '../records/refusals';
import { WITHDRAWAL_STATES } from '../records/withdrawalLabels';
import {
  CORPORATE_INCOMPLETE,
  corporateAmount,
  corporateId,
  corporateObject,
  corporateText,
  corporateTime,
} from './corporateValues';

const id = is.readBy(corporateId);
const text = is.readBy(corporateText);
const time = is.readBy(corporateTime);
export const corporateState = is.keyOf(WITHDRAWAL_STATES.company);

export function corporateKyc(reply: unknown, accountId: string): { id: string; reviewedAt: string } {
  const { userId, type, status, changePending, ...kyc } = corporateObject(reply);
  if (userId !== accountId || type !== 'company' || status !== 'approved' || changePending !== false) {
    throw new UserInputError('请先完成本人的企业认证，且无待审核资料变更');
  }
  return { id: corporateId(kyc.id), reviewedAt: corporateTime(kyc.reviewedAt) };
}

export const corporateCapabilities = (reply: unknown) => readAndroidWithdrawalCapabilities(reply, 'company');

const standing = is.record({
  id,
  state: corporateState,
  revision: is.integer(1),
  amountMinor: is.integer(0),
  personalTaxMinor: is.equal(0),
  netPayoutMinor: is.integer(0),
});
const particulars = is.record({
  recipient: is.record({ name: text, accountMasked: text }),
  /** Whom the company's invoice is made out to. */
  platformInvoiceTitle: is.record({ name: text, taxIdentity: text }),
  withdrawalNo: text,
  createdAt: time,
  paidAt: is.nullable(time),
  invoiceDocumentId: is.nullable(id),
  receiptDocumentId: is.nullable(id),
  reviewReason: is.nullable(text),
});
export type CorporateWithdrawal = Checked<typeof standing> & Checked<typeof particulars>;

export function corporateReadSummary(reply: unknown, expectedId?: string): CorporateWithdrawal {
  const fields = corporateObject(reply);
  corporateObject(fields.recipient);
  corporateObject(fields.platformInvoiceTitle);
  const asked = standing.where((withdrawal) => withdrawal.id === (expectedId ?? withdrawal.id));
  return {
    ...readerOf(asked, '企业原单状态或归属待确认')(fields),
    ...readerOf(particulars, CORPORATE_INCOMPLETE)(fields),
  };
}

/** For the replies to writes. What is only read may date from before the minimum. */
export function corporateSummary(reply: unknown, expectedId?: string): CorporateWithdrawal {
  const withdrawal = corporateReadSummary(reply, expectedId);
  corporateAmount(withdrawal.amountMinor);
  return withdrawal;
}

export const hasDocument = (withdrawal: CorporateWithdrawal, documentId: string): boolean =>
  documentId === withdrawal.invoiceDocumentId || documentId === withdrawal.receiptDocumentId;

const invoiceIdentity = is.record({
  kycId: id,
  reviewedAt: time,
  legalName: text,
  taxIdentity: text,
  payoutAccountMasked: text,
  platformName: text,
  platformTaxIdentity: text,
});
export type CorporateInvoiceIdentity = Checked<typeof invoiceIdentity>;

interface InvoiceParties {
  withdrawal: CorporateWithdrawal;
  identity: CorporateInvoiceIdentity;
}

export interface CorporateWithdrawalDetail extends InvoiceParties {
  invoice: CorporateInvoice | null;
}

/** The order of the fields counts: the journal keeps a digest of their JSON. */
const invoiceOf = ({ identity, withdrawal }: InvoiceParties) =>
  is.record({
    number: is.matching(/^\d{8,30}$/),
    code: is.matching(/^(?:\d{10}|\d{12})?$/),
    sellerTaxIdentity: is.equal(identity.taxIdentity),
    buyerTaxIdentity: is.equal(identity.platformTaxIdentity),
    amountMinor: is.equal(withdrawal.amountMinor),
  });
export type CorporateInvoice = Checked<typeof invoiceOf>;

export const readCorporateInvoice = (value: unknown, detail: InvoiceParties): CorporateInvoice =>
  readerOf(invoiceOf(detail), '发票号码、税号或金额与本单不一致')(corporateObject(value));

export function validateCorporateInvoice(value: unknown, detail: InvoiceParties): CorporateInvoice {
  const invoice = readCorporateInvoice(value, detail);
  corporateAmount(invoice.amountMinor);
  return invoice;
}

const TAX_NUMBER = /^[A-Z0-9]{18}$/;

export function corporateDetailSnapshot(
  reply: unknown,
  expectedId: string | undefined,
  readWithdrawal: typeof corporateReadSummary,
  readInvoice: typeof readCorporateInvoice,
): CorporateWithdrawalDetail {
  const fields = corporateObject(reply);
  const withdrawal = readWithdrawal(fields.withdrawal, expectedId);
  const identity = readerOf(invoiceIdentity, CORPORATE_INCOMPLETE)(fields.identity);
  const title = withdrawal.platformInvoiceTitle;
  const isSound =
    TAX_NUMBER.test(identity.taxIdentity) &&
    TAX_NUMBER.test(identity.platformTaxIdentity) &&
    identity.platformName === title.name &&
    identity.platformTaxIdentity === title.taxIdentity;
  if (!isSound) throw new UserInputError('企业开票身份待确认');
  const parties = { withdrawal, identity };
  return { ...parties, invoice: fields.invoice === null ? null : readInvoice(fields.invoice, parties) };
}

export const corporateReadDetail = (reply: unknown, expectedId?: string) =>
  corporateDetailSnapshot(reply, expectedId, corporateReadSummary, readCorporateInvoice);

export const corporateDetail = (reply: unknown, expectedId?: string) =>
  corporateDetailSnapshot(reply, expectedId, corporateSummary, validateCorporateInvoice);
