import { expect, test } from 'vitest';

import { type Life, surviveCrashes } from '../../core/testing/crashes';
import { sandboxWithBuyer } from '../../core/testing/sandboxWithBuyer';
import { ticketOnSale } from '../testing/ticketOnSale';

const always = () => true;

async function openPurchase({ sandbox, token }: Life) {
  (await import('../../core/testing/wechat')).connectWechat();
  const { openActivityCashPurchase } = await import('./openTicketRuntime');
  const { onPage, wish } = ticketOnSale(sandbox, token);
  const purchase = openActivityCashPurchase(onPage, {
    isCurrent: always,
    commerceReady: always,
    writesAllowed: always,
  });
  await purchase.reload();
  return { ...purchase.runtime, wish };
}

test('killed anywhere, in WeChat too, a ticket is reserved once and paid once', { timeout: 240_000 }, () =>
  surviveCrashes({
    sandbox: () => sandboxWithBuyer(() => 'pay'),
    async write(life) {
      const { registration, commerce, wish } = await openPurchase(life);
      const { choice } = await registration.begin(wish);
      if (!choice) return;
      await commerce.begin({
        ...choice,
        collectionScene: 'community_merchant',
        providerMode: 'wechat_partner',
      });
      const { review } = await commerce.preparePayment(choice);
      if (review) await commerce.confirmPayment(choice, review);
    },
    async restart(life) {
      const { cashier } = life.sandbox.world;
      // Still in WeChat when the app died, the member pays now.
      const left = cashier.openings.find(({ decision }) => !decision);
      if (left) cashier.pay(left.order);
      const { state } = await (await openPurchase(life)).registration.restore();
      expect(state === 'confirmed').toBe(cashier.payments > 0);
      return state === 'idle' ? 'nothing' : state === 'confirmed' ? 'done' : 'pending';
    },
    effects: ({ world: { cashier, payments, registrations } }) =>
      Math.max(
        cashier.payments + cashier.refusedPayments,
        payments.sales.length,
        registrations.requests.length,
      ),
  }),
);

test('a registration without an original request is sent at most once', { timeout: 120_000 }, () => {
  async function openClient({ sandbox, token }: Life) {
    const { phoneCommercePorts } = await import('../../wallet/nativeCommerce/openNativeCommerceClient');
    const { createPaidActivityRegistrationClient } =
      await import('./seat/createPaidActivityRegistrationClient');
    const { onPage, wish } = ticketOnSale(sandbox, token);
    const options = { ...onPage, ...phoneCommercePorts(), isCurrent: always, canRegister: always };
    return { client: createPaidActivityRegistrationClient(options), wish };
  }
  return surviveCrashes({
    async write(life) {
      const { client, wish } = await openClient(life);
      await client.begin(wish);
    },
    async restart(life) {
      const { state } = await (await openClient(life)).client.restore();
      return state === 'idle' ? 'nothing' : state === 'awaiting_payment' ? 'done' : 'pending';
    },
    // The sandbox gives no second seat, so the requests are what counts.
    effects: ({ sent }) => sent('POST /activities/{id}/register').length,
  });
});
