/*
 * Adapts the store provider and the App Store's product list to the few operations that a plan
 * purchase needs. `state` describes the present without throwing, while the operations refuse with
 * 'retired' once `current` is false or the provider is gone. Context is looked up again at each
 * call, so a port can outlive a render.
 */
import { appStore } from '../../../platform/appStore';
import type { StoreProduct } from '../../../platform/ports';
import type { PendingStorePurchase } from '../../store/pendingPurchase';
import type {
  CommunityPlanRecovery,
  StorePurchaseContext,
  StorePurchaseRequest,
} from '../../store/storePurchases';
import { demand } from './CommunityPlanPurchaseError';
import { iosCommunityPlanPurchaseEnabled } from './releaseGate';

/** What the purchase of a plan needs of the store. */
export interface PlanStorePort {
  state: () => {
    mode: 'community-plan' | 'disabled';
    ownerUserId: string;
    connected: boolean;
    pending: PendingStorePurchase | null;
  };
  loadProduct: (productId: string) => Promise<StoreProduct | null>;
  startPurchase: (request: StorePurchaseRequest) => Promise<void>;
  continueOriginal?: (request: StorePurchaseRequest) => Promise<void>;
  recoverOriginal?: (request: CommunityPlanRecovery & { kind: 'commerce' }) => Promise<void>;
}

/** The port over the store's provider. `context` answers that of the latest render. */
export function planStorePort(
  context: () => StorePurchaseContext | null,
  current: () => boolean,
): PlanStorePort {
  function provider(): StorePurchaseContext {
    const store = context();
    demand(current() && store, 'retired');
    return store;
  }

  return {
    // Without a context this reports no owner, no connection and nothing pending.
    state: () => ({
      mode: iosCommunityPlanPurchaseEnabled() ? 'community-plan' : 'disabled',
      ownerUserId: context()?.ownerUserId ?? '',
      connected: context()?.connected === true,
      pending: context()?.getPending() ?? null,
    }),
    async loadProduct(productId) {
      demand(current(), 'retired');
      const products = await appStore.products([productId], 'in-app');
      // Asked again because the port may have been retired while the products were loading.
      demand(current(), 'retired');
      // No match gives null, and so do two: an ambiguous product is not chosen from.
      const [product = null, twin] = products.filter(
        ({ id, platform }) => id === productId && platform === 'ios',
      );
      return twin ? null : product;
    },
    // Being async, it turns a refusal from `provider()` into a rejected promise.
    startPurchase: async (request) => provider().startPurchase(request),
    ...(context() && {
      // Present only if a context existed when the port was made; spreading null adds nothing.
      continueOriginal: async (request) => provider().continueOriginalCommunityPlan(request),
    }),
    // Drops `kind`, which the provider's request doesn't take here.
    async recoverOriginal({ kind: _, ...request }) {
      demand(request.appleAccountToken, 'retired');
      return provider().recoverOriginalCommunityPlan(request);
    },
  };
}
