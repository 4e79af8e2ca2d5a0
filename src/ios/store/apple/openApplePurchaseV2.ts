/*
 * Connects the checkout flow to the app's API client, payment storage and native store. The user
 * id and token are noted once, when the flow is opened, and capture compares them with the owner's
 * present ones, so a flow outlives neither a change of account nor a new token. The other ports
 * call owner() at the time of use and so reach the current store and connection.
 */
import { API_URL, apiRequest, notifySessionExpiredFromExternal } from '../../../core/api';
import { uuid } from '../../../core/ids';
import { scopedRequest } from '../../../core/request/scopedRequest';
import { securePaymentStorage } from '../../../core/session/sessionStorage';
import { isFilledText } from '../../../core/text';
import type { AppStore, StoreTransaction } from '../../../platform/ports';
import { shutPaths } from '../../../platform/shutPaths';
import { type Check, isStoreUuid } from '../storeValues';
import { applePurchaseV2Context, applePurchaseV2Runtime, ensure, isCheckoutPath } from './checkoutContext';
import { createApplePurchaseV2Journal } from './checkoutJournal';
import { type ApplePurchaseV2Flow, createApplePurchaseV2Flow } from './createApplePurchaseV2Flow';
import type { ApplePurchaseV2Ports } from './flowCore';

export interface CheckoutOwner extends Pick<
  ApplePurchaseV2Ports,
  'capture' | 'assertNoLegacyPending' | 'onPosted'
> {
  token: string;
  userId: string;
  connected: boolean;
  native: AppStore;
}

/** All that the store still knows. An unfinished transaction takes the place of its older report. */
async function originals(store: AppStore): Promise<StoreTransaction[]> {
  // The order matters: a Map keeps the last value set for a key, so the unfinished list has to
  // come second to win over an available report with the same id and product.
  const reports = (await Promise.all([store.available(true), store.unfinished()])).flat();
  return [...new Map(reports.map((one) => [`${one.id}:${one.productId}`, one])).values()];
}

/** Binds a checkout to this phone and to the owner's present session; null where it may not run. */
export function openApplePurchaseV2(owner: () => CheckoutOwner): ApplePurchaseV2Flow | null {
  const { token, userId } = owner();
  const { platform, appEnvironment } = shutPaths.modes();
  if (!applePurchaseV2Runtime(platform, API_URL, 'production', appEnvironment) || !isStoreUuid(userId))
    return null;
  const context = applePurchaseV2Context(userId, API_URL);
  // Comparing the token as well as the user means that signing in again to the same account also
  // ends this flow's checks.
  const assertOwner = () => ensure(owner().userId === userId && owner().token === token);
  const onSessionExpired = () => notifySessionExpiredFromExternal();

  return createApplePurchaseV2Flow({
    context,
    journal: createApplePurchaseV2Journal(context, securePaymentStorage),
    capture(): Check {
      assertOwner();
      const check = owner().capture();
      // Identity is tested before the owner's own check, each time the returned check is called.
      return () => {
        assertOwner();
        check();
      };
    },
    async request(path, options, check) {
      // Throws before the token is handed on if the path lies outside the checkout's routes.
      ensure(isCheckoutPath(path));
      // Uses the token noted at opening. With retryCount 0 no automatic repeat is asked for, and
      // an unanswered request is left to a lookup of the original checkout.
      const rules = { request: apiRequest, token, check, onSessionExpired, failureFirst: true };
      return scopedRequest(rules, { retryCount: 0 })(path, options);
    },
    nextKey: () => `mobile-apple-v2-${uuid()}`,
    assertNoLegacyPending: (check) => owner().assertNoLegacyPending(check),
    connected: () => owner().connected,
    // A product without a price text is dropped, so its pack gets no price from it and can't be
    // bought.
    loadProducts: async (ids) =>
      (await owner().native.products(ids, 'in-app')).filter(({ displayPrice }) => isFilledText(displayPrice)),
    requestPurchase: (order) => owner().native.request({ ...order, type: 'in-app' }),
    availablePurchases: () => originals(owner().native),
    finishPurchase: (transaction) => owner().native.finish(transaction, true),
    onPosted: (intent) => owner().onPosted(intent),
  });
}
