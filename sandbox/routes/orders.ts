import { found, oncePerKey, originalOf, pageOf } from '../answers';
import { refuse, routes } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import type { MemberOrder } from '../world/orders';
import type { Sale } from '../world/payments';
import { diamondPurchaseOf } from './diamonds';

/** Newest first. */
function ordersOf(world: World, account: Account): MemberOrder[] {
  const orders: MemberOrder[] = [...world.payments.sales.map(({ order }) => order), ...world.pastOrders];
  return orders.filter(({ buyerUserId }) => buyerUserId === account.id);
}

/** What members buy, whatever it is. */
export const orderRoutes = routes({
  'GET /orders/mine/page': (request, world) =>
    pageOf(
      request,
      ordersOf(world, request.account).filter(({ subjectType }) => subjectType !== 'diamond'),
    ),

  'GET /orders/{id}': ({ account, params }, world) => {
    const order = ordersOf(world, account).find(({ id }) => id === params.id);
    return found(order, 'ORDER_NOT_FOUND', '订单不存在');
  },

  'POST /orders': (request, world) => {
    const { account, body } = request;
    if (body.subjectType !== 'diamond') throw refuse(422, 'VALIDATION_ERROR', 'subjectType 无效');
    const purchase = diamondPurchaseOf(world, account, body.subjectId);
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
});
