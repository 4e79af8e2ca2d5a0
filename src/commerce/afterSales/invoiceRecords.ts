/*
 * Turns the server's invoice replies into AfterSalesRecords and refuses a whole reply if one kept
 * entry doesn't fit. There are two ways in: readInvoiceLists joins the unpaged invoices with their
 * adjustments, and readAndroidInvoicePage checks a page that the server cut. cutInvoicePage makes
 * the same kind of page from the unpaged list, and both paths rely on newestFirst, one to sort and
 * the other to verify the order.
 */
import { areDistinct } from '../../core/areDistinct';
import { paidPostUuid } from '../../core/ids';
import { isSafeInteger } from '../../core/json';
import { labelFor } from '../../core/labels';
import { followsPolicy, pagesOf } from '../../core/paging/checkedPage';
import { normalizePage, type Page } from '../../core/paging/pages';
import { is } from '../../core/shape';
import { afterSalesFault, type AfterSalesRecord, cleanText, minorAmount, timeText } from './afterSalesRecord';

export type InvoicePage = Page<AfterSalesRecord> & { pageCount: number };

const LABELS = {
  requested: '申请已记录',
  reviewing: '审核中',
  issued: '已开具',
  rejected: '申请未通过',
  red_adjustment_pending: '发票冲减处理中',
  partially_red_adjusted: '发票已部分冲减',
  red_adjusted: '发票已冲减',
  cancelled: '申请已取消',
};

const ADJUSTMENT_LABELS = { pending: '发票冲减处理中', issued: '发票冲减已记录', rejected: '发票冲减未通过' };

/** The stages of the tax service in which an invoice's own status is to be believed. */
const SOUND_STAGES = [
  'REQUESTED',
  'AWAITING_REVIEW',
  'APPROVED',
  'SUBMITTING',
  'ACCEPTED',
  'ISSUED',
  'DELIVERING',
  'DELIVERED',
  'REJECTED',
  'REVERSAL_PENDING',
  'REVERSING',
  'REVERSED',
  'REISSUE_PENDING',
];
/**
 * These win over the invoice's own status: one with status issued and stage RESULT_UNKNOWN shows
 * 开票结果待确认, not 已开具.
 */
const TROUBLED_STAGES = {
  RESULT_UNKNOWN: '开票结果待确认',
  FAILED_RETRYABLE: '开票暂未完成',
  FAILED_FINAL: '开票暂未完成',
};

/**
 * The part that must hold even for an invoice that is then left out: it belongs to this account,
 * has a known type and carries a valid id. readInvoiceLists needs the type and the id before it
 * decides whether to read the rest.
 */
const headOf = (accountId: string) =>
  is.record({
    applicantUserId: is.equal(accountId),
    invoiceType: is.oneOf(['consumer_sale', 'platform_service_fee', 'apple_channel_service_fee']),
    id: is.readBy(paidPostUuid),
  });

/**
 * The written-down and the net amount are each held against the invoice amount. For 10000 fen,
 * 3000 written down and 7000 net pass, while 12000 written down is refused.
 */
const details = is
  .record({
    status: is.filled(100),
    lifecycleStatus: is.filled(100),
    amountMinor: minorAmount,
    redAdjustedMinor: minorAmount,
    netAmountMinor: minorAmount,
    invoiceRequestNo: cleanText,
    orderId: is.nullable(is.readBy(paidPostUuid)),
    itemName: is.filled(2000),
    requestedAt: timeText,
    issuerName: cleanText,
  })
  .where((invoice) => Math.max(invoice.redAdjustedMinor, invoice.netAmountMinor) <= invoice.amountMinor);

const adjustments = is.list(
  is.record({
    id: is.readBy(paidPostUuid),
    invoiceId: is.readBy(paidPostUuid),
    status: is.filled(100),
    amountMinor: minorAmount,
  }),
);

function readInvoice(value: unknown, accountId: string): AfterSalesRecord {
  const { id } = headOf(accountId).require(value, afterSalesFault);
  const invoice = details.require(value, afterSalesFault);
  const { status, lifecycleStatus } = invoice;
  return {
    id,
    kind: 'invoices',
    number: invoice.invoiceRequestNo,
    orderId: invoice.orderId,
    title: invoice.itemName,
    status,
    statusLabel: SOUND_STAGES.includes(lifecycleStatus)
      ? labelFor(LABELS, status)
      : labelFor(TROUBLED_STAGES, lifecycleStatus),
    createdAt: invoice.requestedAt,
    amountMinor: invoice.amountMinor,
    approvedMinor: null,
    adjustedMinor: invoice.redAdjustedMinor,
    netMinor: invoice.netAmountMinor,
    issuerName: invoice.issuerName,
    adjustments: [],
  };
}

/** All of a member's invoices with their adjustments, from the two lists that aren't paged. */
export function readInvoiceLists(
  replies: { invoices: unknown; adjustments: unknown },
  accountId: string,
  consumerOnly: boolean,
): AfterSalesRecord[] {
  if (!Array.isArray(replies.invoices)) throw afterSalesFault();
  // An invoice that is left out stays known, since adjustments may name it.
  const byId = new Map<string, AfterSalesRecord | null>();
  for (const item of replies.invoices) {
    const { id, invoiceType } = headOf(accountId).require(item, afterSalesFault);
    if (byId.has(id)) throw afterSalesFault();
    // The null marks an invoice that is known but not listed. Its details aren't checked, so a
    // flaw there doesn't spoil the list.
    byId.set(id, consumerOnly && invoiceType !== 'consumer_sale' ? null : readInvoice(item, accountId));
  }
  const seen = new Set<string>();
  for (const { id, invoiceId, status, amountMinor } of adjustments.require(
    replies.adjustments,
    afterSalesFault,
  )) {
    // An adjustment that names an invoice absent from the reply, or whose id came before, fails
    // the whole read. One for an invoice held as null passes this test and is then dropped by the
    // optional call below.
    if (!byId.has(invoiceId) || seen.has(id)) throw afterSalesFault();
    seen.add(id);
    byId
      .get(invoiceId)
      ?.adjustments.push({ id, statusLabel: labelFor(ADJUSTMENT_LABELS, status), amountMinor });
  }
  return [...byId.values()].filter((record) => record !== null);
}

/** The order of the member's invoices. At equal times the larger id comes first. */
export function newestFirst(a: AfterSalesRecord, b: AfterSalesRecord): number {
  // Lower case keeps the spelling of an id from deciding the order. At equal times the dates give
  // 0 and the ids decide: for a = "1f" and b = "2c" the result is 1 - 0 = 1, so b goes first.
  const [left, right] = [a.id.toLowerCase(), b.id.toLowerCase()];
  return Date.parse(b.createdAt) - Date.parse(a.createdAt) || Number(left < right) - Number(left > right);
}

export function checkInvoicePageParams(page: number, pageSize: number): void {
  if (!isSafeInteger(page, 1, 100_000) || !isSafeInteger(pageSize, 1, 100)) throw afterSalesFault();
}

/** The page that a server with paging would have answered: the last one for a page behind the end. */
export function cutInvoicePage(
  records: readonly AfterSalesRecord[],
  asked: number,
  pageSize: number,
): InvoicePage {
  const pageCount = pagesOf(records.length, pageSize);
  const page = Math.min(asked, pageCount);
  // Sorting a copy leaves the caller's array as it was. If 45 records make 3 pages of 20 and page
  // 9 is asked for, page becomes 3 and slice(40, 60) returns the last 5.
  const items = [...records].sort(newestFirst).slice((page - 1) * pageSize, page * pageSize);
  return {
    items: items.map((item) => ({ ...item, sourcePage: page })),
    total: records.length,
    page,
    pageSize,
    pageCount,
  };
}

export function readAndroidInvoicePage(
  reply: unknown,
  accountId: string,
  asked: number,
  pageSize: number,
): InvoicePage {
  // The result isn't used; the call is there to refuse a malformed account id before the reply is
  // looked at.
  paidPostUuid(accountId);
  checkInvoicePageParams(asked, pageSize);
  if (!followsPolicy(reply, asked, pageSize, 'clamp')) throw afterSalesFault();
  const { total, page, items: sent } = normalizePage(reply);
  // sourcePage is the page the reply states, which needn't be the one asked for.
  const items = sent.map((item) => ({ ...readInvoice(item, accountId), sourcePage: page }));
  // The sorted copy holds the same objects, so comparing by identity shows whether the server's
  // order already was newestFirst. Two entries with the same time and id compare as 0 and pass
  // here; the distinctness test below catches them.
  const isInOrder = [...items].sort(newestFirst).every((item, place) => item === items[place]);
  if (!isInOrder || !areDistinct(items.map(({ id }) => id.toLowerCase()))) throw afterSalesFault();
  return { items, total, page, pageSize, pageCount: pagesOf(total, pageSize) };
}
