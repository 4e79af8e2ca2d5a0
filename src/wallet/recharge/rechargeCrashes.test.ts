import { expect, test } from 'vitest';

import { type Life, surviveCrashes } from '../../core/testing/crashes';
import { sandboxWithBuyer } from '../../core/testing/sandboxWithBuyer';

/** The app with the recharge on its screen. */
async function openRecharge({ account, token }: Life) {
  const { connectWechat } = await import('../../core/testing/wechat');
  const { openRechargeClient } = await import('./openRechargeClient');
  const native = connectWechat();
  const always = () => true;
  return openRechargeClient({
    accountId: account.id,
    token,
    native,
    isCurrent: always,
    canTransact: always,
  });
}

const FOUND = { idle: 'nothing', pending: 'pending', credited: 'done', failed: 'nothing' } as const;

test(
  'killed anywhere, in WeChat too, a recharge is paid once and its diamonds come',
  () =>
    surviveCrashes({
      sandbox: () => sandboxWithBuyer(({ order }) => (order.openings === 1 ? 'cancel' : 'pay')),
      async write(life) {
        const client = await openRecharge(life);
        const { packs } = await client.catalogue();
        const { id, priceMinor, diamondAmount } = packs[0]!;
        const { state } = await client.start({ packId: id, priceMinor, diamondAmount });
        if (state === 'pending') await client.resume();
      },
      async restart(life) {
        const { sent, world } = life.sandbox;
        const { cashier } = world;
        const before = sent('POST').length;
        const client = await openRecharge(life);
        const atStart = await client.restore();
        // Still in WeChat when the app died, the member pays now and comes back to it.
        const left = cashier.openings.find(({ decision }) => !decision);
        if (left) cashier.pay(left.order);
        const { state } = atStart.state === 'pending' ? await client.restore() : atStart;
        if (cashier.payments) expect(state).not.toBe('pending');
        expect(sent('POST')).toHaveLength(before);
        return FOUND[state];
      },
      effects: ({ world }) => world.cashier.payments,
    }),
  60_000,
);
