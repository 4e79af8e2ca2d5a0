import { expect, test } from 'vitest';

import { type Life, surviveCrashes } from '../../core/testing/crashes';
import { connectSandbox } from '../../core/testing/sandbox';
import type { SecureStore } from '../../platform/ports';
import { createMemoryStore, type StoredValues } from '../../platform/secureStore.node';
import { openRecovery } from '../testing/openRecovery';

const REFUSAL = '原报名请求无法安全核对，记录已保留；不会自动重新报名或付款';
const REGISTER = 'POST /activities/{id}/register';
const agreed = async () => {};

/** Unlike the phone's, this persistence takes any key and replaces texts. */
const reconfirming = (store: SecureStore) => ({
  priceReconfirmation: true,
  persistence: {
    read: (key: string) => store.read(key),
    async commitIfUnchangedDurably(key: string, expected: string | null, next: string) {
      if ((await store.read(key)) !== expected) return false;
      await store.write(key, next);
      return true;
    },
  },
});

/** A request that the server has refused, because the ticket now costs 50 yuan. */
async function refusedForItsPrice(amountMinor = 3000) {
  const stored: StoredValues = new Map();
  const sandbox = connectSandbox();
  const phone = openRecovery(sandbox, await sandbox.signIn(), amountMinor);
  const open = () => phone.open(reconfirming(createMemoryStore(stored)));
  const recovery = open();
  phone.ticket.priceMinor = 5000;
  await expect(phone.begin(recovery)).rejects.toThrow('票价已变化');
  const accept = async (price: number, onConfirm = agreed) =>
    recovery.confirmPriceRevision((await recovery.preparePriceRevision(price))!, onConfirm);
  return { ...sandbox, ticket: phone.ticket, stored, open, recovery, accept };
}

test('the new price goes out under the same key, with nothing else changed', async () => {
  const { recovery, open, accept, sent, world } = await refusedForItsPrice();
  expect(await recovery.hasPriceRevision()).toBe(true);
  expect(await accept(5000)).toMatchObject({ state: 'completed', amountMinor: 5000 });
  expect(await open().lookup()).toMatchObject({ state: 'completed', amountMinor: 5000 });
  const [first, second] = sent(REGISTER);
  expect(second?.key).toBe(first?.key);
  expect(world.registrations.requests[0]?.body).toBe(JSON.stringify(first?.body).replace(':3000}', ':5000}'));
});

test('neither the old price, nor no price, nor a free request can be revised', async () => {
  const { recovery } = await refusedForItsPrice();
  expect(await recovery.preparePriceRevision(3000)).toBeNull();
  await expect(recovery.preparePriceRevision(0)).rejects.toThrow(REFUSAL);
  const free = await refusedForItsPrice(0);
  expect(await free.recovery.preparePriceRevision(5000)).toBeNull();
  expect(free.stored.size).toBe(1);
});

test('a revision serves once, where it was prepared, and ends the retries of the original', async () => {
  const { recovery, open, sent } = await refusedForItsPrice();
  const revision = (await recovery.preparePriceRevision(5000))!;
  await expect(open().confirmPriceRevision(revision, agreed)).rejects.toThrow(REFUSAL);
  const soldOut = () => Promise.reject(new Error('名额已满'));
  await expect(recovery.confirmPriceRevision(revision, soldOut)).rejects.toThrow('名额已满');
  await expect(recovery.confirmPriceRevision(revision, agreed)).rejects.toThrow(REFUSAL);
  expect(await recovery.retryOriginal()).toMatchObject({
    state: 'not_found',
    mayRetryOriginalRequest: false,
  });
  expect(sent(REGISTER)).toHaveLength(1);
});

test('after an attempt without an answer, only its own price can be sent', async () => {
  const { recovery, accept, faults } = await refusedForItsPrice();
  faults.once(REGISTER, { lost: 'before' });
  expect(await accept(5000)).toMatchObject({ state: 'unknown' });
  expect(await recovery.preparePriceRevision(6000)).toBeNull();
  expect(await accept(5000)).toMatchObject({ state: 'completed' });
});

test('a seventeenth revision and a sixty-fifth attempt are refused unsent', async () => {
  const { accept, sent } = await refusedForItsPrice();
  for (let price = 1; price <= 16; price++) await expect(accept(price)).rejects.toThrow('票价已变化');
  await expect(accept(17)).rejects.toThrow(REFUSAL);
  while (sent(REGISTER).length < 64) await expect(accept(16)).rejects.toThrow('票价已变化');
  await expect(accept(16)).rejects.toThrow(REFUSAL);
  expect(sent(REGISTER)).toHaveLength(64);
});

test.each([
  { originalRaw: '{}' },
  { attempts: ['{}'], rejections: [] },
  { revisions: [{ amountMinor: 1, body: '{}' }] },
])('a journal with %o is refused and kept', async (change) => {
  const { recovery, stored } = await refusedForItsPrice();
  const [key, text] = [...stored].find(([name]) => name.endsWith('.price-revisions.v1'))!;
  const damaged = JSON.stringify({ ...JSON.parse(text!), ...change });
  stored.set(key, damaged);
  await expect(recovery.retryOriginal()).rejects.toThrow(REFUSAL);
  expect(stored.get(key)).toBe(damaged);
});

test('a revision survives a crash anywhere', { timeout: 120_000 }, () => {
  async function load({ sandbox, token }: Life) {
    const { secureStore } = await import('../../platform/secureStore');
    const phone = (await import('../testing/openRecovery')).openRecovery(sandbox, token, 3000);
    phone.ticket.priceMinor = 5000;
    return { ...phone, recovery: phone.open(reconfirming(secureStore)) };
  }
  return surviveCrashes({
    async write(life) {
      const { begin, recovery } = await load(life);
      await begin(recovery).catch((failure: Error) => {
        if (!failure.message.startsWith('票价已变化')) throw failure;
      });
      const revision = await recovery.preparePriceRevision(5000);
      if (revision) await recovery.confirmPriceRevision(revision, agreed);
    },
    async restart(life) {
      const { state } = await (await load(life)).recovery.lookup();
      return state === 'empty' ? 'nothing' : state === 'completed' ? 'done' : 'pending';
    },
    effects: ({ world }) => world.registrations.requests.length,
  });
});
