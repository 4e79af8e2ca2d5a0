import { haveDistinctIds } from '../../../core/areDistinct';
import { ensure } from '../../../core/ensure';
import { readFinancial, type IsCurrent } from '../../../core/finance/financialRequest';
import { countValue, record } from '../../../core/finance/financialValues';
import { PAGE_SIZE } from '../../../core/paging/pages';
import { checkedMerchantRefund, type OwnerQueueRefund } from './ownerQueueRefund';
import type { FinanceScope } from '../financeScope';

const SEARCHED_PAGES = 20;

export function readRefundPage(value: unknown, page: number) {
  const reply = record(value);
  ensure(
    Array.isArray(reply.items) && reply.page === page && reply.pageSize === PAGE_SIZE,
    '退款待办页码尚未确认，请重新读取',
  );
  const items = reply.items.map(checkedMerchantRefund);
  const total = countValue(reply.total);
  ensure(
    items.length <= Math.min(total, PAGE_SIZE) &&
      haveDistinctIds(items) &&
      items.every(({ status }) => status === 'owner_review'),
    '退款待办记录尚未确认，请重新读取',
  );
  return { items, page, pageSize: PAGE_SIZE, total };
}

export function loadMerchantRefundPage(
  scope: FinanceScope,
  page: number,
  signal: AbortSignal,
  isCurrent: IsCurrent,
) {
  const path = `/refunds/owner-queue/page?communityId=${encodeURIComponent(scope.communityId)}&page=${page}&pageSize=${PAGE_SIZE}`;
  return readFinancial(scope, 'finance', path, signal, (reply) => readRefundPage(reply, page), isCurrent);
}

/** Null only when the whole queue was read without it. */
export async function findMerchantRefund(
  scope: FinanceScope,
  refundId: string,
  signal: AbortSignal,
  isCurrent: IsCurrent,
): Promise<OwnerQueueRefund | null> {
  const seen = new Set<string>();
  for (let page = 1; page <= SEARCHED_PAGES; page += 1) {
    const { items, total } = await loadMerchantRefundPage(scope, page, signal, isCurrent);
    for (const refund of items) {
      ensure(!seen.has(refund.id), '退款待办已变化，请重新读取');
      if (refund.id === refundId) return refund;
      seen.add(refund.id);
    }
    if (seen.size >= total || items.length === 0) return null;
  }
  throw new Error('本次仅核对前200条待办，未找到原申请；请保留资料联系支持');
}
