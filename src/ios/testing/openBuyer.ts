/*
 * Builds the purchase session directly, with no provider rendered. The state is marked connected
 * and has entered the account before `createBuyer` gets it, and the lock and the buyer share one
 * `capture`.
 */
import type { ApiRequest } from '../../core/request/apiClient';
import { type BuyerInputs, createBuyer } from '../store/provider/buyer';
import { createProviderState } from '../store/provider/providerState';
import { createPurchaseLock } from '../store/provider/purchaseLock';
import { connectStore } from './connectStore';

/** The provider's session after its start, with a production policy that allows everything. */
export async function openBuyer(
  userId: string,
  token: string,
  request: ApiRequest,
  more?: Partial<BuyerInputs>,
) {
  const state = createProviderState();
  // The check that it hands out never throws, so no step ever counts as outdated. A caller can
  // replace the buyer's `capture` through `more`, but the lock keeps this one.
  const capture = () => () => {};
  const applePurchasePolicy = {
    version: 1,
    storeEnvironment: 'production',
    walletEnvironment: 'production',
    newPurchasesEnabled: true,
    originalReconciliationEnabled: true,
  };
  state.change({ connected: true });
  await state.enterAccount(userId, () => true);
  return createBuyer({
    userId,
    token,
    request,
    state,
    capture,
    store: connectStore(),
    run: createPurchaseLock(capture),
    noteForeground: () => () => true,
    fetchWalletPolicy: async () => ({ userId, applePurchasePolicy }),
    ...more,
  });
}
