/*
 * Sells diamonds in two steps: a quote fixes price and amount for an hour, and an order takes that
 * quote to the cashier. The cashier gets a callback that credits the buyer, and its order's state
 * is the only record of the payment. The view derives all statuses from that state, so nothing has
 * to be kept in step here.
 */
import { randomUUID } from 'node:crypto';

import type { RechargeQuote } from '../../src/core/finance/funding';
import { addToWorld, type World } from '../world';
import type { CashierOrder } from './cashier';
import { HOUR_MS } from './time';

export interface ContractOrder {
  orderId: string;
  attemptId: string;
  quote: RechargeQuote;
  atCashier: CashierOrder;
}

/** Diamonds that are sold by quote. No such server is known, so this is only the least that the app asks of one. */
function createDiamondContract(world: World) {
  const quotes: RechargeQuote[] = [];
  const orders: ContractOrder[] = [];
  // The time is in milliseconds and rounded down, so it's a whole number even if the clock gives
  // fractions.
  const termsFor = (accountId: string) => ({
    accountId,
    distribution: 'android_domestic',
    expiresAt: Math.floor(world.now() + HOUR_MS),
  });
  return {
    quotes,
    orders,
    termsFor,
    quote(accountId: string, priceMinor: number): RechargeQuote {
      // The amount comes from the same rate as custom packs: 3000 fen are 30 yuan and give 3000
      // diamonds.
      const diamonds = world.diamonds.customPack(priceMinor).diamondAmount;
      const quote = { id: randomUUID(), ...termsFor(accountId), available: true, priceMinor, diamonds };
      quotes.push(quote);
      return quote;
    },
    order(quote: RechargeQuote, attemptId: string): ContractOrder {
      const orderId = randomUUID();
      const { accountId, diamonds, priceMinor } = quote;
      // `order` doesn't call this itself but hands it to the cashier. The ledger entry refers to
      // the order's id, which therefore has to exist first.
      const credit = () => world.diamonds.move(accountId, 'purchase', diamonds, 'diamond_purchase', orderId);
      const atCashier = world.cashier.order(`钻石充值 ${diamonds} 钻`, priceMinor, credit);
      const order = { orderId, attemptId, quote, atCashier };
      orders.push(order);
      return order;
    },
  };
}

/**
 * `creditedDiamonds` is there only once the order is paid, because spreading `false` adds no
 * field. A closed order keeps `pending` as its ledger status.
 */
export const contractOrderView = ({ orderId, attemptId, quote, atCashier: { state } }: ContractOrder) => ({
  orderId,
  attemptId,
  accountId: quote.accountId,
  distribution: quote.distribution,
  quoteId: quote.id,
  presentation: 'wechat_app',
  status: { open: 'pending', paid: 'succeeded', closed: 'closed' }[state],
  ledgerStatus: state === 'paid' ? 'credited' : 'pending',
  ...(state === 'paid' && { creditedDiamonds: quote.diamonds }),
});

declare module '../world' {
  interface World {
    diamondContract: ReturnType<typeof createDiamondContract>;
  }
}

addToWorld('diamondContract', createDiamondContract);
