// Android's community home asks for the store too, so this file mustn't load the provider.
import { createContext, useContext } from 'react';

import type { StorePurchaseContext } from './storePurchases';

export const StorePurchases = createContext<StorePurchaseContext | null>(null);

export const useOptionalStorePurchases = () => useContext(StorePurchases);

export function useStorePurchases(): StorePurchaseContext {
  const store = useOptionalStorePurchases();
  if (!store) throw new Error('useStorePurchases 必须在 StorePurchaseProvider 内使用');
  return store;
}

export function useIOSLedgerRevision(userId: string): number {
  const store = useOptionalStorePurchases();
  return store?.ownerUserId === userId ? store.iosLedgerRevision : 0;
}
