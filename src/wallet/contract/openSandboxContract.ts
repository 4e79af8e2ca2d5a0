/*
 * Serves the diamond contract over HTTP with one session token. Each call goes through `ask`,
 * which holds the reply to a shape, so callers get typed values or a failure.
 */
import { apiRequest } from '../../core/api';
import { fault } from '../../core/ensure';
import { type Shape, is } from '../../core/shape';
import { type DiamondPaymentContract, TILE_PRICES } from './diamondPaymentContract';

const terms = { accountId: is.string, distribution: is.string };
const capability = is.record({ ...terms, expiresAt: is.integer(), recharge: is.boolean, custom: is.boolean });
const quote = is.record({
  ...terms,
  id: is.string,
  available: is.boolean,
  priceMinor: is.integer(),
  diamonds: is.integer(),
  expiresAt: is.integer(),
});
const order = is.record({
  ...terms,
  orderId: is.string,
  attemptId: is.string,
  quoteId: is.string,
  presentation: is.string,
  status: is.string,
  ledgerStatus: is.string,
  creditedDiamonds: is.optional(is.integer()),
});
const preparation = is.record({
  action: is.record({ type: is.string, payload: is.unknown }),
  quote,
});

/** The only contract there is, and only the sandbox answers it. It serves the stage and the tests. */
export function openSandboxContract(token: string): DiamondPaymentContract {
  async function ask<T>(path: string, shape: Shape<T>, body?: object): Promise<T> {
    const options = body ? { method: 'POST', body: JSON.stringify(body) } : {};
    return shape.require(
      await apiRequest(`/bench/contract${path}`, options, token),
      fault('报价或订单格式无效'),
    );
  }
  const customQuote = (priceMinor: number) => ask(`/quotes/${priceMinor}`, quote);
  // Goes by the attempt, so it works while a record's `orderId` is still null. A null reply is
  // valid and means no order was found.
  const find = ({ attemptId }: { attemptId: string }) => ask(`/attempts/${attemptId}`, is.nullable(order));
  return {
    capabilities: () => ask('/capabilities', capability),
    // One request for each tile, side by side: 10_000 fen asks `/quotes/10000`. If one fails, the
    // whole list fails.
    offers: () => Promise.all(TILE_PRICES.map(customQuote)),
    customQuote,
    // The attempt is in the path and the quote in the body, so a repeat with the same attempt id
    // addresses the same attempt.
    create: ({ id }, attemptId) => ask(`/attempts/${attemptId}`, order, { quoteId: id }),
    findOriginal: find,
    queryOriginal: find,
    prepareOriginal: ({ attemptId }) => ask(`/attempts/${attemptId}/action`, preparation),
  };
}
