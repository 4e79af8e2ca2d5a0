/*
 * Turns an unchecked reply into a page of titled rows. The page itself is checked first, then each
 * item for an id and for belonging to the community or batch that was asked for. The first failure
 * throws, so a page is never returned in part.
 */
import { ensure } from '../../../core/ensure';
import { isRecord, type JsonRecord, recordOf } from '../../../core/json';
import { labelFor } from '../../../core/labels';
import { is } from '../../../core/shape';
import { textOf } from '../../../core/text';
import type { RecordPage } from '../../recordPage';

export interface InventoryItem {
  id: string;
  title: string;
  detail: string;
}

const CODE_STATUSES = { active: '可使用', redeemed: '已兑换', disabled: '已停用', expired: '已过期' };
const count = is.integer(0);

function batchTexts(item: JsonRecord, communityId: string) {
  const { targetTitle, totalQuantity, activeQuantity, redeemedQuantity } = is
    .record({
      communityId: is.equal(communityId),
      targetTitle: is.string,
      totalQuantity: count,
      activeQuantity: count,
      redeemedQuantity: count,
    })
    .require(item, () => new Error('兑换批次不属于当前社群或数量尚未确认'));
  // The sum may fall short of the total, since codes can also be disabled or expired, but may not
  // exceed it: 2 + 1 of 3 passes, 2 + 1 of 2 throws.
  ensure(activeQuantity + redeemedQuantity <= totalQuantity, '兑换批次数量尚未确认');
  return {
    title: targetTitle,
    detail: `共 ${totalQuantity} 个 · 可用 ${activeQuantity} 个 · 已兑换 ${redeemedQuantity} 个`,
  };
}

function codeTexts(item: JsonRecord, batchId: string) {
  ensure(item.batchId === batchId, '兑换码不属于当前批次');
  return {
    title: labelFor(CODE_STATUSES, item.status, '状态待核对'),
    detail: '此处只核对状态，不展示或复制完整兑换码。',
  };
}

/** A page of a community's batches, or of one batch's codes. The codes themselves are left behind. */
export function redemptionInventoryPage(
  reply: unknown,
  communityId: string,
  batchId?: string,
): RecordPage<InventoryItem> {
  const { items, total, page } = is
    .record({ items: is.list(is.unknown), total: count, page: is.integer(1) })
    .require(reply, () => new Error('兑换码列表未能正确读取'));
  // The page size is read apart from the required fields because it's optional: a missing or
  // non-finite one is left out of the result instead of failing the page.
  const { pageSize } = recordOf(reply);
  return {
    items: items.map((item) => {
      const id = textOf(recordOf(item).id);
      ensure(isRecord(item) && id, '兑换码记录未能确认');
      // An empty `batchId` counts as none, so the items are then read as batches.
      return { id, ...(batchId ? codeTexts(item, batchId) : batchTexts(item, communityId)) };
    }),
    total,
    page,
    ...(typeof pageSize === 'number' && Number.isFinite(pageSize) && { pageSize }),
  };
}
