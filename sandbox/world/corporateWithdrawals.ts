/*
 * Builds the company withdrawals that the world begins with and takes one from the review of its
 * invoice to the payment. Review, transfer and bank receipt are steps in `world.later`, each
 * queued by the one before. They all change the same record in place through
 * `moveCorporateWithdrawal`, which also counts the revision. Invoices and receipts are made as
 * PDFs and kept in `world.storage`, while the record holds only their ids. The views turn a record
 * into plain data and leave its uploads out.
 */
import { yuanText } from '../../src/core/money';
import { pdfOf } from '../documents/pdf';
import { idOf } from '../ids';
import { addToWorld, type World } from '../world';
import { type Payee, payeeOf, PLATFORM_INVOICE_TITLE } from './payees';
import { DAY_MS } from './time';
import { earlierWithdrawal, tellOfWithdrawal, type Withdrawal } from './withdrawals';

/**
 * A review that passes leads through `approved` and `transfer_pending` to `paid`. One that fails
 * goes straight to `rejected`.
 */
export interface CorporateWithdrawal extends Withdrawal {
  state: 'awaiting_invoice' | 'pending_review' | 'approved' | 'transfer_pending' | 'paid' | 'rejected';
  /**
   * Starts at 1 and grows by one with each `moveCorporateWithdrawal`. A passed review makes three
   * moves, so a withdrawal reviewed at revision 2 ends at 5.
   */
  revision: number;
  /** The company as it was verified when it applied. */
  payee: Payee;
  invoice: { number: string; code: string } | null;
  invoiceDocumentId: string | null;
  receiptDocumentId: string | null;
  reviewReason: string | null;
  /** The uploads that were granted, by the id of their document. */
  uploads: Map<string, { byteSize: number; uploadExpiresAt: string }>;
}

/**
 * The payee is copied, so a field that is replaced on the original later doesn't change what this
 * withdrawal was applied with. Each withdrawal also needs its own `uploads` map.
 */
export const newCorporateWithdrawal = (withdrawal: Withdrawal, payee: Payee): CorporateWithdrawal => ({
  ...withdrawal,
  state: 'awaiting_invoice',
  revision: 1,
  payee: { ...payee },
  invoice: null,
  invoiceDocumentId: null,
  receiptDocumentId: null,
  reviewReason: null,
  uploads: new Map(),
});

/**
 * The key follows from the ids of user, withdrawal and document alone, so it can be worked out
 * again from the record and needn't be stored.
 */
export const documentFacts = ({ id, userId }: Withdrawal, documentId: string) => ({
  objectKey: `kyc/${userId}/corporate-withdrawals/${id}/invoice/${documentId}.pdf`,
  mimeType: 'application/pdf',
});

/**
 * The document's id comes from the heading on its first page and the withdrawal's id. Invoice and
 * receipt have different headings, which keeps them apart within one withdrawal.
 */
function keepDocument(world: World, withdrawal: Withdrawal, pages: string[][]): string {
  const documentId = idOf(`${pages[0]?.[0]} of ${withdrawal.id}`);
  world.storage.keep(documentFacts(withdrawal, documentId), pdfOf(pages));
  return documentId;
}

/**
 * Only fills in `receiptDocumentId`. State and revision stay as they are, so the caller has to
 * make the move to `paid`.
 */
function keepReceipt(world: World, withdrawal: CorporateWithdrawal): void {
  const { payee, amountMinor, withdrawalNo } = withdrawal;
  const parties = [`付款人：${PLATFORM_INVOICE_TITLE.name}`, `收款人：${payee.legalName}`];
  const page = [
    '银行电子回单',
    ...parties,
    `金额：${yuanText(amountMinor).slice(1)} 元`,
    `附言：${withdrawalNo}`,
  ];
  withdrawal.receiptDocumentId = keepDocument(world, withdrawal, [page]);
}

/**
 * Sets the invoice's data and its document together, so that neither is there without the other.
 * The total is printed on both pages.
 */
function keepInvoice(world: World, withdrawal: CorporateWithdrawal, number: string): void {
  const total = `价税合计：${yuanText(withdrawal.amountMinor).slice(1)} 元`;
  const parties = [`购买方：${PLATFORM_INVOICE_TITLE.name}`, `销售方：${withdrawal.payee.legalName}`];
  withdrawal.invoice = { number, code: '' };
  withdrawal.invoiceDocumentId = keepDocument(world, withdrawal, [
    ['电子发票（普通发票）', `发票号码：${number}`, ...parties, total],
    ['应税服务清单', '户外课程内容服务', total],
  ]);
}

const WRONG_BUYER = '发票购方名称有误，请重新申请并开票。';
/**
 * One withdrawal for each state, by position. Positions past the end of this list fall back to
 * `paid`.
 */
const EARLIER: CorporateWithdrawal['state'][] = [
  'awaiting_invoice',
  'pending_review',
  'approved',
  'transfer_pending',
  'paid',
  'rejected',
];

/**
 * Everything here belongs to one account, which must have a payee already: without one, reading
 * `payee.userId` would throw.
 */
function createCorporateWithdrawals(world: World): CorporateWithdrawal[] {
  const payee = payeeOf(world, world.accounts.chen.id)!;
  return Array.from({ length: 12 }, (_, at) => {
    const state = EARLIER[at] ?? 'paid';
    // The gaps widen with the square of the position: 1, 3, 9 and 19 days before the start for the
    // first four, 243 for the last. As the age only grows, the list comes out newest first.
    const time = world.startedAt - (1 + 2 * at ** 2) * DAY_MS;
    const withdrawal = newCorporateWithdrawal(
      earlierWithdrawal(payee.userId, 1200 + 350 * at, time, state),
      payee,
    );
    // Adding 10 keeps the ending at two digits, from 10 to 21, so all numbers have the same
    // length.
    if (state !== 'awaiting_invoice') keepInvoice(world, withdrawal, `263320000000004188${10 + at}`);
    if (state === 'paid') keepReceipt(world, withdrawal);
    // The copy has to come last, because `keepInvoice` and `keepReceipt` write to `withdrawal`
    // itself. It replaces the `awaiting_invoice` that each new record starts with.
    return { ...withdrawal, state, reviewReason: state === 'rejected' ? WRONG_BUYER : null };
  });
}

export function moveCorporateWithdrawal(
  withdrawal: CorporateWithdrawal,
  next: Partial<CorporateWithdrawal>,
): void {
  // The revision stands last, so a `revision` within `next` can't override the count. The record
  // is changed rather than replaced, since the queued steps and the world's list hold on to this
  // very object.
  Object.assign(withdrawal, next, { revision: withdrawal.revision + 1 });
}

export function reviewCorporateInvoice(world: World, withdrawal: CorporateWithdrawal): void {
  const move = (next: Partial<CorporateWithdrawal>) => moveCorporateWithdrawal(withdrawal, next);
  // The receipt is kept before the move, so a withdrawal that is `paid` already has its document.
  // The member is told last, when state and `paidAt` are set.
  function verifyReceipt(): void {
    keepReceipt(world, withdrawal);
    move({ state: 'paid', paidAt: world.timestamp() });
    tellOfWithdrawal(world, withdrawal, '企业提现已到账');
  }
  function transfer(): void {
    move({ state: 'transfer_pending' });
    world.later.add('corporate bank receipt', verifyReceipt);
  }
  // Any verdict but `rejected` counts as approval. The two steps after it ignore their verdicts,
  // so an approved withdrawal can't be rejected on the way to its payment.
  world.later.add('corporate invoice review', (verdict) => {
    if (verdict === 'rejected') {
      move({ state: 'rejected', reviewReason: WRONG_BUYER });
      return tellOfWithdrawal(world, withdrawal, '企业提现申请未通过');
    }
    move({ state: 'approved' });
    world.later.add('corporate transfer', transfer);
  });
}

/**
 * Payee, invoice and uploads are taken out first, so the spread can't carry them along. Of the
 * payee, only the name and the masked account come back, as `recipient`. No tax is held back, so
 * the net payout equals the amount.
 */
export function corporateWithdrawalView({
  payee,
  invoice: _,
  uploads: __,
  ...withdrawal
}: CorporateWithdrawal) {
  return {
    ...withdrawal,
    personalTaxMinor: 0,
    netPayoutMinor: withdrawal.amountMinor,
    platformInvoiceTitle: PLATFORM_INVOICE_TITLE,
    recipient: { name: payee.legalName, accountMasked: payee.payoutAccountMasked },
  };
}

/** What the invoice of a withdrawal has to say. */
export const invoiceTermsOf = ({ payee, amountMinor }: CorporateWithdrawal) => ({
  sellerTaxIdentity: payee.taxIdentity,
  buyerTaxIdentity: PLATFORM_INVOICE_TITLE.taxIdentity,
  amountMinor,
});

/**
 * The payee's `id` goes out as `kycId`. Without an invoice, `invoice` is null. Otherwise its
 * number and code are joined by the terms that an invoice for this withdrawal has to meet.
 */
export function invoiceContextView(withdrawal: CorporateWithdrawal) {
  const { id: kycId, reviewedAt, legalName, taxIdentity, payoutAccountMasked } = withdrawal.payee;
  const { name: platformName, taxIdentity: platformTaxIdentity } = PLATFORM_INVOICE_TITLE;
  return {
    withdrawal: corporateWithdrawalView(withdrawal),
    identity: {
      kycId,
      reviewedAt,
      legalName,
      taxIdentity,
      payoutAccountMasked,
      platformName,
      platformTaxIdentity,
    },
    invoice: withdrawal.invoice && { ...withdrawal.invoice, ...invoiceTermsOf(withdrawal) },
  };
}

declare module '../world' {
  interface World {
    /** Newest first. */
    corporateWithdrawals: CorporateWithdrawal[];
  }
}

addToWorld('corporateWithdrawals', createCorporateWithdrawals);
