/*
 * Checks refund replies and maps them to AfterSalesRecords. readRefundPage reads each entry with
 * readAndroidCustomerRefundRecord, so one bad entry refuses the page, and then tests the page as a
 * whole.
 */
import { haveDistinctIds } from '../../core/areDistinct';
import { paidPostUuid } from '../../core/ids';
import { labelFor } from '../../core/labels';
import type { Page } from '../../core/paging/pages';
import { is } from '../../core/shape';
import { afterSalesFault, type AfterSalesRecord, cleanText, minorAmount, timeText } from './afterSalesRecord';

const LABELS = {
  owner_review: '等待审核',
  owner_approved: '审核通过，等待处理',
  owner_rejected: '审核未通过',
  platform_review: '平台核查中',
  platform_approved: '平台审核通过，等待处理',
  platform_rejected: '平台审核未通过',
  processing: '退款处理中',
  succeeded: '已记录退款完成',
  failed: '退款处理未完成',
  closed: '申请已关闭',
};

/**
 * Neither the approved nor the refunded amount may exceed the requested one. An approvedMinor of
 * null counts as 0 here but stays null in the record: for 5000 requested, null approved and 0
 * refunded pass, while 6000 approved is refused.
 */
const refundOf = (accountId: string) =>
  is
    .record({
      applicantUserId: is.equal(accountId),
      requestedMinor: minorAmount,
      approvedMinor: is.nullable(minorAmount),
      refundedMinor: minorAmount,
      status: is.filled(100),
      id: is.readBy(paidPostUuid),
      refundNo: cleanText,
      orderId: is.readBy(paidPostUuid),
      reason: is.filled(2000),
      createdAt: timeText,
    })
    .where((refund) => Math.max(refund.approvedMinor ?? 0, refund.refundedMinor) <= refund.requestedMinor);

/** The refund journal stores these records as text and compares them, so the order of the fields stays. */
export function readAndroidCustomerRefundRecord(value: unknown, accountId: string): AfterSalesRecord {
  const refund = refundOf(accountId).require(value, afterSalesFault);
  return {
    id: refund.id,
    kind: 'refunds',
    number: refund.refundNo,
    orderId: refund.orderId,
    title: refund.reason,
    status: refund.status,
    statusLabel: labelFor(LABELS, refund.status),
    createdAt: refund.createdAt,
    amountMinor: refund.requestedMinor,
    approvedMinor: refund.approvedMinor,
    adjustedMinor: refund.refundedMinor,
    netMinor: null,
    issuerName: null,
    adjustments: [],
  };
}

export function readRefundPage(
  reply: unknown,
  accountId: string,
  page: number,
  pageSize: number,
): Page<AfterSalesRecord> {
  // The reply may leave out page and pageSize, but if it states them they must equal what was
  // asked.
  const { items, total } = is
    .record({
      items: is.list(is.readBy((item) => readAndroidCustomerRefundRecord(item, accountId))),
      total: is.integer(0),
      page: is.optional(is.equal(page)),
      pageSize: is.optional(is.equal(pageSize)),
    })
    .require(reply, afterSalesFault);
  // An empty first page with a total of 3 contradicts itself. A later page may be empty here;
  // createAfterSalesHistory decides, from the records it already holds, whether that is an error.
  const isLacking = page === 1 && total > 0 && items.length === 0;
  if (total < items.length || isLacking || !haveDistinctIds(items)) throw afterSalesFault();
  return { items, total, page, pageSize };
}
