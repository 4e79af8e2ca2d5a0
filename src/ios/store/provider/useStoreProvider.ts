/*
 * Joins the native store connection, the signed-in account and the pending purchase into the
 * context that screens buy through. The provider state lives as long as the component, while the
 * buyer is rebuilt when the session's capture function changes. Store events look up the newest
 * buyer and checkout flow at the moment they arrive. Two effects follow the account: one loads its
 * stored record, the other confirms a payment that the store still holds once it is connected.
 */
import { useEffect, useMemo, useState } from 'react';

import { apiRequest } from '../../../core/api';
import { useIOSActivityLease } from '../../../core/currentness/useIOSActivityLease';
import { useScoped } from '../../../core/currentness/useScoped';
import { useViewState } from '../../../core/useController';
import { useLatest } from '../../../navigation/useLatest';
import { appStore } from '../../../platform/appStore';
import { ensure } from '../apple/checkoutContext';
import { useApplePurchaseV2 } from '../apple/useApplePurchaseV2';
import type { StorePurchaseContext, StorePurchaseRequest } from '../storePurchases';
import { type Buyer, createBuyer } from './buyer';
import { continueOriginalCommunityPlan, recoverOriginalCommunityPlan } from './communityPlans';
import { assertNoLegacyApplePurchaseRecords } from './pendingStorage';
import { prepareProductionCheckout, refreshProductionPolicy } from './production/productionCheckout';
import { lookupProductionRequest, queryProductionOriginal } from './production/productionLookups';
import { createProviderState } from './providerState';
import { retryPending } from './retryPending';
import { startPurchase } from './startPurchase';
import { confirmHeldPurchase, handlePurchaseError, handlePurchaseSuccess } from './storeEvents';
import { useIOSPurchaseOperation, useIOSPurchaseSession } from './useIOSPurchaseSession';

/**
 * Binds the operations to one buyer. A screen that keeps an old context therefore acts under the
 * session it was made for, whose check throws once that session has passed.
 */
const operationsOf = (buyer: Buyer) =>
  ({
    ownerUserId: buyer.userId,
    getPending: buyer.current,
    startPurchase: (request: StorePurchaseRequest) => startPurchase(buyer, request),
    retryPending: () => retryPending(buyer),
    // Shows a notice and clears the last completed purchase; the store isn't asked for anything.
    async restoreOwnedPurchases() {
      buyer.show({
        lastCompleted: null,
        message: '恢复购买目前仅用于 App Store 课程和期限订阅',
        tone: 'wait',
      });
    },
    continueOriginalCommunityPlan: (request) => continueOriginalCommunityPlan(buyer, request),
    recoverOriginalCommunityPlan: () => recoverOriginalCommunityPlan(buyer),
    productionPolicy: null,
    refreshProductionPolicy: () => refreshProductionPolicy(buyer),
    prepareProductionCheckout: () => prepareProductionCheckout(buyer),
    lookupProductionRequest: (request) => lookupProductionRequest(buyer, request),
    queryProductionOriginal: () => queryProductionOriginal(buyer),
  }) satisfies Partial<StorePurchaseContext>;

/** Connects to the store, and follows the account's purchases for as long as the provider is there. */
export function useStoreProvider(userId: string, token: string) {
  // Passed as an initializer, so the state is created once and survives a change of account;
  // enterAccount below moves it to the new one.
  const [state] = useState(createProviderState);
  const { connected, pending, lastCompleted, iosLedgerRevision, message, tone } = useViewState(state);
  const capture = useIOSPurchaseSession(userId, token);
  const run = useIOSPurchaseOperation(capture);
  const lease = useIOSActivityLease();
  const latestLease = useLatest(lease);
  const buyer = useScoped([capture], () => {
    // Reads the lease at the time of the call and hands back that lease's own isCurrent, so the
    // caller can ask later about the same lease and not about a newer one.
    const noteForeground = () => latestLease.current.isCurrent;
    return createBuyer({
      userId,
      token,
      state,
      store: appStore,
      request: apiRequest,
      capture,
      run,
      noteForeground,
    });
  });

  const flow = useApplePurchaseV2({
    token,
    userId,
    connected,
    active: lease.active,
    activityGeneration: lease.generation,
    native: appStore,
    // Stricter than the buyer's own check: besides the session, the activity lease of this render
    // must still be current.
    capture() {
      const assert = capture();
      return () => {
        assert();
        ensure(lease.isCurrent());
      };
    },
    assertNoLegacyPending(check) {
      // A purchase pending in memory stops the checkout at once, before storage is searched for
      // older Apple records of this account.
      ensure(!buyer.current());
      return assertNoLegacyApplePurchaseRecords(userId, check);
    },
    // A posting in another namespace, such as 'account_sandbox', doesn't signal a change of the
    // ledger.
    onPosted: ({ namespace }) => namespace === 'diamond_purchase' && buyer.ledgerChanged(),
  });

  useEffect(() => {
    // Turned off on cleanup, so that a slow load for the previous account can tell that it is out
    // of date.
    let current = true;
    // Storage that can't be read now is asked again by the next purchase.
    state.enterAccount(userId, () => current).catch(() => {});
    return () => void (current = false);
  }, [state, userId]);

  const latest = useLatest({ buyer, flow });
  useEffect(
    () =>
      appStore.connect({
        onConnection: (isUp) => state.change({ connected: isUp }),
        // latest.current is read when the event fires. Using buyer directly would tie the events
        // to the account that was there when the connection was made, as this effect doesn't
        // depend on the buyer.
        onPurchase: (paid) => void handlePurchaseSuccess(latest.current.buyer, latest.current.flow, paid),
        onPurchaseError: (error) => handlePurchaseError(latest.current.buyer, error),
        onError: (error) =>
          latest.current.buyer.sayFailure(error, '应用商店暂时无法连接，请稍后重试', 'read'),
      }),
    [state, latest],
  );

  useEffect(() => {
    // Runs again whenever the connection, the record or the buyer changes. A failure stays silent
    // because the member didn't ask for this attempt, and retryPending remains available.
    if (connected && pending?.ownerUserId === buyer.userId) confirmHeldPurchase(buyer).catch(() => {});
  }, [connected, pending, buyer]);

  const operations = useMemo(() => operationsOf(buyer), [buyer]);
  // The message and tone are returned beside the context and not in it, so a new banner text
  // doesn't create a new context object for the screens.
  const context = useMemo<StorePurchaseContext>(
    () => ({ ...operations, connected, pending, lastCompleted, iosLedgerRevision, applePurchaseV2: flow }),
    [operations, connected, pending, lastCompleted, iosLedgerRevision, flow],
  );
  return { context, message, tone, dismiss: () => state.change({ message: '' }) };
}
