import { idOf } from '../ids';
import { addToWorld } from '../world';
import type { STORE_PACKS } from './appStore';

export interface ApplePurchase {
  id: string;
  userId: string;
  idempotencyKey: string;
  pack: (typeof STORE_PACKS)[number];
  createdAt: string;
  /** The store's transaction, once the app has handed it in. */
  payment: { transactionId: string; environment: 'production' | 'sandbox'; postedAt: string } | null;
  reversed: boolean;
}

const createApplePurchases = () => ({
  all: [] as ApplePurchase[],
  permissions: { canCreateNewPurchase: true, canReconcileOriginal: true },
  /** A test purchase entitles to this. */
  reviewResourceId: idOf('review resource'),
});

declare module '../world' {
  interface World {
    applePurchases: ReturnType<typeof createApplePurchases>;
  }
}

addToWorld('applePurchases', createApplePurchases);
