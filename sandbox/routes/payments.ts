/*
 * Takes a buyer from an order to its payment. One route creates the payment for an order, another
 * starts the attempt, and the rest read, query or close it. The state lives on the sale's payment
 * object in world.payments, and the views are built from it after each change. An order or payment
 * of another account is answered as if it did not exist.
 */
import { found, oncePerKey } from '../answers';
import { refuse, routes, type SandboxRequest } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import type { Payment, Sale } from '../world/payments';

type PaymentRequest = SandboxRequest<'id', Account>;

function paymentOf({ account, params }: PaymentRequest, world: World): { sale: Sale; payment: Payment } {
  // An order may have no payment yet, hence the optional chain. Since the id from the path is a
  // string, a match means that the payment is there, which the assertion below relies on.
  const isAsked = ({ order, payment }: Sale) => payment?.id === params.id && order.buyerUserId === account.id;
  const sale = found(world.payments.sales.find(isAsked), 'PAYMENT_ORDER_NOT_FOUND', '支付单不存在');
  return { sale, payment: sale.payment! };
}

/** Has the platform ask WeChat how the payment stands, or close it there. */
function askWechat(request: PaymentRequest, world: World, close: boolean) {
  const { sale, payment } = paymentOf(request, world);
  // Runs before the views are built, so that order and attempt show the payment as ask leaves it.
  const status = world.payments.ask(sale, payment, close);
  return {
    order: world.payments.orderView(sale, payment),
    attempt: world.payments.attemptView(payment),
    providerResult: { currency: 'CNY', amountMinor: sale.order.money.paidMinor, status },
  };
}

/** How an order is paid with money. */
export const paymentRoutes = routes({
  'POST /payment-orders': (request, world) => {
    const sale = world.payments.sales.find(({ order }) => order.id === request.body.businessOrderId);
    // One comparison covers two cases: with no such sale the left side is undefined, which no
    // account id equals. A foreign order thus gives the same 404 as a missing one, and sale is
    // known to exist below.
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
    // Here the id is that of the order, not of the payment, which is why paymentOf is not used.
    const sale = world.payments.sales.find(({ order }) => order.id === params.id);
    // No 404 in this route: an unknown order, a foreign one and one without a payment are told as
    // not_found in the status.
    const payment = sale?.order.buyerUserId === account.id ? sale.payment : null;
    return {
      status: payment ? 'found' : 'not_found',
      canCreateNewOrder: false,
      paymentOrder: sale && payment && world.payments.orderView(sale, payment),
    };
  },

  'POST /payment-orders/{id}/attempts': (request, world) => {
    const { payment } = paymentOf(request, world);
    // Only a payment still in "created" moves on, so asking again does not restart it. A payment
    // that is already paying, or past that, is answered as it stands.
    if (payment.status === 'created') {
      payment.status = 'paying';
      payment.attemptStatus = 'pending_user';
    }
    return world.payments.attemptView(payment);
  },

  'GET /payment-orders/{id}/attempts/active': (request, world) => {
    const { payment } = paymentOf(request, world);
    // An attempt counts as active while it waits for the user; otherwise the answer holds null,
    // not an error.
    return { attempt: payment.attemptStatus === 'pending_user' ? world.payments.attemptView(payment) : null };
  },

  'POST /payment-orders/{id}/query': (request, world) => askWechat(request, world, false),

  'POST /payment-orders/{id}/close': (request, world) => askWechat(request, world, true),
});
