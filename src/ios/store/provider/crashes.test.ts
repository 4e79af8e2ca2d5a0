/*
 * Checks that two purchase flows charge once even if the app is killed on the way. Each test hands
 * surviveCrashes a sandbox, a count of charges, a step that drives the purchase and a step that
 * reports what a restart finds. The provider's modules are imported inside the steps, so they load
 * only when a step runs.
 */
import { test, vi } from 'vitest';

import { createSandbox } from '../../../../sandbox/sandbox';
import type { World } from '../../../../sandbox/world';
import { type Life, surviveCrashes } from '../../../core/testing/crashes';
import { beginCheckout, olderServer, open, sale } from '../../testing/olderPurchases';

function selling() {
  const sandbox = createSandbox(olderServer());
  // Three entries leave room for repeated attempts, so a second charge could happen and be
  // counted.
  sandbox.world.appStore.next = Array(3).fill('deliver after a restart');
  return sandbox;
}
const charges = ({ world }: { world: World }) => world.appStore.charges.length;

test('an order through Google Play is charged once, wherever the app is killed', () => {
  async function openAgreeing(life: Life) {
    const { dialogs } = await import('../../../platform/dialogs');
    // Nobody is there to press a button, so each dialog resolves to 1 at once.
    vi.spyOn(dialogs, 'show').mockResolvedValue(1);
    return open(life);
  }
  return surviveCrashes({
    sandbox: selling,
    effects: charges,
    async write(life) {
      const buyer = await openAgreeing(life);
      // A record left by an earlier life is retried instead of starting a second order.
      if (buyer.current()) return (await import('./retryPending')).retryPending(buyer);
      const request = { ...sale, kind: 'commerce', googleObfuscatedAccountId: 'g' } as const;
      await (await import('./startPurchase')).startPurchase(buyer, request);
      await (await import('./storeEvents')).confirmHeldPurchase(buyer);
    },
    async restart(life) {
      const buyer = await openAgreeing(life);
      // This has to be asked before confirming, because afterwards an empty record means 'done'.
      if (!buyer.current()) return 'nothing';
      await (await import('./storeEvents')).confirmHeldPurchase(buyer);
      return buyer.current() ? 'pending' : 'done';
    },
  });
}, 120_000);

test(
  'diamonds of the production checkout are charged once, wherever the app is killed',
  () =>
    surviveCrashes({
      sandbox: selling,
      effects: charges,
      async write(life) {
        const buyer = await open(life);
        await beginCheckout(buyer);
        await (await import('./production/productionLookups')).queryProductionOriginal(buyer);
      },
      async restart(life) {
        const buyer = await open(life);
        await (await import('./production/productionLookups')).queryProductionOriginal(buyer);
        // No pending record could also mean that nothing was bought, so 'done' needs a completed
        // one as well.
        return buyer.current() ? 'pending' : buyer.state.getSnapshot().lastCompleted ? 'done' : 'nothing';
      },
    }),
  120_000,
);
