/*
 * Drives the paid registration client against a sandbox server and checks both what the member is
 * told and which register requests went out. `setUp` gives each scene its own store, server and
 * ticket; a test then bends the scene by changing the world directly or by planting a fault in one
 * reply. The ticket starts at 4500, and most sums below are read against that. Counting the sent
 * requests matters as much as the states, since a second registration is what the client has to
 * prevent.
 */
import { expect, test } from 'vitest';

import { createSandbox } from '../../../../sandbox/sandbox';
import { endRegistration, register, registrationView } from '../../../../sandbox/world/registrations';
import { securePaymentStorage } from '../../../core/session/sessionStorage';
import { testReader } from '../../../core/testing/replies';
import { connectSandbox } from '../../../core/testing/sandbox';
import { watchSessionExpiry } from '../../../core/testing/watchSessionExpiry';
import { createMemoryStore, setSecureStore } from '../../../platform/secureStore.node';
import { phoneCommercePorts } from '../../../wallet/nativeCommerce/openNativeCommerceClient';
import { paidActivityJournalKey } from '../../registration/olderRecords';
import { ticketOnSale } from '../../testing/ticketOnSale';
import { type ActivityRegistration, readPaidActivityRegistration } from './activityRegistration';
import { paidRecoveryPorts } from './createAndroidPaidActivityRegistrationClient';
import { createPaidActivityRegistrationClient } from './createPaidActivityRegistrationClient';
import { registrationState } from './paidRegistrationResult';
import type { PaidRegistrationOptions } from './paidRegistrationScope';

const REGISTER = 'POST /activities/{id}/register';
const UNCONFIRMED = '报名结果尚未确认，请核对原记录，不要重复报名';

async function setUp(changes: Partial<PaidRegistrationOptions> = {}) {
  // A new store for each scene, so that a journal or request from an earlier test can't settle
  // this one.
  setSecureStore(createMemoryStore());
  const sandbox = connectSandbox();
  const sale = ticketOnSale(sandbox, await sandbox.signIn());
  // `changes` is spread last, so a test can replace a gate or the recovery ports.
  const client = createPaidActivityRegistrationClient({
    ...sale.onPage,
    ...phoneCommercePorts(),
    isCurrent: () => true,
    canRegister: () => true,
    originalRequestRecovery: paidRecoveryPorts(),
    ...changes,
  });
  return {
    ...sandbox,
    ...sale,
    client,
    journalKey: paidActivityJournalKey(sale.account.id, sale.activity.id),
    // Registers in the sandbox's world without the client, so the phone holds no record of it and
    // `sent` doesn't count it.
    registerElsewhere: () => register(sandbox.world, sale.account, sale.activity),
  };
}

type Scene = Awaited<ReturnType<typeof setUp>>;

const { world: sample } = createSandbox();
/**
 * The names follow the order of the wanted statuses: `waiting` is the one that still has to be
 * paid, and the table of states below starts from it.
 */
const [waiting, arrived] = ['pending_payment', 'checked_in'].map((wanted) =>
  registrationView(
    sample,
    sample.registrations.all.find(({ status }) => status === wanted)!,
  ),
);
testReader('a paid registration', readPaidActivityRegistration, waiting, arrived);

// Some rows break two rules at once to pin down their order. With another ticket and the amount 1,
// the ticket is compared first and gives `needs_review`; a confirmed registration with the amount
// 1 is `price_changed`, since the amount comes before the status.
test.each<[Partial<ActivityRegistration>, string]>([
  [{}, 'awaiting_payment'],
  [{ ticketTypeId: 'another', amountMinor: 1 }, 'needs_review'],
  [{ status: 'confirmed', amountMinor: 1 }, 'price_changed'],
  [{ status: 'refunded' }, 'closed'],
  [{ status: 'refunding' }, 'needs_review'],
  [{ status: 'attended' }, 'confirmed'],
  [{ status: 'waitlisted' }, 'waitlisted'],
  [{ paymentExpiresAt: null }, 'needs_review'],
  [{ paymentExpiresAt: new Date(0).toISOString() }, 'expired'],
])('a registration with %o is %s', (change, state) => {
  const registration = readPaidActivityRegistration(waiting);
  const accepted = { ticketId: registration.ticketTypeId, expectedAmountMinor: registration.amountMinor };
  // The time passed is 0, so the sample's own deadline lies ahead. A deadline at exactly 0 has
  // already expired, because the comparison is `<=`.
  expect(registrationState({ ...registration, ...change }, accepted, 0)).toBe(state);
});

test('a seat is reserved once at the price shown, and stays the only one after it has ended', async () => {
  const { client, wish, sent, world } = await setUp();
  const first = client.begin(wish);
  // The first call isn't awaited yet and still holds the lock, so the second is refused instead of
  // waiting its turn.
  await expect(client.begin(wish)).rejects.toThrow('正在核对原报名，请勿重复操作');
  const { registration, choice } = await first;
  expect(choice).toMatchObject({ productId: registration?.id, expectedAmountMinor: 4500 });
  expect(sent(REGISTER)[0]?.body).toMatchObject({ attendeePhone: '13912345678', expectedPriceMinor: 4500 });

  endRegistration(world, world.registrations.byId(registration!.id)!);
  // What the phone has recorded still decides after the end: `begin` reports the closed
  // registration and sends nothing, so the count below stays at 1.
  expect(await client.begin(wish)).toMatchObject({ state: 'closed', choice: null });
  expect(sent(REGISTER)).toHaveLength(1);
});

// Each row spoils one scene before `begin`. A single registration made elsewhere would be taken
// over, as a later test shows, but two of them are refused.
test.each<[string, (scene: Scene) => unknown]>([
  ['票价已变化，请刷新活动后重新确认', ({ ticket }) => (ticket.priceMinor = 5000)],
  ['活动报名已截止', ({ activity, world }) => (activity.registrationEndsAt = world.timestamp())],
  [
    '票种名额尚未确认或已满',
    ({ ticket, activity }) => [(ticket.remaining = 0), (activity.waitlistEnabled = false)],
  ],
  ['请填写参加人姓名和有效手机号', ({ wish }) => (wish.attendeePhone = '123')],
  [UNCONFIRMED, ({ registerElsewhere }) => [registerElsewhere(), registerElsewhere()]],
  [
    UNCONFIRMED,
    ({ faults, wish }) => faults.once('GET /activities/{id}', { change: 'communityId', to: wish.ticketId }),
  ],
])('"%s" comes before anything is stored or sent', async (sentence, arrange) => {
  const scene = await setUp();
  arrange(scene);
  await expect(scene.client.begin(scene.wish)).rejects.toThrow(sentence);
  // `idle` shows that the refusal left neither a journal nor a stored request.
  expect(await scene.client.restore()).toMatchObject({ state: 'idle' });
  expect(scene.sent(REGISTER)).toEqual([]);
});

test('whoever comes second for the last seat waits, and has nothing to pay', async () => {
  const { client, wish, ticket, activity, world } = await setUp();
  ticket.remaining = 1;
  // Another account takes the only seat before `begin` runs.
  register(world, world.accounts.zhou, activity);
  expect(await client.begin(wish)).toMatchObject({ state: 'waitlisted', choice: null });
});

test('a request that never arrived goes again only when asked for, and only at its own price', async () => {
  const { client, wish, ticket, faults, sent } = await setUp();
  // The request counts as sent but doesn't reach the server. The second `begin` therefore looks it
  // up, gets `not_found` and sends nothing by itself.
  faults.once(REGISTER, { lost: 'before' });
  expect(await client.begin(wish)).toMatchObject({ state: 'pending' });
  expect(await client.begin(wish)).toMatchObject({
    state: 'pending',
    originalRequest: { state: 'not_found' },
  });
  ticket.priceMinor = 5000;
  await expect(client.retryOriginalRegistration()).rejects.toThrow('原票种或票价已变化');
  ticket.priceMinor = 4500;
  expect(await client.retryOriginalRegistration()).toMatchObject({ state: 'awaiting_payment' });
  // Two requests went out in all, the lost one and the retry. The equal keys show that the retry
  // is the original request and not a new registration.
  const [first, ...later] = sent(REGISTER).map(({ key }) => key);
  expect(later).toEqual([first]);
});

test('a registration made elsewhere is taken over, and forgotten only once it has ended', async () => {
  const { client, wish, registerElsewhere, world, sent } = await setUp();
  const held = registerElsewhere();
  // The wrong amount leaves no journal, so the `begin` that follows finds the registration by
  // itself and takes it over.
  await expect(client.resumeKnown(held.id, wish.ticketId, 1)).rejects.toThrow(UNCONFIRMED);
  expect(await client.begin(wish)).toMatchObject({
    state: 'awaiting_payment',
    registration: { id: held.id },
  });
  await expect(client.clearClosed()).rejects.toThrow('原报名尚未结束，请先核对状态');
  expect(sent(REGISTER)).toEqual([]);

  endRegistration(world, held);
  await client.clearClosed();
  // Once the journal is gone, the same wish leads to a new registration with an id of its own.
  expect((await client.begin(wish)).registration?.id).not.toBe(held.id);
});

// The journal's shape is exact and wants version 1, so another version or one more field makes it
// unreadable.
test.each([{ version: 2 }, { extra: true }])('a journal with %o blocks and stays', async (change) => {
  const { client, wish, registerElsewhere, journalKey } = await setUp();
  await client.resumeKnown(registerElsewhere().id, wish.ticketId, 4500);
  const damaged = JSON.stringify({
    ...JSON.parse((await securePaymentStorage.read(journalKey))!),
    ...change,
  });
  await securePaymentStorage.write(journalKey, damaged);
  await expect(client.begin(wish)).rejects.toThrow(UNCONFIRMED);
  await expect(client.clearClosed()).rejects.toThrow(UNCONFIRMED);
  // The text must outlast both attempts unchanged, because it may be the only trace of a
  // registration on this phone.
  expect(await securePaymentStorage.read(journalKey)).toBe(damaged);
});

test('an expired session leads to sign-in', async () => {
  const expired = watchSessionExpiry();
  const { client, wish, faults } = await setUp();
  faults.once('GET /me/activities', { refuse: 401 });
  await expect(client.begin(wish)).rejects.toMatchObject({ status: 401 });
  expect(expired).toHaveBeenCalledOnce();
});

test('where it is switched on, a new price can be accepted once, while it still holds', async () => {
  const texts = new Map<string, string>();
  const persistence = {
    read: async (key: string) => texts.get(key) ?? null,
    // Ignores the text that the caller expects to replace, and `has` is true right after `set`, so
    // each commit succeeds.
    commitIfUnchangedDurably: async (key: string, _: string | null, next: string) =>
      texts.set(key, next).has(key),
  };
  const originalRequestRecovery = { ...paidRecoveryPorts(), persistence, priceReconfirmation: true };
  const { client, wish, ticket, activity, faults } = await setUp({ originalRequestRecovery });
  activity.mode = 'offline';
  ticket.priceMinor = 5000;
  // The ticket really costs 5000, but one reply claims 4500. That lets `begin` get past its check
  // of the price and store the request before the real price stops it.
  faults.once('GET /activities/{id}', { change: 'tickets.0.priceMinor', to: 4500 });
  await expect(client.begin(wish)).rejects.toThrow('票价已变化，原请求已保留');

  const agreed = () => {};
  const stale = (await client.preparePriceRevision())!;
  ticket.priceMinor = 6000;
  await expect(client.confirmPriceRevision(stale, agreed)).rejects.toThrow('票价、票种名额或报名时间已变化');
  // The failed attempt at 5000 has used the offer up. Only a newly prepared one, made at 6000, can
  // be confirmed.
  await expect(client.confirmPriceRevision(stale, agreed)).rejects.toThrow(UNCONFIRMED);
  const offer = (await client.preparePriceRevision())!;
  expect((await client.confirmPriceRevision(offer, agreed)).choice?.expectedAmountMinor).toBe(6000);
});
