/*
 * Keeps one plan purchase record per API address, account and community in secure storage. Reading
 * and writing pass the same shape check, which ties the record to its scope and fixes the order in
 * which it can grow: an order before a product, a product before a checkout. Saving writes, reads
 * back and compares, while a map shared by the journals of this run remembers the last text, so
 * that a later read notices a lost or changed record.
 */
import { API_URL } from '../../../core/api';
import { isUuidText } from '../../../core/ids';
import { dottedCodePoints } from '../../../core/journal/keySpellings';
import { isSameJsonText } from '../../../core/json';
import { securePaymentStorage as storage } from '../../../core/session/sessionStorage';
import { type Checked, is } from '../../../core/shape';
import { untilRestart } from '../../../platform/untilRestart';
import type { PlanScope } from '../planConnection';
import { CommunityPlanPurchaseError, demand, refusal } from './CommunityPlanPurchaseError';
import { isExactOrderPrice, productId, productKind } from './planPrices';

const MAX_LENGTH = 4096;

const checkout = is.record({
  version: is.equal(1),
  planSnapshot: is.text(0, 2048),
  paymentId: isUuidText,
  money: isExactOrderPrice,
  typeIOS: productKind,
  displayPrice: is.filled(256),
});
export type PlanCheckout = Checked<typeof checkout>;

/**
 * The prefix `ios-plan-` has nine characters, so `slice(9)` leaves the part that must be a UUID.
 * The last two conditions refuse a product without an order and a checkout without a product.
 */
const originalOf = ({ accountId, communityId }: PlanScope) =>
  is
    .record({
      version: is.equal(1),
      api: is.equal<string>(API_URL),
      accountId: is.equal(accountId),
      communityId: is.equal(communityId),
      planId: isUuidText,
      idempotencyKey: is.matching(/^ios-plan-/i).where((key) => isUuidText(key.slice(9))),
      orderId: is.nullable(isUuidText),
      productId: is.nullable(productId),
      checkout: is.optional(checkout),
    })
    .where((record) => record.productId === null || record.orderId !== null)
    .where((record) => !record.checkout || record.productId !== null);
export type PlanPurchaseOriginal = Checked<typeof originalOf>;

/** What this run of the app last wrote under each key. A read that disagrees with it isn't trusted. */
const written = untilRestart(new Map<string, string>());

/** The one purchase in the App Store that an account ever starts for a community on this phone. It's never removed. */
export function planJournal(scope: PlanScope) {
  // Ids that differ only in case lead to the same key, so they can't give one account and
  // community two records.
  const parts = [API_URL, scope.accountId.toLowerCase(), scope.communityId.toLowerCase()];
  const key = `ztv_ios_plan_v1_${parts.map(dottedCodePoints).join('_')}`;
  const original = originalOf(scope);

  async function inStorage<T>(step: () => Promise<T>): Promise<T> {
    try {
      return await step();
    } catch (error) {
      throw error instanceof CommunityPlanPurchaseError ? error : new CommunityPlanPurchaseError('stored');
    }
  }

  const readLocal = () =>
    inStorage(async () => {
      const text = await storage.read(key);
      // Without an entry, as after a restart, any stored text gets past this line. With one, even
      // a missing record (null) is a disagreement.
      demand(!written.has(key) || written.get(key) === text, 'stored');
      if (text === null) return null;
      demand(text.length <= MAX_LENGTH, 'stored');
      return original.require(JSON.parse(text), refusal('stored'));
    });

  return {
    lock: { space: 'plan purchases', key },
    readLocal,

    /** Refuses a record that couldn't be read again. `check` throws once the operation may not go on. */
    save: (record: PlanPurchaseOriginal, check: () => void) =>
      inStorage(async () => {
        check();
        const checked = original.require(record, refusal('stored'));
        const text = JSON.stringify(checked);
        demand(text.length <= MAX_LENGTH, 'stored');
        // Noted before the write: if the write fails halfway, a later read passes only when the
        // storage holds this very text.
        written.set(key, text);
        await storage.write(key, text);
        // The operation may have ended during the wait, so `check` runs again after each storage
        // call.
        check();
        const readBack = await storage.read(key);
        check();
        demand(readBack === text, 'stored');
        return checked;
      }),

    async requireStored(expected: PlanPurchaseOriginal, active: () => void): Promise<void> {
      const stored = await readLocal();
      active();
      demand(isSameJsonText(stored, expected), 'stored');
    },
  };
}
