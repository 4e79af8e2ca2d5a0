/*
 * Sells a membership that stays unpaid and gives the matching storage entry, so a test can start
 * with the order waiting and settle it later.
 */
import type { World } from '../../../sandbox/world';
import { accountScopedKey } from '../../core/session/accountKeys';

/** What the usual member's phone holds while an order waits at the hosted checkout. */
export function storedHostedPayment({ accounts: { lin } }: World, orderId: string) {
  const record = {
    version: 1,
    ownerUserId: lin.id,
    orderId,
    successMessage: '支付已确认，社群会员已开通',
    targetScreen: 'community',
  };
  // The key is scoped to the same account that the record names as its owner.
  return { [accountScopedKey('zentrova_provider_payment_v1', lin.id)]: JSON.stringify(record) };
}

export function unpaidHostedOrder(world: World) {
  const { payments, accounts, communities, cashier } = world;
  const sale = payments.sell({
    subjectType: 'community_membership',
    subjectId: communities.solo.id,
    subjectTitle: communities.solo.name,
    priceMinor: 9900,
    buyerUserId: accounts.lin.id,
    // Does nothing, so this sale's delivery opens no membership.
    deliver() {},
  });
  return {
    stored: storedHostedPayment(world, sale.order.id),
    // The payment is made only when this is called.
    pay: () => cashier.pay(payments.pay(sale).atCashier),
  };
}
