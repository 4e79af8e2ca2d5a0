/*
 * Takes a chosen pack through the checks, the server's intent and the journal, up to the request
 * to the store. Policy, catalog and prices are read afresh and compared with what was on show, and
 * the policy is read once more just before the store is asked. The journal is written ahead of
 * both outward steps: the key before the intent is created, the submission before the purchase is
 * requested.
 */
import { holdsFields } from '../../../core/json';
import type { Check } from '../storeValues';
import {
  type ApplePurchasePolicyV2,
  type ApplePurchaseV2Pack,
  canCreateApplePurchaseV2,
  sells,
} from './catalog';
import { ensure } from './checkoutContext';
import type { FlowCore } from './flowCore';
import { readApplePurchaseV2Intent } from './intent';

/**
 * Environments are compared apart from the other fields, by length and membership, so ['a', 'b']
 * equals ['b', 'a'].
 */
const isSameOffer = (
  { allowedStoreEnvironments: own, ...quote }: ApplePurchaseV2Pack,
  chosen: ApplePurchaseV2Pack,
) =>
  holdsFields(chosen, quote) &&
  own.length === chosen.allowedStoreEnvironments.length &&
  own.every((environment) => chosen.allowedStoreEnvironments.includes(environment));

/** From the member's choice to the store's sheet. The store's answer comes later, as a transaction. */
export async function startCheckout(flow: FlowCore, pack: ApplePurchaseV2Pack, check: Check): Promise<void> {
  const { journal, context, publish } = flow;
  const { packId, productId, priceMinor, diamondAmount, allowedStoreEnvironments } = pack;
  const canSell = (policy: ApplePurchasePolicyV2) =>
    canCreateApplePurchaseV2(policy, allowedStoreEnvironments) && flow.connected();

  // A record left by an earlier checkout blocks a new one.
  ensure(!(await journal.read()));
  check();
  await flow.assertNoLegacyPending(check);
  check();

  const first = await flow.readPolicy(check);
  // Taken before the publish below empties the prices; afterwards the price that the member saw
  // would be lost.
  const shown = flow.getSnapshot();
  const shownPrice = shown.prices.get(productId);
  const isShown = shown.packs.some((one) =>
    holdsFields(one, { packId, productId, priceMinor, diamondAmount }),
  );
  ensure(canSell(first.policy) && shownPrice && isShown);

  const { policy, packs } = await flow.readCatalog(first.assertCurrent);
  publish({ policy, packs, prices: new Map() });
  const price = (await flow.loadPrices(packs, first.assertCurrent)).get(productId);
  ensure(canSell(policy) && price);
  if (price !== shownPrice || !packs.some((one) => isSameOffer(one, pack))) {
    return publish({ message: '充值商品或价格已变化，请核对最新信息后重新选择；本次未发起购买。' });
  }

  // The key is stored before the create request goes out, so a lost answer still leaves the key
  // that was sent.
  const { idempotencyKey } = await flow.keep(
    journal.prepare(packId, flow.nextKey(), first.assertCurrent),
    check,
  );
  publish({ lastCompleted: null, message: '' });
  const created = await flow.post(
    'create',
    { packId, clientPlatform: 'ios', idempotencyKey },
    first.assertCurrent,
  );
  const intent = readApplePurchaseV2Intent(created, context, { idempotencyKey, quote: pack });
  const environments = intent.allowedStoreEnvironments;
  // The intent may narrow the pack's environments but never widen them, and each must be on sale
  // under the fresh policy.
  ensure(environments.every((name) => allowedStoreEnvironments.includes(name) && sells(policy[name])));
  await flow.keep(journal.attach(intent, check), check);
  // An intent that is already bound goes no further, so the store isn't asked a second time.
  if (intent.bindingState === 'bound') return;

  const second = await flow.readPolicy(check);
  ensure(canCreateApplePurchaseV2(second.policy, environments));
  await flow.keep(journal.submitted(intent, second.assertCurrent), second.assertCurrent);
  await flow.requestPurchase({ productId, appAccountToken: intent.appAccountToken });
}
