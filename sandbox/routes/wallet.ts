import { randomUUID } from 'node:crypto';

import { oncePerKey, originalOf, pageOf } from '../answers';
import { refuse, routes, type SandboxRequest } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import type { DiamondPurchase } from '../world/diamonds';
import type { Payment, Sale } from '../world/payments';

type Request<Params extends string = never> = SandboxRequest<Params, Account>;

function purchaseOf(world: World, account: Account, id: unknown): DiamondPurchase {
  const purchase = world.diamonds.purchases.find((one) => one.id === id && one.userId === account.id);
  if (!purchase) throw refuse(404, 'DIAMOND_PURCHASE_NOT_FOUND', '充值单不存在');
  return purchase;
}

function paymentOf({ account, params }: Request<'id'>, world: World): { sale: Sale; payment: Payment } {
  const sale = world.payments.sales.find(({ payment }) => payment?.id === params.id);
  if (!sale?.payment || sale.order.buyerUserId !== account.id) {
    throw refuse(404, 'PAYMENT_ORDER_NOT_FOUND', '支付单不存在');
  }
  return { sale, payment: sale.payment };
}

/** Has the platform ask WeChat how the payment stands, or close it there. */
function askWechat(request: Request<'id'>, world: World, close: boolean) {
  const { sale, payment } = paymentOf(request, world);
  const status = world.payments.ask(sale, payment, close);
  return {
    order: world.payments.orderView(sale, payment),
    attempt: world.payments.attemptView(payment),
    providerResult: { currency: 'CNY', amountMinor: sale.order.money.paidMinor, status },
  };
}

export const walletRoutes = routes({
  'GET /me/diamonds': ({ account }, world) => {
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
    if (world.diamonds.of(request.account.id).accountRestricted) {
      throw refuse(403, 'DIAMOND_ACCOUNT_RESTRICTED', '钻石账户受限');
    }
    return oncePerKey(request, world, () => {
      const custom = packId === options.custom.packId && typeof amountMinor === 'number';
      const pack = custom ? customPack(amountMinor) : packs.find(({ id }) => id === packId);
      if (!pack?.active) throw refuse(422, 'DIAMOND_PACK_NOT_FOUND', '充值套餐不存在');
      const purchase: DiamondPurchase = {
        id: randomUUID(),
        userId: request.account.id,
        pack: { ...pack },
        channel: 'wechat',
        status: 'pending',
        idempotencyKey: String(idempotencyKey),
        createdAt: new Date(world.now()).toISOString(),
      };
      purchases.unshift(purchase);
      return purchase;
    });
  },

  'GET /me/diamonds/purchases/{id}': ({ account, params }, world) => purchaseOf(world, account, params.id),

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

  'POST /orders': (request, world) => {
    const { account, body } = request;
    if (body.subjectType !== 'diamond') throw refuse(422, 'VALIDATION_ERROR', 'subjectType 无效');
    const purchase = purchaseOf(world, account, body.subjectId);
    const { order } = oncePerKey(request, world, () =>
      world.payments.sell({
        id: purchase.id,
        subjectType: 'diamond',
        subjectId: purchase.id,
        subjectTitle: `钻石充值 ${purchase.pack.diamondAmount} 钻`,
        buyerUserId: account.id,
        priceMinor: purchase.pack.priceMinor,
        deliver: () => {
          purchase.status = 'succeeded';
          const { diamondAmount } = purchase.pack;
          world.diamonds.move(account.id, 'purchase', diamondAmount, 'diamond_purchase', purchase.id);
        },
      }),
    );
    return { order };
  },

  'GET /orders/mine/recovery': (request, world) => {
    const sale = originalOf<Sale>(request, world, 'POST /orders');
    return {
      status: sale ? 'found' : 'not_found',
      canCreateNewOrder: false,
      order: sale?.order ?? null,
      commercePayment: sale?.commercePayment ?? null,
    };
  },

  'POST /payment-orders': (request, world) => {
    const sale = world.payments.sales.find(({ order }) => order.id === request.body.businessOrderId);
    if (sale?.order.buyerUserId !== request.account.id) throw refuse(404, 'ORDER_NOT_FOUND', '订单不存在');
    return world.payments.orderView(
      sale,
      oncePerKey(request, world, () => world.payments.pay(sale)),
    );
  },

  'GET /payment-orders/{id}': (request, world) => {
    const { sale, payment } = paymentOf(request, world);
    return world.payments.orderView(sale, payment);
  },

  'GET /payment-orders/by-business/{id}': ({ account, params }, world) => {
    const sale = world.payments.sales.find(({ order }) => order.id === params.id);
    const payment = sale?.order.buyerUserId === account.id ? sale.payment : null;
    return {
      status: payment ? 'found' : 'not_found',
      canCreateNewOrder: false,
      paymentOrder: sale && payment && world.payments.orderView(sale, payment),
    };
  },

  'POST /payment-orders/{id}/attempts': (request, world) => {
    const { payment } = paymentOf(request, world);
    if (payment.status === 'created') {
      payment.status = 'paying';
      payment.attemptStatus = 'pending_user';
    }
    return world.payments.attemptView(payment);
  },

  'GET /payment-orders/{id}/attempts/active': (request, world) => {
    const { payment } = paymentOf(request, world);
    return { attempt: payment.attemptStatus === 'pending_user' ? world.payments.attemptView(payment) : null };
  },

  'POST /payment-orders/{id}/query': (request, world) => askWechat(request, world, false),

  'POST /payment-orders/{id}/close': (request, world) => askWechat(request, world, true),
});
