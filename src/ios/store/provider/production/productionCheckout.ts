/*
 * Checks a diamond purchase against the wallet policy, the stored records and the server, and then
 * submits it to the App Store. The policy is fetched twice, before anything is prepared and again
 * just before the submission. Each fetch raises the policy generation in the buyer's state, so a
 * check made from an earlier policy throws from then on.
 */
import { fault } from '../../../../core/ensure';
import { isFilledText } from '../../../../core/text';
import { type AppleDiamondScope, readIOSProductionWalletAccess } from '../../diamondScopes';
import { type PendingStorePurchase, productionPendingFromResult } from '../../pendingPurchase';
import {
  type ExpectedPurchase,
  readIOSProductionOriginal,
  readIOSProductionPurchase,
} from '../../productionPurchase';
import { assertIOSDiamondPendingPurchase } from '../../purchaseChecks';
import type { StorePurchaseRequest } from '../../storePurchases';
import type { Check } from '../../storeValues';
import { type Buyer, diamondPurchasePath } from '../buyer';
import { holdsUnsettledRecord, pendingPurchaseKey, productionPendingKey } from '../pendingStorage';
import { persistProductionPending } from '../pendingWriters';
import { submitStorePurchase } from '../submitStorePurchase';

const requiresRecovery = fault('IOS_PURCHASE_REQUIRES_RECOVERY');

/**
 * The count goes up before the request is sent, so older checks fail at once, even if this fetch
 * fails. A buyer that can't fetch a policy gets null, which the callers treat as a refusal.
 */
export async function refreshProductionPolicy({ state, userId, fetchWalletPolicy }: Buyer) {
  state.policyGeneration += 1;
  return fetchWalletPolicy ? readIOSProductionWalletAccess(await fetchWalletPolicy(), userId) : null;
}

export async function fetchProductionPurchase(
  buyer: Buyer,
  scope: AppleDiamondScope,
  expected: ExpectedPurchase,
  check: Check,
) {
  const reply = await buyer.get(diamondPurchasePath(expected.id));
  // A reply that arrives after the check has stopped passing is thrown away unread.
  check();
  return readIOSProductionPurchase(reply, scope, expected);
}

/** A fresh policy that sells, with a check that throws once it's outdated or the app has left. */
async function sellingPolicy(buyer: Buyer, isInForeground: () => boolean) {
  const assert = buyer.capture();
  // The refresh raises the count before its first await, so the number noted next is already its
  // own. From 4 it goes to 5, and 5 is noted. Another refresh during the wait makes it 6, and
  // assertCurrent throws.
  const reading = refreshProductionPolicy(buyer);
  const noted = buyer.state.policyGeneration;
  const policy = await reading;
  const assertCurrent = () => {
    assert();
    if (noted !== buyer.state.policyGeneration || !isInForeground())
      throw new Error('IOS_PRODUCTION_POLICY_CHANGED');
  };
  assertCurrent();
  if (!policy?.newPurchasesEnabled) throw new Error('IOS_PRODUCTION_NEW_PURCHASE_DISABLED');
  return { ...policy, assertCurrent };
}

/** An unsettled purchase is settled before a new one starts. */
export async function prepareProductionCheckout(buyer: Buyer) {
  const { userId } = buyer;
  const policy = await sellingPolicy(buyer, buyer.noteForeground());
  const keys = [productionPendingKey(userId), pendingPurchaseKey(userId)];
  // A record held only in memory blocks a new purchase too.
  if ((await holdsUnsettledRecord(userId, keys, policy.assertCurrent)) || buyer.current())
    throw requiresRecovery();
  return policy;
}

/** Pays in the App Store for a purchase of diamonds that the server already has. */
export async function beginProductionCheckout(buyer: Buyer, request: StorePurchaseRequest): Promise<void> {
  const { recordId: id, productId, productType = 'in-app', consumable } = request;
  // Noted before the first wait and used again for the second policy, so leaving the app in
  // between still stops the purchase.
  const isInForeground = buyer.noteForeground();
  assertIOSDiamondPendingPurchase({ ...request, platform: 'ios', productType });
  const { scope, assertCurrent } = await prepareProductionCheckout(buyer);
  const original = readIOSProductionOriginal(request.productionOriginal, scope);
  const expected = { ...original, id, productId, checkout: true };
  const purchase = await fetchProductionPurchase(buyer, scope, expected, assertCurrent);
  // A purchase that has moved past 'pending' may have been paid, so it mustn't reach the store's
  // sheet again.
  if (purchase.status !== 'pending') throw requiresRecovery();

  const record: PendingStorePurchase = {
    ...productionPendingFromResult(purchase, buyer.userId),
    storeState: 'created',
    productType,
    consumable,
    appleAccountToken: request.appleAccountToken ?? purchase.id,
  };
  assertIOSDiamondPendingPurchase(record);
  // The record is stored before the caller's step and the submission. If the app dies after this,
  // the record blocks the next checkout until it's settled.
  await persistProductionPending(buyer, record, assertCurrent);
  await request.onPrepared?.();
  assertCurrent();

  // The caller's step may have taken a while, so the policy is read anew. This outdates
  // assertCurrent, and from here on only guard counts.
  const guard = (await sellingPolicy(buyer, isInForeground)).assertCurrent;
  await submitStorePurchase(buyer, record, guard, {
    validateProduct(product) {
      // Checked again when the product arrives, since the store's answer takes time as well.
      guard();
      if (product.id !== productId || !isFilledText(product.displayPrice)) {
        throw new Error('IOS_STORE_PRICE_UNAVAILABLE');
      }
      request.validateProduct?.(product);
    },
  });
}
