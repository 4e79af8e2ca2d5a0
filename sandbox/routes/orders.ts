/*
 * Sells goods of every registered kind and lists a member's orders. The kind found in `goods`
 * makes the offer, and `world.payments.sell` turns it into a sale under the request's key. A
 * client that lost the answer can look the sale up again through the recovery route.
 */
import { found, oncePerKey, originalOf, pageOf } from '../answers';
import { refuse, routes } from '../route';
import { goods } from '../world/goods';
import { orderTerms } from '../world/merchantBooks';
import { ordersOf } from '../world/orders';
import type { Sale } from '../world/payments';
import { orderView } from '../world/refunds';

/** What members buy, whatever it is. */
export const orderRoutes = routes({
  'GET /orders/mine/page': (request, world) =>
    pageOf(
      request,
      ordersOf(world, request.account).filter(({ subjectType }) => subjectType !== 'diamond'),
      (order) => orderView(world, order),
    ),

  'GET /orders/{id}': ({ account, params }, world) => {
    // Searching only the member's own orders makes someone else's order look like one that doesn't
    // exist.
    const own = ordersOf(world, account).find(({ id }) => id === params.id);
    const order = found(own, 'ORDER_NOT_FOUND', '订单不存在');
    return { ...orderView(world, order), ...orderTerms(world, order) };
  },

  'POST /orders': (request, world) => {
    const { subjectType } = request.body;
    const kind = goods.get(subjectType);
    if (!kind) throw refuse(422, 'VALIDATION_ERROR', 'subjectType 无效');
    // The offer is made inside the callback too, so that one key stands for one offer and one
    // sale.
    const sale = oncePerKey(request, world, () =>
      world.payments.sell({
        ...kind.offer(request, world),
        subjectType: String(subjectType),
        buyerUserId: request.account.id,
      }),
    );
    // A kind without a view of its own answers with the bare order.
    return kind.view?.(sale, world) ?? { order: sale.order };
  },

  'GET /orders/mine/recovery': (request, world) => {
    // Looks for the original under both routes that can sell, and never sells anything itself.
    const sale =
      originalOf<Sale>(request, world, 'POST /orders') ??
      originalOf<Sale>(request, world, 'POST /commerce/app-orders');
    return {
      status: sale ? 'found' : 'not_found',
      canCreateNewOrder: false,
      order: sale?.order ?? null,
      commercePayment: sale?.commercePayment ?? null,
    };
  },
});
