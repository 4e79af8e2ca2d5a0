import { isRecord, type JsonRecord } from '../core/json';
import { isFilledText } from '../core/text';

type Entry = JsonRecord & { id: string };

/**
 * A page, or a bare list, with its entries read; those that `read` can't make sense of are left out. The page
 * itself is for the paged list to check.
 */
export function readEntries(reply: unknown, read: (entry: Entry) => unknown): unknown {
  const readAll = (entries: unknown[]) =>
    entries
      .map((entry) => {
        if (!isRecord(entry) || !isFilledText(entry.id)) {
          throw new Error('列表内容未能正确读取，请重试');
        }
        return read(entry as Entry);
      })
      .filter((entry) => entry !== null);
  if (Array.isArray(reply)) return readAll(reply);
  return isRecord(reply) && Array.isArray(reply.items) ? { ...reply, items: readAll(reply.items) } : reply;
}
