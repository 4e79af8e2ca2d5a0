import { API_URL } from '../../core/api';
import { ensure } from '../../core/ensure';
import { queued } from '../../core/journal/exclusive';
import { keySlug } from '../../core/journal/keySpellings';
import { recordOf } from '../../core/json';
import { accountScopedKey, securePaymentStorage as storage } from '../../core/session/sessionStorage';

export interface BusinessActionSlot {
  /** The stored JSON, unchecked; null for an empty slot. */
  read: () => Promise<unknown>;
  write: (record: object) => Promise<void>;
}

/** One record of an account. A pending one gives way only to another pending one, or to its own receipt. */
export function businessActionStorage(accountId: string, slotName: string): BusinessActionSlot {
  const key = accountScopedKey(`business_action_${keySlug(API_URL + slotName)}`, accountId);
  const lock = { storage, space: 'business actions', key };

  async function read(): Promise<unknown> {
    const text = await storage.read(key);
    return text ? JSON.parse(text) : null;
  }

  return {
    read: () => queued(lock, read),
    write: (record) =>
      queued(lock, async () => {
        const stored = recordOf(await read());
        const { pending, receiptId } = recordOf(record);
        const settles = Boolean(stored.receiptId) && receiptId === stored.receiptId;
        ensure(stored.pending !== true || pending === true || settles, '原提交尚未确认，草稿已保留');
        await storage.write(key, JSON.stringify(record));
      }),
  };
}

/** The very object that Android's redemption journal has, because the journal's locks hang on it. */
export const redemptionOperationStorage = storage;
