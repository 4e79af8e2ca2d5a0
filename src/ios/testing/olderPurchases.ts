// The app's code is loaded inside the functions, since each life of a crash test has it afresh.
import { routes } from '../../../sandbox/route';
import { STORE_PACKS } from '../../../sandbox/world/appStore';
import type { Life } from '../../core/testing/crashes';
import type { BuyerInputs } from '../store/provider/buyer';

export const id = 'aaaaaaaa-1111-4111-8111-111111111111';
export const { productId, packId } = STORE_PACKS[0]!;
/**
 * The key ends in the same id that the server's view, the sale's record and the Apple account
 * token carry, so a checkout begun here and an answer from `olderServer` name one purchase.
 */
export const idempotencyKey = `mobile-diamond-${id}`;
export const sale = {
  recordId: id,
  productId,
  consumable: true,
  successMessage: '已到账',
  targetScreen: 'diamonds',
} as const;

/** The guard refuses these confirmations, so the sandbox has no such server. This one knows one purchase. */
export function olderServer() {
  // One object for the whole life of this server. `view` spreads it anew for each answer, so a
  // confirmation changes what later reads return, and a test can set the returned `state`
  // directly.
  const state = { status: 'pending', creditStatus: 'pending' };
  const pack = {
    id: packId,
    iosProductId: productId,
    developmentDefault: false,
    priceMinor: 600,
    diamondAmount: 9,
  };
  const fixed = { id, channel: 'apple_iap', storeEnvironment: 'production', walletEnvironment: 'production' };
  const view = () => ({
    ...fixed,
    ...state,
    idempotencyKey,
    pack,
    clientPayload: { productId, appAccountToken: id },
  });
  // `Object.assign` returns its target, which is truthy, so `&&` goes on to `view()` and the reply
  // already shows the new state. Confirming twice gives the same answer.
  const confirm = () => Object.assign(state, { status: 'succeeded', creditStatus: 'posted' }) && view();
  // Only the recovery route adds these flat fields. They repeat the pack's 600 and 9, so change
  // both places together.
  const found = {
    packId,
    clientPlatform: 'ios',
    amountMinor: 600,
    diamondAmount: 9,
    createdAt: '2026-01-01',
  };
  return {
    state,
    routes: routes({
      'GET /older/me/diamonds/purchases/{id}': view,
      'GET /older/me/diamonds/purchases/recovery': () => ({
        canCreateNewPurchase: false,
        status: 'found',
        purchase: { ...view(), ...found },
      }),
      'POST /older/me/diamonds/purchases/confirm-apple': confirm,
      'POST /older/payments/google-play/confirm': confirm,
    }),
  };
}
export const CONFIRM = 'POST /older/me/diamonds/purchases/confirm-apple';

/**
 * The prefix leads the buyer's calls to the routes above: `/me/diamonds/purchases/recovery` is
 * asked as `/older/me/diamonds/purchases/recovery`.
 */
export async function open({ account, token }: Omit<Life, 'sandbox'>, more?: Partial<BuyerInputs>) {
  const { openBuyer } = await import('./openBuyer');
  const { unguardedRequest } = await import('../../core/testing/unguardedRequest');
  return openBuyer(account.id, token, (path, ...rest) => unguardedRequest(`/older${path}`, ...rest), more);
}

/**
 * Needs a buyer from `open`, whose user id gives the production scope.
 */
export async function beginCheckout(buyer: Awaited<ReturnType<typeof open>>) {
  const { beginProductionCheckout } = await import('../store/provider/production/productionCheckout');
  const scope = (await import('../store/diamondScopes')).getIOSProductionScope(buyer.userId)!;
  const productionOriginal = { scope, packId, idempotencyKey };
  await beginProductionCheckout(buyer, {
    ...sale,
    kind: 'diamond',
    appleAccountToken: id,
    productionOriginal,
  });
}
