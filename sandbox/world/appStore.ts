import { randomUUID } from 'node:crypto';

import type { StoreOrder, StoreProduct, StoreTransaction } from '../../src/platform/ports';
import { idOf } from '../ids';
import { addToWorld } from '../world';

/** What a member does at the store's sheet, and how the store then reports it. */
export const STORE_DECISIONS = [
  'buy',
  'cancel',
  'leave pending',
  'deliver twice',
  'deliver after a restart',
] as const;
export type StoreDecision = (typeof STORE_DECISIONS)[number];

export interface StoreAnswer {
  deliveries: StoreTransaction[];
  errorCode?: string;
}

export interface Sheet {
  id: string;
  order: StoreOrder;
  product: StoreProduct;
  decision: StoreDecision | null;
  charged: boolean;
  answer: Promise<StoreAnswer>;
  close: (answer: StoreAnswer) => void;
}

export const STORE_PACKS = [6, 30, 68, 128].map((yuan) => ({
  packId: idOf(`store pack ${yuan}`),
  name: `${yuan * 70} 钻`,
  productId: `com.zentrova.community.diamonds.${yuan}`,
  priceMinor: yuan * 100,
  diamondAmount: yuan * 70,
}));

export const storeProduct = (id: string, title: string, priceMinor: number): StoreProduct => ({
  id,
  title,
  price: priceMinor / 100,
  displayPrice: `¥${(priceMinor / 100).toFixed(2)}`,
  currency: 'CNY',
});

/** The store's side of every in-app purchase. Like the real one, it charges as often as it's asked to. */
function createAppStore() {
  const store = {
    products: STORE_PACKS.map(({ productId, name, priceMinor }) => storeProduct(productId, name, priceMinor)),
    environment: 'Production' as 'Production' | 'Sandbox',
    sheets: [] as Sheet[],
    /** One for each time that money was taken. */
    charges: [] as { transaction: StoreTransaction; finished: boolean }[],
    /** What the next members do, in turn; without an entry they wait for `decide`. */
    next: [] as StoreDecision[],

    open(order: StoreOrder, product: StoreProduct): Sheet {
      let close: Sheet['close'] = () => {};
      const answer = new Promise<StoreAnswer>((resolve) => (close = resolve));
      const sheet: Sheet = {
        id: randomUUID(),
        order,
        product,
        decision: null,
        charged: false,
        answer,
        close,
      };
      store.sheets.unshift(sheet);
      const decision = store.next.shift();
      if (decision) store.decide(sheet, decision);
      return sheet;
    },

    decide(sheet: Sheet, decision: StoreDecision): void {
      if (sheet.decision) return;
      sheet.decision = decision;
      if (decision === 'cancel') return sheet.close({ deliveries: [], errorCode: 'user-cancelled' });
      if (decision === 'leave pending') return sheet.close({ deliveries: [], errorCode: 'deferred-payment' });
      const paid = store.charge(sheet);
      if (decision === 'deliver after a restart') return;
      sheet.close({ deliveries: decision === 'deliver twice' ? [paid, paid] : [paid] });
    },

    /** Takes the money, also for a purchase that was left pending. */
    charge(sheet: Sheet): StoreTransaction {
      const id = String(2_000_000_001 + store.charges.length);
      const transaction = {
        id,
        transactionId: id,
        productId: sheet.order.productId,
        purchaseToken: `signed.${randomUUID()}`,
        // The App Store hands a UUID back in upper case.
        appAccountToken: sheet.order.appAccountToken?.toUpperCase(),
        obfuscatedAccountIdAndroid: sheet.order.obfuscatedAccountId,
        environmentIOS: store.environment,
      };
      sheet.charged = true;
      store.charges.push({ transaction, finished: false });
      return transaction;
    },

    /** The transaction that the store signed with this text. */
    verify: (signed: unknown) =>
      store.charges.find(({ transaction }) => transaction.purchaseToken === signed)?.transaction,
  };
  return store;
}

declare module '../world' {
  interface World {
    appStore: ReturnType<typeof createAppStore>;
  }
}

addToWorld('appStore', createAppStore);
