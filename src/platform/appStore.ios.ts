import * as kit from 'expo-iap';

import type { AppStore, StoreTransaction } from './ports';

const isFromKit = (transaction: StoreTransaction): transaction is kit.Purchase =>
  'purchaseState' in transaction;

export const appStore: AppStore = {
  connect(listener) {
    let open = true;
    const subscriptions = [
      kit.purchaseUpdatedListener(listener.onPurchase),
      kit.purchaseErrorListener(listener.onPurchaseError),
    ];
    kit.initConnection().then(
      (connected) => open && listener.onConnection(connected),
      (error: unknown) => open && listener.onError(error),
    );
    return () => {
      open = false;
      for (const subscription of subscriptions) subscription.remove();
      kit.endConnection().catch(() => {});
    };
  },
  products: async (skus, type) => (await kit.fetchProducts({ skus, type })) ?? [],
  async request({ productId, type, appAccountToken, obfuscatedAccountId }) {
    const apple = { sku: productId, appAccountToken, andDangerouslyFinishTransactionAutomatically: false };
    const google = { skus: [productId], obfuscatedAccountId };
    await kit.requestPurchase({ request: { apple, google }, type });
  },
  async finish(purchase, isConsumable) {
    if (!isFromKit(purchase)) throw new Error('The store has reported no such transaction.');
    await kit.finishTransaction({ purchase, isConsumable });
  },
  available: (includeInactive) => kit.getAvailablePurchases({ onlyIncludeActiveItemsIOS: !includeInactive }),
  unfinished: () => kit.getPendingTransactionsIOS(),
};
