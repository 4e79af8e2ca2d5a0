/*
 * Lets a bench ask for terms, get a quote, turn it into an order and fetch the payment action. The
 * client chooses the attempt id, and that id together with the account finds the order again in
 * the later calls.
 */
import { found } from '../answers';
import { routes } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import { contractOrderView } from '../world/diamondContract';
import { sdkAction } from '../world/payments';

/**
 * An order's owner is read from its quote. The result is undefined when nothing matches, and each
 * caller decides what that means.
 */
const orderOf = ({ diamondContract }: World, account: Account, attemptId: string) =>
  diamondContract.orders.find((one) => one.attemptId === attemptId && one.quote.accountId === account.id);

/** The contract that the stage's benches buy diamonds through. The platform has no such routes. */
export const diamondContractRoutes = routes({
  'GET /bench/contract/capabilities': ({ account }, { diamondContract }) => ({
    ...diamondContract.termsFor(account.id),
    recharge: true,
    custom: true,
  }),

  'GET /bench/contract/quotes/{fen}': ({ account, params }, { diamondContract }) =>
    diamondContract.quote(account.id, Number(params.fen)),

  'POST /bench/contract/attempts/{id}': ({ account, params, body }, world) => {
    const { quotes, order } = world.diamondContract;
    const quote = quotes.find(({ id, accountId }) => id === body.quoteId && accountId === account.id);
    // A repeated attempt gets its existing order. The quote is demanded only when there is none,
    // so a repeat succeeds whatever quoteId it sends.
    return contractOrderView(
      orderOf(world, account, params.id) ?? order(found(quote, 'QUOTE_NOT_FOUND', '报价不存在'), params.id),
    );
  },

  'GET /bench/contract/attempts/{id}': ({ account, params }, world) => {
    const order = orderOf(world, account, params.id);
    return order ? contractOrderView(order) : null;
  },

  'GET /bench/contract/attempts/{id}/action': ({ account, params }, world) => {
    const { atCashier, quote } = found(orderOf(world, account, params.id), 'ORDER_NOT_FOUND', '订单不存在');
    return { action: sdkAction(atCashier, world.now()), quote };
  },
});
