import { expect, test } from 'vitest';

import type { Sandbox } from '../../../../sandbox/sandbox';
import { type Life, surviveCrashes } from '../../../core/testing/crashes';
import { connectSandbox } from '../../../core/testing/sandbox';
import { watchSessionExpiry } from '../../../core/testing/watchSessionExpiry';
import type { IOSCourseDiamondConfiguration } from './createCourseDiamondPurchase';

const QUOTE = 'POST /courses/{id}/diamond-quote';
const DEBIT = 'POST /courses/{id}/diamond-purchase';
const LOOKUP = 'GET /courses/{id}/diamond-purchase';
const { signal } = new AbortController();

type Settings = Partial<IOSCourseDiamondConfiguration>;

/** Loads the code at each call, since every life of a crash test has it afresh. */
async function clientOf({ world }: Pick<Sandbox, 'world'>, token: string, settings: Settings = {}) {
  const { createCourseDiamondPurchase } = await import('./createCourseDiamondPurchase');
  const { unguardedRequest } = await import('../../../core/testing/unguardedRequest');
  const client = createCourseDiamondPurchase({
    scope: { accountId: world.accounts.lin.id, courseId: world.courses.titled('第一卷胶片').id, token },
    current: () => true,
    enabled: true,
    recoveryEnabled: true,
    resolutionEnabled: true,
    request: (path, options) => unguardedRequest(path, options, token),
    ...settings,
  });
  return { ...client, buy: async () => client.purchase(await client.quote(signal), signal) };
}

async function open(settings?: Settings) {
  const sandbox = connectSandbox();
  const token = await sandbox.signIn();
  const wallet = sandbox.world.diamonds.of(sandbox.world.accounts.lin.id);
  const another = (others?: Settings) => clientOf(sandbox, token, others);
  return { ...sandbox, wallet, another, client: await another(settings) };
}

const refusedAs = (kind: string, operation: Promise<unknown>) =>
  expect(operation).rejects.toMatchObject({ kind });

test.each(['recover', 'resolveOriginal'])('a debit whose reply was lost is settled by %s', async (way) => {
  const { client, faults, wallet, sent } = await open();
  const before = wallet.availableDiamonds;
  faults.once(DEBIT, { lost: 'after' });
  await refusedAs('network', client.buy());
  await refusedAs('existing', client.quote(signal));
  const original = (await client.readLocal())!;
  await (way === 'recover' ? client.recover(signal) : client.resolveOriginal(signal, true, original));
  expect((await client.readLocal())?.receipt).toMatchObject({ status: 'paid', diamondAmount: 6900 });
  expect([sent(DEBIT).length, wallet.availableDiamonds]).toEqual([1, before - 6900]);
});

test('a debit that never arrived is closed, and only a fresh quote of the same client replaces it', async () => {
  const { client, another, faults, sent } = await open();
  faults.once(DEBIT, { lost: 'before' });
  await refusedAs('network', client.buy());
  const { original, receipt } = (await client.recover(signal))!;
  expect(receipt).toBeNull();
  await refusedAs('resolution', client.resolveOriginal(signal, false, original));
  await refusedAs('retired', client.resolveOriginal(signal, true, { ...original, operationKey: 'other' }));
  await client.resolveOriginal(signal, true, original);
  expect(await client.recover(signal)).toMatchObject({ receipt: null, retryAllowed: true });
  expect(sent(LOOKUP)).toHaveLength(1);

  faults.once(QUOTE, { change: 'quoteId', to: original.quote.quoteId.toUpperCase() });
  await refusedAs('quote', client.quote(signal));
  const quote = await client.quote(signal);
  await refusedAs('existing', (await another()).purchase(quote, signal));
  const bought = await client.purchase(quote, signal);
  expect(bought.receipt?.status).toBe('paid');
  expect(bought.operationKey).not.toBe(original.operationKey);
});

test('nothing is recorded or debited without the switch, the diamonds or the page', async () => {
  const { client, another, wallet, sent } = await open();
  const [quote] = await Promise.all([client.quote(signal), refusedAs('existing', client.recover(signal))]);
  const shut = await another({ enabled: false, recoveryEnabled: false });
  await refusedAs('unavailable', shut.purchase(quote, signal));
  await refusedAs('recovery', shut.recover(signal));
  await refusedAs('retired', client.purchase(quote, AbortSignal.abort()));
  const asked = sent('GET /auth/me').length;
  const leaving = await another({ current: () => sent('GET /auth/me').length < asked + 2 });
  await refusedAs('retired', leaving.purchase(quote, signal));
  wallet.availableDiamonds = quote.diamondAmount - 1;
  await refusedAs('rights', client.purchase(quote, signal));
  expect([await client.readLocal(), sent(DEBIT)]).toEqual([null, []]);
});

test("the app's own request is stopped by the guard, and reports an expired session", async () => {
  const expired = watchSessionExpiry();
  const { client, faults, sent } = await open({ request: undefined });
  await expect(client.buy()).rejects.toThrow();
  expect(sent(DEBIT)).toEqual([]);
  faults.once('GET /auth/me', { refuse: 401 });
  await expect(client.quote(signal)).rejects.toMatchObject({ status: 401 });
  expect(expired).toHaveBeenCalledOnce();
});

test('a course is debited once, wherever the app is killed', () => {
  const opened = ({ sandbox, token }: Life) => clientOf(sandbox, token);
  return surviveCrashes({
    effects: ({ world }) =>
      world.coursePurchases.all.filter(({ operationKey }) => operationKey.startsWith('ios-course-')).length,
    write: async (life) => (await opened(life)).buy(),
    async restart(life) {
      const found = await (await opened(life)).recover(signal);
      return found?.receipt ? 'done' : found ? 'pending' : 'nothing';
    },
  });
}, 120_000);
