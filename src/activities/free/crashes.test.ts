/*
 * Runs registering and cancelling through the crash harness, which gets a write to perform, a
 * restart that reports what the phone remembers, and a count of effects on the server. The restart
 * answers 'nothing', 'done' or 'pending', read through clients that are opened anew. One test uses
 * the keyed client; the other two use requests without a key and judge by the stored intent alone.
 */
import { test } from 'vitest';

import { createSandbox, type Sandbox } from '../../../sandbox/sandbox';
import { register } from '../../../sandbox/world/registrations';
import { type Life, surviveCrashes } from '../../core/testing/crashes';

const activityIn = ({ world }: Sandbox) => world.activities.titled('旧书交换日');
/**
 * The harness scenarios here all belong to the account named lin.
 */
const ownIn = (sandbox: Sandbox) =>
  sandbox.world.registrations
    .ofActivity(activityIn(sandbox).id)
    .filter(({ accountId }) => accountId === sandbox.world.accounts.lin.id);

/**
 * The imports run when a life opens its clients, not when this file loads. Both clients and the
 * intent store share one set of options, so they look at the same stored record.
 */
async function open({ sandbox, account, token }: Life) {
  const { API_URL, apiRequest } = await import('../../core/api');
  const { securePaymentStorage } = await import('../../core/session/sessionStorage');
  const { createFreeEntryIntentStore } = await import('../registration/freeEntryIntentStore');
  const { createFreeActivityClient } = await import('./createFreeActivityClient');
  const android = await import('./createAndroidFreeActivityRegistrationClient');
  const { id, communityId, tickets } = activityIn(sandbox);
  const options = {
    accountId: account.id,
    token,
    apiUrl: API_URL,
    request: apiRequest,
    storage: securePaymentStorage,
    freeOnlyEnabled: true,
    // The page never goes away here, so a crash is the only interruption.
    isCurrent: () => true,
  };
  return {
    id,
    wish: [id, tickets[0]!.id, '小满', '13900000000', {}] as const,
    plain: createFreeActivityClient(options),
    keyed: android.createAndroidFreeActivityRegistrationClient({ ...options, communityId }),
    intents: createFreeEntryIntentStore({ ...options, kind: 'activity', entityId: id }),
  };
}

/** The server would answer a second request with the first registration, so the requests that took hold count. */
const keysKnownTo = ({ world }: Sandbox) => world.registrations.requests.length;

/** A second request without a key would change nothing on this server, and must never leave all the same. */
const unkeyedEffects = ({ sent }: Sandbox, isDone: boolean) => (sent('POST').length > 1 ? 2 : Number(isDone));

test('a registration survives a crash anywhere', () =>
  surviveCrashes({
    async write(life) {
      const { keyed, id, wish } = await open(life);
      // A failed registration is sent again only if the lookup allows it, and then as the original
      // request, so the server should still know one key.
      await keyed.register(...wish).catch(async (failure: unknown) => {
        if (!(await keyed.lookupOriginalRegistration(id)).mayRetryOriginalRequest) throw failure;
        await keyed.retryOriginalRegistration(id);
      });
    },
    async restart(life) {
      const { keyed, id } = await open(life);
      const { state } = await keyed.lookupOriginalRegistration(id);
      // Any state other than 'empty' and 'completed' counts as still open.
      return state === 'empty' ? 'nothing' : state === 'completed' ? 'done' : 'pending';
    },
    effects: keysKnownTo,
  }));

test('a registration without an original request survives a crash anywhere', () =>
  surviveCrashes({
    async write(life) {
      const { plain, wish } = await open(life);
      await plain.register(...wish);
    },
    async restart(life) {
      const intent = await (await open(life)).intents.read();
      // 'observed' is the phase that counts as finished for a registration without a key.
      return !intent ? 'nothing' : intent.phase === 'observed' ? 'done' : 'pending';
    },
    effects: (sandbox) => unkeyedEffects(sandbox, ownIn(sandbox).length > 0),
  }));

test('a cancellation survives a crash anywhere', () =>
  surviveCrashes({
    sandbox() {
      const sandbox = createSandbox();
      // The registration is put straight into the world, so it adds no POST to the count.
      register(sandbox.world, sandbox.world.accounts.lin, activityIn(sandbox));
      return sandbox;
    },
    write: async (life) => (await open(life)).plain.cancel(ownIn(life.sandbox)[0]!.id),
    async restart(life) {
      const intent = await (await open(life)).intents.read();
      return !intent ? 'nothing' : intent.phase === 'cancelled' ? 'done' : 'pending';
    },
    effects: (sandbox) => unkeyedEffects(sandbox, ownIn(sandbox)[0]?.status === 'cancelled'),
  }));
