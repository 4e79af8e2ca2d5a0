/*
 * Puts one purchase, from ordering to paying in WeChat, through `surviveCrashes`. `write` makes
 * the purchase, and `restart` only recovers it, without ordering or paying through the client
 * again. What recovery says is then held against what the cashier took.
 */
import { expect, test } from 'vitest';

import { type Life, surviveCrashes } from '../../core/testing/crashes';
import { postOnSale } from '../../core/testing/postOnSale';
import { sandboxWithBuyer } from '../../core/testing/sandboxWithBuyer';

async function openClient({ account, token }: Life) {
  // Imported at call time, so a new life can get newly loaded modules with no memory of the last.
  const { connectWechat } = await import('../../core/testing/wechat');
  const { unguardedRequest } = await import('../../core/testing/unguardedRequest');
  const { openNativeCommerceClient } = await import('./openNativeCommerceClient');
  connectWechat();
  const always = () => true;
  return openNativeCommerceClient({
    accountId: account.id,
    token,
    request: unguardedRequest,
    isCurrent: always,
    isContractAvailable: always,
    canCreateOrders: always,
    canPay: always,
  });
}

test(
  'killed anywhere, in WeChat too, a product is ordered once and paid once',
  () =>
    surviveCrashes({
      sandbox: () => sandboxWithBuyer(() => 'pay'),
      async write(life) {
        const { quote } = postOnSale(life.sandbox);
        const client = await openClient(life);
        await client.begin(quote);
        const { review } = await client.preparePayment(quote);
        if (review) await client.confirmPayment(quote, review);
      },
      async restart(life) {
        const { cashier } = life.sandbox.world;
        // Still in WeChat when the app died, the member pays now.
        const left = cashier.openings.find(({ decision }) => !decision);
        if (left) cashier.pay(left.order);
        const { state, order } = await (await openClient(life)).recover(postOnSale(life.sandbox).quote);
        // Recovery has to say `paid` exactly when the cashier has taken money.
        expect(order?.status === 'paid').toBe(cashier.payments > 0);
        return state === 'idle' ? 'nothing' : order?.status === 'paid' ? 'done' : 'pending';
      },
      // Refused payments count too, so one taken and one refused make 2 and show up as a repeat.
      effects: ({ world: { cashier, payments } }) =>
        Math.max(cashier.payments + cashier.refusedPayments, payments.sales.length),
    }),
  60_000,
);
