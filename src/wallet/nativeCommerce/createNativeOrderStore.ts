/*
 * Stores the order journals and gives each operation exclusive use of one product's journal.
 * `withOrder` checks the session, takes the lock, finds the journal and passes it on as a
 * `HeldOrder`, or passes null along with a function that stores a first one. A held order merges
 * changes into its journal through `write`, and `restore` looks up the original on the server and
 * writes down the ids. A held order is meant for use inside its operation, as the lock covers no
 * more than that.
 */
import { exclusive } from '../../core/journal/exclusive';
import { createJournalRecord } from '../../core/journal/journalRecord';
import type { TextStorage } from '../../core/session/sessionStorage';
import type { OriginalOrderBinding, OriginalOrderRecovery } from '../orders/originalOrderRecovery';
import { NativeCommerceError } from './nativeCommerceError';
import { type NativeCommerceProduct, nativeCommerceProduct, payeeTypeOf } from './nativeCommerceQuote';
import { type NativeCommerceResult, orderResult } from './nativeCommerceResult';
import {
  legacyNativeCommerceStorageKey,
  nativeCommerceStorageKey,
  type NativeOrderJournal,
  readNativeOrderJournal,
  sameNativeCommerceProduct,
} from './nativeOrderJournal';

/** A product's journal, while its lock is held. */
export interface HeldOrder {
  /** The journal as it was last stored. */
  readonly journal: NativeOrderJournal;
  write: (change: Partial<NativeOrderJournal>) => Promise<void>;
  /** Asks the server for the original, and notes the ids that it shows. */
  restore: () => Promise<NativeCommerceResult>;
}

type CreateJournal = (journal: NativeOrderJournal) => Promise<HeldOrder>;

interface StoreContext {
  accountId: string;
  token: string;
  storage: TextStorage;
  recovery: OriginalOrderRecovery;
  check: () => void;
}

/**
 * Ids that are still null are left out. After a lost reply the lookup therefore rests on the
 * idempotency key and the quote's terms, and once ids are known it names them too.
 */
export function originalOrderBinding(journal: NativeOrderJournal): OriginalOrderBinding {
  const { quote, idempotencyKey, orderId, paymentOrderId } = journal;
  return {
    idempotencyKey,
    subjectType: quote.productType,
    subjectId: quote.productId,
    clientPlatform: 'android',
    ...(quote.communityId !== undefined && { communityId: quote.communityId }),
    expectedPaidMinor: quote.expectedAmountMinor,
    expectedPayeeType: payeeTypeOf(quote),
    ...(orderId !== null && { knownBusinessOrderId: orderId }),
    ...(paymentOrderId !== null && { knownPaymentOrderId: paymentOrderId }),
  };
}

/** The order journals of one account, each open to one operation at a time. */
export function createNativeOrderStore({ accountId, token, storage, recovery, check }: StoreContext) {
  const recordAt = (key: string) => createJournalRecord({ storage, key, check, unsaved: null });
  // With `strict` false, another product's journal under the key is returned instead of refused,
  // which `find` needs for the old key.
  const read = async (key: string, product: NativeCommerceProduct, strict: boolean) =>
    readNativeOrderJournal(await recordAt(key).read(), accountId, token, product, strict);

  /** A plan that an older version of the app ordered is worked on under its old key, and never moved. */
  async function find(key: string, product: NativeCommerceProduct) {
    const journal = await read(key, product, true);
    if (product.productType !== 'community_plan') return { key, journal };
    const oldKey = legacyNativeCommerceStorageKey(accountId, product);
    const old = await read(oldKey, product, false);
    // The old key doesn't contain the product type, so a course with the same id may lie there. It
    // isn't this plan's order and is left alone.
    if (!old || !sameNativeCommerceProduct(old.quote, product)) return { key, journal };
    // Two journals may stand for two orders, so neither is picked.
    if (journal) throw new NativeCommerceError('存在冲突的原请求，请先处理原请求，不会重新下单');
    return { key: oldKey, journal: old };
  }

  function hold(key: string, stored: NativeOrderJournal): HeldOrder {
    let journal = stored;

    async function write(change: Partial<NativeOrderJournal>): Promise<void> {
      // A field given as undefined would replace the stored one and drop out of the JSON, so a
      // change should leave out what stays the same.
      const next = { ...journal, ...change };
      await recordAt(key).write(JSON.stringify(next));
      // Set only after storage took the text; if the write throws, `journal` still shows what was
      // last stored.
      journal = next;
    }

    async function restore(): Promise<NativeCommerceResult> {
      check();
      const original = await recovery.lookup(originalOrderBinding(journal));
      check();
      if (!original.business) return orderResult(journal.quote, null);
      const { business, commercePayment, payment } = original;
      // While no id is stored, the reply's id is compared with itself and passes. From then on the
      // id is fixed, and another one throws before anything is written.
      if (commercePayment.id !== (journal.commercePaymentId ?? commercePayment.id)) {
        throw new NativeCommerceError('原订单的付款记录不一致，请保留记录并联系客服');
      }
      // When the reply has no payment, the stored `paymentOrderId` stays as it was.
      await write({
        orderId: business.id,
        commercePaymentId: commercePayment.id,
        ...(payment && { paymentOrderId: payment.id }),
      });
      // A paid order whose payment is missing or unsettled doesn't count as bought; undefined then
      // lets `orderResult` fall back to its default origin.
      const isBought = business.status === 'paid' && payment?.status === 'settled';
      return orderResult(journal.quote, business, payment, isBought ? 'already_purchased' : undefined);
    }

    return {
      // Being a getter, it shows the result of each `write`; a plain property would stay at the
      // first journal.
      get journal() {
        return journal;
      },
      write,
      restore,
    };
  }

  return {
    /** Runs an operation on the product's journal, or on none. A second one meanwhile is refused. */
    async withOrder<T>(
      asked: NativeCommerceProduct,
      operation: (held: HeldOrder | null, create: CreateJournal) => Promise<T>,
    ): Promise<T> {
      check();
      const product = nativeCommerceProduct(asked);
      // The lock is on this key even when the journal turns out to lie under the old one, so both
      // places share one lock.
      const primaryKey = nativeCommerceStorageKey(accountId, product);
      const busy = () => new NativeCommerceError('正在核对原订单，请勿重复操作');
      return exclusive({ storage, space: 'app order', key: primaryKey }, busy, async () => {
        const { key, journal } = await find(primaryKey, product);
        return operation(journal && hold(key, journal), async (fresh) => {
          // `create` is for the case that `find` came back empty, and `key` is then the primary
          // key.
          await recordAt(key).write(JSON.stringify(fresh));
          return hold(key, fresh);
        });
      });
    },
  };
}
