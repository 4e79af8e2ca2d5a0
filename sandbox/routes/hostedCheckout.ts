/*
 * Lets a buyer follow, prepare and confirm the payment of an order. Each route first finds the
 * sale among the buyer's own, then works on its payment through world.payments, whose cashier
 * state is the source of the reported status.
 */
import { found } from '../answers';
import { refuse, routes, type SandboxRequest } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import { confirmTokenOf } from '../world/hostedCheckout';
import type { Sale } from '../world/payments';

const STATUSES = { pending: 'pending', success: 'succeeded', closed: 'closed' };

/**
 * Someone else's order gets the same answer as one that doesn't exist.
 */
function ownSale({ payments }: World, buyer: Account, fits: (sale: Sale) => boolean): Sale {
  const sale = payments.sales.find((one) => one.order.buyerUserId === buyer.id && fits(one));
  return found(sale, 'ORDER_NOT_FOUND', '订单不存在');
}

const saleOf = ({ account, params }: SandboxRequest<'id', Account>, world: World) =>
  ownSale(world, account, ({ order }) => order.id === params.id);

/**
 * A sale without a payment is pending, and nothing is asked.
 */
const statusOf = (sale: Sale, { payments }: World) =>
  sale.payment ? STATUSES[payments.ask(sale, sale.payment, false)] : 'pending';

/** Orders that are paid outside the app. The money is taken by the cashier, which stands for WeChat. */
export const hostedCheckoutRoutes = routes({
  'GET /payments/yeepay/orders/{id}': (request, world) => ({
    status: statusOf(saleOf(request, world), world),
  }),

  'POST /payments/yeepay/orders/{id}/prepare': (request, world) => {
    const sale = saleOf(request, world);
    // Paying comes first, since the link needs its prepayId. The link is left out once the status
    // is no longer pending.
    const { prepayId } = world.payments.pay(sale).atCashier;
    const status = statusOf(sale, world);
    const appPayUrl = status === 'pending' ? `weixin://wap/pay?prepayid=${prepayId}` : undefined;
    return { status, clientPayload: { appPayUrl } };
  },

  'POST /payments/development/confirm': ({ account, body }, world) => {
    const sale = ownSale(world, account, ({ commercePayment }) => commercePayment.id === body.paymentId);
    const token = confirmTokenOf(sale, world);
    // Without the first test, a sale that has no token would match a body that sends none.
    if (!token || token !== body.confirmToken) throw refuse(403, 'CONFIRM_TOKEN_INVALID', '确认凭证无效');
    const payment = world.payments.pay(sale);
    // Only an open payment becomes paid; a closed one stays closed. The order's status is read
    // after ask has run.
    if (payment.atCashier.state === 'open') payment.atCashier.state = 'paid';
    world.payments.ask(sale, payment, false);
    return { status: sale.order.status };
  },
});
