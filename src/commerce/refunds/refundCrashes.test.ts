/*
 * Runs a refund request and an appeal through `surviveCrashes`, which is given three things: how
 * to write, how to judge the state after a restart, and how to count the effects in the sandbox.
 * Both the write and the restart build their client with `clientOf`, so no client object is
 * carried from one to the other.
 */
import { test } from 'vitest';

import { type Found, type Life, surviveCrashes } from '../../core/testing/crashes';
import { orderTitled, REFUNDABLE, REJECTED } from '../testing/refundScene';
import type { CustomerRefundClientOptions } from './createAndroidCustomerRefundClient';

async function clientOf(
  { sandbox, account, token }: Life,
  title: string,
  options?: Partial<CustomerRefundClientOptions>,
) {
  // Imported when a client is built, not when the test file loads, so module state isn't fixed by
  // the file's own imports.
  const { openCustomerRefundClient } = await import('./openCustomerRefundClient');
  const { unguardedRequest: request } = await import('../../core/testing/unguardedRequest');
  const orderId = orderTitled(sandbox, title).id;
  return openCustomerRefundClient({
    accountId: account.id,
    token,
    orderId,
    isCurrent: () => true,
    request,
    ...options,
  });
}

async function found(client: Awaited<ReturnType<typeof clientOf>>): Promise<Found> {
  // A load that fails proves nothing about the write, so it counts as pending.
  const view = await client.load().catch(() => null);
  if (!view || view.state === 'pending') return 'pending';
  // An empty list also passes `every`, so a request that never arrived gives `nothing`. For an
  // appeal, the original refund stays `owner_rejected` until the appeal takes hold.
  return view.records.every(({ status }) => status === 'owner_rejected') ? 'nothing' : 'done';
}

test.each([
  ['with', {}],
  ['without', { recovery: undefined }],
])(
  'a request %s a key survives a crash anywhere',
  (_, options) =>
    surviveCrashes({
      async write(life) {
        const client = await clientOf(life, REFUNDABLE, options);
        const { order } = await client.load();
        // The load must come first, because the request takes the order it returned. Without one,
        // nothing is written.
        if (order) await client.request(order, 500, '买重了');
      },
      restart: async (life) => found(await clientOf(life, REFUNDABLE, options)),
      // Counts the order's refunds, so a request sent twice would show as two.
      effects: (sandbox) => sandbox.world.refunds.ofOrder(orderTitled(sandbox, REFUNDABLE).id).length,
    }),
  60_000,
);

test(
  'an appeal survives a crash anywhere',
  () =>
    surviveCrashes({
      async write(life) {
        const client = await clientOf(life, REJECTED);
        const { order, records } = await client.load();
        // Appeals the first refund listed, for 16,800 minor units, which is 168 yuan.
        if (order) await client.appeal(order, records[0]!.id, 16_800, '提前两天就请过假');
      },
      restart: async (life) => found(await clientOf(life, REJECTED)),
      // An appeal adds no refund, so its effect is counted by the waiting jobs of that name.
      effects: ({ world }) => world.later.waiting.filter(({ name }) => name === 'refund appeal').length,
    }),
  60_000,
);
