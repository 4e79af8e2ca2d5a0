/*
 * Reads refunds, singly or as the complete list for one order. `recordsForOrder` walks the pages
 * of the member's refunds, passes each entry through `parseRefund`, and filters by order once the
 * number read equals the stated total. It returns a complete answer or throws, so a missing refund
 * can't be mistaken for none.
 */
import { UNKNOWN_STATUS } from '../../core/labels';
import { NonpaymentInputError, refusal } from '../../core/messages/inputErrors';
import { withPageParams } from '../../core/paging/pages';
import { is } from '../../core/shape';
import type { AfterSalesRecord } from '../afterSales/afterSalesRecord';
import { readAndroidCustomerRefundRecord } from '../afterSales/refundRecords';
import { refundReason, refundReply } from './refundValues';

export interface CustomerRefundReceipt extends AfterSalesRecord {
  /**
   * Null when the reply has no decision reason.
   */
  decisionReason: string | null;
}

const PAGE_SIZE = 50;
/**
 * With 50 to a page this covers 1,000 refunds. A member with more gets the error at the end.
 */
const MAX_PAGES = 20;

/** Nothing more can come of it. An owner's rejection isn't final: it may be appealed. */
export const isFinalRefund = ({ status }: CustomerRefundReceipt): boolean =>
  ['succeeded', 'platform_rejected', 'closed'].includes(status);

/** A refund in a status that this build doesn't know confirms no write. */
export const hasKnownStatus = ({ statusLabel }: CustomerRefundReceipt): boolean =>
  statusLabel !== UNKNOWN_STATUS;

export function parseRefund(reply: unknown, accountId: string): CustomerRefundReceipt {
  const { decisionReason = null } = refundReply(reply);
  const record = readAndroidCustomerRefundRecord(reply, accountId);
  // A refund of less than one fen is refused.
  if (record.amountMinor < 1) throw new NonpaymentInputError('原退款申请金额无效，请重新核对');
  return { ...record, decisionReason: decisionReason === null ? null : refundReason(decisionReason) };
}

/** An order's refunds. The server lists only all of a member's, so every page is read before any is trusted. */
export async function recordsForOrder(
  get: (path: string) => Promise<unknown>,
  accountId: string,
  orderId: string,
): Promise<CustomerRefundReceipt[]> {
  const byId = new Map<string, CustomerRefundReceipt>();
  let firstTotal: number | undefined;
  for (let page = 1; page <= MAX_PAGES; page += 1) {
    const reply = refundReply(await get(withPageParams('/refunds/mine/page', page, PAGE_SIZE)));
    // The first page sets the total. On later pages the least and greatest allowed value are both
    // that number, so a total that changes between reads is refused.
    const { items, total } = is
      .record({
        items: is.list(is.unknown, 0, PAGE_SIZE),
        total: is.integer(firstTotal ?? 0, firstTotal),
        page: is.optional(is.equal(page)),
        pageSize: is.optional(is.equal(PAGE_SIZE)),
      })
      .require(reply, refusal('退款记录分页不完整，请重新查询'));
    firstTotal = total;
    for (const item of items) {
      const refund = parseRefund(item, accountId);
      // A repeated id can mean that the list shifted between two page reads, in which case another
      // refund may have been skipped.
      if (byId.has(refund.id)) throw new NonpaymentInputError('退款记录重复，请重新查询');
      byId.set(refund.id, refund);
    }
    if (byId.size > total) throw new NonpaymentInputError('退款记录总数不一致，请重新查询');
    // Compared before filtering, since the total counts refunds of all orders. A total of 120
    // takes pages of 50, 50 and 20. A total of 0 returns an empty list after the first page.
    if (byId.size === total) return [...byId.values()].filter((refund) => refund.orderId === orderId);
    // An empty page short of the total won't be followed by the rest, so this goes straight to the
    // error.
    if (items.length === 0) break;
  }
  throw new NonpaymentInputError('退款记录尚未全部核对，暂不能提交新申请');
}
