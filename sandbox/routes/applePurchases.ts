/*
 * Keeps diamond purchases from the first intent to the credited payment. Creating an intent stores
 * a purchase without payment in world.applePurchases.all; the app passes its id to the store as
 * the account token, and the confirm route finds the purchase by that token and attaches the
 * payment. The views derive every status from payment and reversed, so no status is stored.
 * Recovery and lookup give the same intent again, and a sandbox payment opens the review resource.
 */
import { randomUUID } from 'node:crypto';

import { PRODUCTION_API_BASE } from '../../src/core/settings';
import { found, oncePerKey, originalOf } from '../answers';
import { refuse, routes } from '../route';
import type { World } from '../world';
import type { ApplePurchase } from '../world/applePurchases';
import { STORE_PACKS } from '../world/appStore';

/**
 * The keys are the values that payment.environment takes, so intentView can look up the namespace
 * with them directly. They also serve as the list of allowed store environments.
 */
const WALLETS = {
  production: { namespace: 'diamond_purchase', walletEnvironment: 'production' },
  sandbox: {
    namespace: 'account_sandbox',
    walletEnvironment: 'apple_sandbox',
    productionTransactionsEnabled: false,
  },
};
const allowedStoreEnvironments = Object.keys(WALLETS);

const echo = (ownerUserId: string) => ({
  version: 2,
  ownerUserId,
  apiOrigin: new URL(PRODUCTION_API_BASE).origin,
  bundleId: 'com.zentrova.community',
});

/**
 * Quantity and currency come after the pack, so they win over fields of the same name in it.
 */
const quoteView = (pack: ApplePurchase['pack']) => ({ version: 2, ...pack, quantity: 1, currency: 'CNY' });

const policyView = ({ applePurchases: { permissions, reviewResourceId } }: World, userId: string) => ({
  ...echo(userId),
  ...permissions,
  production: { ...WALLETS.production, ...permissions },
  sandbox: {
    ...WALLETS.sandbox,
    ...permissions,
    reviewEntitlementsEnabled: true,
    reviewResourceIds: [reviewResourceId],
  },
});

function receiptView({ id, pack, payment }: ApplePurchase) {
  if (!payment) return null;
  const { transactionId, environment, postedAt } = payment;
  // A sandbox payment is reported under other names, so it can't pass for real diamonds: a pack of
  // 60 gives diamondAmount 60 in production, but testDiamondAmount 60 in the sandbox, with the
  // same time as creditedAt.
  const credit =
    environment === 'production'
      ? { diamondAmount: pack.diamondAmount, postedAt }
      : { testDiamondAmount: pack.diamondAmount, productionTransactionsEnabled: false, creditedAt: postedAt };
  return { kind: `${environment}_credit`, originalId: id, transactionId, ...credit };
}

function intentView(purchase: ApplePurchase) {
  // Without a payment the intent is unbound and pending. With one it is bound, posted and may be
  // finished; once reversed it stays bound, but finishing is no longer allowed.
  const { id, userId, idempotencyKey, createdAt, pack, payment, reversed } = purchase;
  return {
    ...echo(userId),
    id,
    appAccountToken: id,
    idempotencyKey,
    createdAt,
    quote: quoteView(pack),
    allowedStoreEnvironments,
    bindingState: payment ? 'bound' : 'unbound',
    status: reversed ? 'reversed' : payment ? 'posted' : 'pending',
    storeEnvironment: payment?.environment ?? null,
    namespace: payment && WALLETS[payment.environment].namespace,
    transactionId: payment?.transactionId ?? null,
    creditReceipt: receiptView(purchase),
    finishAllowed: !!payment && !reversed,
  };
}

/**
 * Not finding a purchase is no proof that nothing was paid, hence provesNotApplied is false.
 * Neither outcome permits a new intent.
 */
const resolutionView = (userId: string, purchase?: ApplePurchase | null) => ({
  ...echo(userId),
  mayStartNewIntent: false,
  ...(purchase
    ? { outcome: 'found', intent: intentView(purchase) }
    : { outcome: 'not_found', intent: null, provesNotApplied: false }),
});

/**
 * The owner is part of the match, so another member's purchase looks the same as an unknown id.
 * Ids come from randomUUID in lower case, so a token in capitals is lowered before the comparison.
 */
const purchaseOf = ({ applePurchases }: World, userId: string, id?: string | null) =>
  applePurchases.all.find((one) => one.userId === userId && one.id === id?.toLowerCase());

/** Diamonds that are paid for in the App Store. */
export const applePurchaseRoutes = routes({
  'GET /me/apple-purchases/policy': ({ account }, world) => policyView(world, account.id),

  'GET /me/apple-purchases/packs': ({ account }, world) => ({
    ...echo(account.id),
    policy: policyView(world, account.id),
    packs: STORE_PACKS.map((pack) => ({ ...quoteView(pack), allowedStoreEnvironments })),
  }),

  'POST /me/apple-purchases': (request, world) => {
    const { all, permissions } = world.applePurchases;
    const create = (): ApplePurchase => {
      if (!permissions.canCreateNewPurchase) throw refuse(403, 'APPLE_PURCHASES_DISABLED', '暂未开放购买');
      const pack = STORE_PACKS.find(({ packId }) => packId === request.body.packId);
      const purchase = {
        id: randomUUID(),
        userId: request.account.id,
        idempotencyKey: String(request.body.idempotencyKey),
        pack: found(pack, 'DIAMOND_PACK_NOT_FOUND', '充值套餐不存在'),
        createdAt: world.timestamp(),
        payment: null,
        reversed: false,
      };
      // An unknown pack has been refused by now, so nothing half made is stored. New purchases go
      // to the front, which keeps the list newest first.
      all.unshift(purchase);
      return purchase;
    };
    // The recovery route finds this purchase again by naming this route to originalOf, so the two
    // keys must stay the same.
    return intentView(oncePerKey(request, world, create));
  },

  'GET /me/apple-purchases/recovery': (request, world) =>
    resolutionView(request.account.id, originalOf<ApplePurchase>(request, world, 'POST /me/apple-purchases')),

  'GET /me/apple-purchases/{id}': ({ account, params }, world) =>
    resolutionView(account.id, purchaseOf(world, account.id, params.id)),

  'POST /me/apple-purchases/confirm-apple': ({ account, body }, world) => {
    const transaction = world.appStore.verify(body.signedTransactionInfo);
    const purchase = purchaseOf(world, account.id, transaction?.appAccountToken);
    // The optional chain covers a missing purchase too: its productId is then undefined and
    // differs from that of the transaction. A token for another pack of the same member is refused
    // as well.
    if (!transaction || purchase?.pack.productId !== transaction.productId) {
      throw refuse(422, 'APPLE_TRANSACTION_INVALID', 'Apple 交易不属于当前平台订单');
    }
    // Confirming may be repeated: a purchase that has a payment keeps it, and no diamonds move a
    // second time.
    if (!purchase.payment) {
      const environment = transaction.environmentIOS === 'Sandbox' ? 'sandbox' : 'production';
      purchase.payment = { transactionId: transaction.id, environment, postedAt: world.timestamp() };
      // Only production payments reach the diamond balance. A sandbox payment is recorded on the
      // purchase and shown in its receipt, but moves nothing.
      if (environment === 'production') {
        world.diamonds.move(
          account.id,
          'purchase',
          purchase.pack.diamondAmount,
          'diamond_purchase',
          purchase.id,
        );
      }
    }
    return intentView(purchase);
  },

  'GET /me/apple-purchases/review-entitlements/{resourceId}': ({ account, params }, { applePurchases }) => {
    const about = { ...echo(account.id), resourceId: params.resourceId };
    // Since new purchases go to the front, this finds the latest sandbox purchase that is paid and
    // not reversed.
    const test = applePurchases.all.find(
      ({ userId, payment, reversed }) =>
        userId === account.id && payment?.environment === 'sandbox' && !reversed,
    );
    if (!test || params.resourceId !== applePurchases.reviewResourceId) {
      return { ...about, outcome: 'unavailable', entitlement: null };
    }
    const entitlement = { ...about, ...WALLETS.sandbox, originalId: test.id, status: 'active' };
    return { ...about, outcome: 'active', entitlement };
  },
});
