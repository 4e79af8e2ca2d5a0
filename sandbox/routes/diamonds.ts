/*
 * Shows a member's diamond wallet and carries a recharge from choosing a pack to the credited
 * balance. Posting a purchase only records it as pending. The 'diamond' goods registered here
 * offer that purchase for payment, and their deliver step marks it succeeded and moves the
 * diamonds into the account. The recovery route finds an earlier purchase again through the name
 * of the POST route, so the two strings must stay equal.
 */
import { randomUUID } from 'node:crypto';

import { found, oncePerKey, originalOf, pageOf } from '../answers';
import { refuse, routes } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import type { DiamondPurchase } from '../world/diamonds';
import { goods } from '../world/goods';

/**
 * The id may come unchecked from a request body; strict comparison means that a value that isn't a
 * string simply finds nothing.
 */
function diamondPurchaseOf({ diamonds }: World, account: Account, id: unknown): DiamondPurchase {
  const purchase = diamonds.purchases.find((one) => one.id === id && one.userId === account.id);
  return found(purchase, 'DIAMOND_PURCHASE_NOT_FOUND', '充值单不存在');
}

goods.add('diamond', {
  offer({ account, body }, world) {
    const purchase = diamondPurchaseOf(world, account, body.subjectId);
    const { diamondAmount, priceMinor } = purchase.pack;
    return {
      id: purchase.id,
      subjectId: purchase.id,
      subjectTitle: `钻石充值 ${diamondAmount} 钻`,
      priceMinor,
      // The purchase is the stored object itself, so its new status shows in later lookups.
      deliver() {
        purchase.status = 'succeeded';
        world.diamonds.move(account.id, 'purchase', diamondAmount, 'diamond_purchase', purchase.id);
      },
    };
  },
});

/** A member's diamonds, and buying more. */
export const diamondRoutes = routes({
  'GET /me/diamonds': ({ account }, world) => {
    // The ledger is taken out of the wallet because it has a paged route of its own.
    const { ledger: _, ...wallet } = world.diamonds.of(account.id);
    return wallet;
  },

  'GET /me/diamonds/transactions/page': (request, world) =>
    pageOf(request, world.diamonds.of(request.account.id).ledger),

  'GET /diamond-packs/android': (_, world) => world.diamonds.packs,

  'GET /diamond-packs/recharge-options': (_, world) => world.diamonds.options,

  'POST /me/diamonds/purchases': (request, world) => {
    const { packId, amountMinor, idempotencyKey } = request.body;
    const { packs, options, customPack, purchases } = world.diamonds;
    // This stands outside oncePerKey, so a restricted account is refused even when it repeats an
    // earlier request.
    if (world.diamonds.of(request.account.id).accountRestricted) {
      throw refuse(403, 'DIAMOND_ACCOUNT_RESTRICTED', '钻石账户受限');
    }
    return oncePerKey(request, world, () => {
      // Both the custom pack's id and a numeric amount are needed; otherwise the id is looked up
      // among the fixed packs.
      const custom = packId === options.custom.packId && typeof amountMinor === 'number';
      const pack = custom ? customPack(amountMinor) : packs.find(({ id }) => id === packId);
      if (!pack?.active) throw refuse(422, 'DIAMOND_PACK_NOT_FOUND', '充值套餐不存在');
      // The pack is copied, so replacing a price or amount in the list later leaves this purchase
      // as it was agreed.
      const purchase: DiamondPurchase = {
        id: randomUUID(),
        userId: request.account.id,
        pack: { ...pack },
        channel: 'wechat',
        status: 'pending',
        idempotencyKey: String(idempotencyKey),
        createdAt: world.timestamp(),
      };
      purchases.unshift(purchase);
      return purchase;
    });
  },

  'GET /me/diamonds/purchases/{id}': ({ account, params }, world) =>
    diamondPurchaseOf(world, account, params.id),

  'GET /me/diamonds/purchases/recovery': (request, world) => {
    const original = originalOf<DiamondPurchase>(request, world, 'POST /me/diamonds/purchases');
    if (!original) return { status: 'not_found', canCreateNewPurchase: false, purchase: null };
    const { id, pack, channel, status, createdAt } = original;
    const purchase = {
      id,
      packId: pack.id,
      clientPlatform: 'android',
      channel,
      amountMinor: pack.priceMinor,
      diamondAmount: pack.diamondAmount,
      status,
      createdAt,
    };
    return { status: 'found', canCreateNewPurchase: false, purchase };
  },
});
