import { isRecord, isSafeInteger, type JsonRecord } from '../../core/json';
import { UserInputError } from '../../core/messages/inputErrors';

export type AndroidListReply = unknown[] | (JsonRecord & { items: unknown[]; total: number });

/** The reply itself, a bare list or a page. Whether it is the page asked for is the caller's to check. */
export function validateAndroidListPage(reply: unknown, page = 1): AndroidListReply {
  if (Array.isArray(reply)) return reply;
  if (isRecord(reply) && Array.isArray(reply.items)) {
    const { items, total } = reply;
    const isLacking = page === 1 && total !== 0 && items.length === 0;
    if (isSafeInteger(total, items.length) && !isLacking) return reply as AndroidListReply;
  }
  throw new UserInputError('内容信息暂不完整，请重新加载');
}
