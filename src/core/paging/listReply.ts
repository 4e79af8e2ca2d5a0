import { isRecord, isSafeInteger, type JsonRecord } from '../json';
import { UserInputError } from '../messages/inputErrors';
import { isFilledText } from '../text';

/** What a list endpoint answers: a bare list, or a page with whatever else the server sent in it. */
export type ListReply<Item = unknown> = Item[] | (JsonRecord & { items: Item[] });

export const isListReply = (reply: unknown): reply is ListReply =>
  Array.isArray(reply) || (isRecord(reply) && Array.isArray(reply.items));

/** The same reply with its items read. */
export function withItems<Item>(reply: ListReply, read: (items: unknown[]) => Item[]): ListReply<Item> {
  return Array.isArray(reply) ? read(reply) : { ...reply, items: read(reply.items) };
}

/**
 * The reply with its entries read, and those left out that `read` can't make sense of. One without an `id` of
 * its own fails the whole reply. Whether it is the page asked for is for the paged list to check.
 */
export function readEntries(reply: unknown, read: (entry: JsonRecord & { id: string }) => unknown): unknown {
  if (!isListReply(reply)) return reply;
  return withItems(reply, (entries) =>
    entries.map((entry) => readEntry(entry, read)).filter((entry) => entry !== null),
  );
}

function readEntry(entry: unknown, read: Parameters<typeof readEntries>[1]): unknown {
  if (!isRecord(entry) || !isFilledText(entry.id)) throw new Error('列表内容未能正确读取，请重试');
  return read({ ...entry, id: entry.id });
}

/** The reply itself, a bare list or a page. Whether it is the page asked for is the caller's to check. */
export function validateAndroidListPage(
  reply: unknown,
  page = 1,
): unknown[] | (JsonRecord & { items: unknown[]; total: number }) {
  if (Array.isArray(reply)) return reply;
  if (isRecord(reply) && Array.isArray(reply.items)) {
    const { items, total } = reply;
    const isLacking = page === 1 && total !== 0 && items.length === 0;
    if (isSafeInteger(total, items.length) && !isLacking)
      return reply as ReturnType<typeof validateAndroidListPage>;
  }
  throw new UserInputError('内容信息暂不完整，请重新加载');
}
