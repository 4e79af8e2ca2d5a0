import { randomUUID } from 'node:crypto';

import { afterEach, describe, expect, test, vi } from 'vitest';

import { endRegistration } from '../../../sandbox/world/registrations';
import { securePaymentStorage } from '../../core/session/sessionStorage';
import { testReader } from '../../core/testing/replies';
import { connectSandbox } from '../../core/testing/sandbox';
import { createMemoryStore, setSecureStore, type StoredValues } from '../../platform/secureStore.node';
import { androidRegistrationRecoveryPorts } from '../retention/androidRegistrationRecoveryPorts';
import { createAndroidRegistrationRecoveryPersistence } from '../retention/createAndroidRegistrationRecoveryPersistence';
import { createRegistrationRecoveryModule } from '../retention/module/createRegistrationRecoveryModule';
import { textDigest } from '../../core/journal/fingerprints';
import { createFreeEntryIntentStore } from './freeEntryIntentStore';
import { paidActivityJournalKey } from './olderRecords';
import { readRegistrationRequest } from './requestLookup';
import { openRecovery } from '../testing/openRecovery';

const REFUSAL = '原报名请求无法安全核对，记录已保留；不会自动重新报名或付款';
const REGISTER = 'POST /activities/{id}/register';
const LOOKUP = 'GET /activities/{id}/registration-requests/{key}';

async function setUp(amountMinor = 0) {
  const stored: StoredValues = new Map();
  setSecureStore(createMemoryStore(stored));
  const sandbox = connectSandbox();
  const token = await sandbox.signIn();
  const phone = openRecovery(sandbox, token, amountMinor);
  return {
    ...sandbox,
    ...phone,
    stored,
    holdsAttendee: () => [...stored.values()].join().includes('13912345678'),
  };
}

afterEach(() => vi.restoreAllMocks());

describe('a registration', () => {
  test('that is free is sent once, and only its receipt stays on the phone', async () => {
    const { open, begin, sent, holdsAttendee, ticket } = await setUp();
    expect(await open().lookup()).toMatchObject({ state: 'empty', ticketId: null });
    expect(sent(LOOKUP)).toEqual([]);

    const done = await begin();
    expect(done).toMatchObject({
      state: 'completed',
      ticketId: ticket.id,
      registration: { status: 'confirmed' },
    });
    expect(holdsAttendee()).toBe(false);
    expect(await open().begin(randomUUID(), 500, 'anything')).toEqual(done);
    expect(await open().retryOriginal()).toEqual(done);
    expect(sent(REGISTER)).toHaveLength(1);
  });

  test.each([0, 3000])(
    'of %i fen that never arrived goes out again only as it was stored',
    async (amount) => {
      const { open, begin, sent, faults } = await setUp(amount);
      faults.once(REGISTER, { lost: 'before' });
      expect(await begin()).toMatchObject({ state: 'unknown', mayRetryOriginalRequest: false });
      const again = await begin(open(), { attendeeName: '别人' });
      expect(again).toMatchObject({ state: 'not_found', mayRetryOriginalRequest: true });
      expect(sent(REGISTER)).toHaveLength(1);

      expect(await open().retryOriginal()).toMatchObject({ state: 'completed', amountMinor: amount });
      const [first, second] = sent(REGISTER);
      expect(first?.key).toMatch(/^[0-9a-f-]{36}$/);
      expect(second).toMatchObject({ key: first?.key, body: first?.body });
    },
  );

  test.each(['completed', 'pending', 'unavailable'] as const)(
    'whose reply was lost is not sent again when the server says %s',
    async (state) => {
      const { open, begin, sent, faults, world } = await setUp();
      faults.once(REGISTER, { lost: 'after' });
      await begin();
      world.registrations.requests[0]!.state = state;
      expect(await open().retryOriginal()).toMatchObject({ state, mayRetryOriginalRequest: false });
      expect(sent(REGISTER)).toHaveLength(1);
    },
  );

  test.each([
    [0, '票价已变化，当前不能免费报名。原请求已保留，请刷新活动核对，不会自动转为付费报名。'],
    [3000, '票价已变化，原请求已保留。请重新核对票价，不会修改原请求或自动重新报名、付款。'],
  ])('of %i fen whose price has changed bars one at the new price', async (amountMinor, sentence) => {
    const { open, begin, ticket, sent } = await setUp(amountMinor);
    ticket.priceMinor = 5000;
    await expect(begin()).rejects.toThrow(sentence);
    expect(await open().begin(ticket.id, 5000, '{}')).toMatchObject({ state: 'not_found', amountMinor });
    expect(await open().hasPriceRevision()).toBe(false);
    expect(await open().preparePriceRevision(5000)).toBeNull();
    expect(sent(REGISTER)).toHaveLength(1);
  });

  test('tells a changed request from any other conflict', async () => {
    const { open, begin } = await setUp();
    const refusing = (code: string) =>
      open({
        request: async (_, options) => {
          if (options?.method === 'POST') throw Object.assign(new Error('refused'), { status: 409, code });
          return { ...openReply, status: 'not_found', mayRetryOriginalRequest: true };
        },
      });
    expect(await begin(refusing('ACTIVITY_TICKET_SOLD_OUT'))).toMatchObject({ state: 'unknown' });
    await expect(refusing('ACTIVITY_REGISTRATION_REQUEST_CHANGED').retryOriginal()).rejects.toThrow(
      '报名请求与原记录不一致，原记录已保留。请查询原报名，不会修改原请求或重新报名。',
    );
  });

  test('reports an expired session at either request', async () => {
    const { open, begin, faults } = await setUp();
    const onSessionExpired = vi.fn();
    faults.once(REGISTER, { refuse: 401 });
    expect(await begin(open({ onSessionExpired }))).toMatchObject({ state: 'unknown' });
    faults.once(LOOKUP, { refuse: 401 });
    await expect(open({ onSessionExpired }).lookup()).rejects.toThrow(REFUSAL);
    expect(onSessionExpired).toHaveBeenCalledTimes(2);
  });

  test('under way refuses a second one, and lets a lookup wait', async () => {
    const { open, begin, faults, sent } = await setUp();
    const answer = faults.hold(REGISTER);
    const running = begin();
    await expect(begin()).rejects.toThrow('原操作仍在处理中，请勿重复提交');
    const waiting = open().lookup();
    answer();
    expect(await waiting).toEqual(await running);
    expect(sent(REGISTER)).toHaveLength(1);
  });

  test('is stored and not sent when the right to send ends on the way', async () => {
    const { open, begin, sent, holdsAttendee } = await setUp();
    await expect(begin(open({ canSubmit: () => !holdsAttendee() }))).rejects.toThrow(REFUSAL);
    expect(sent(REGISTER)).toEqual([]);
    expect(await open().retryOriginal()).toMatchObject({ state: 'completed' });
  });
});

test.each([
  ['a free one without freeOnly', 0, { freeOnly: undefined }],
  ['a paid one with freeOnly', 3000, { freeOnly: true }],
  ['another price', 3000, { expectedPriceMinor: 2999 }],
  ['another ticket', 0, { ticketTypeId: randomUUID() }],
  ['a name with a blank in front', 0, { attendeeName: ' 林' }],
  ['an answer that is no text', 0, { formAnswers: { age: 3 } }],
  ['a field more', 0, { coupon: 'x' }],
  ['a body that is too long', 0, { formAnswers: { a: 'x'.repeat(32_768) } }],
  ['a short key', 0, {}, 'k'.repeat(15)],
  ['no secure key', 3000, {}, ''],
])('%s is refused unwritten, and blocks nothing', async (_, amount, fields, key: string = randomUUID()) => {
  const { open, begin, holdsAttendee } = await setUp(amount);
  await expect(begin(open({ secureRequestKey: () => key }), fields)).rejects.toThrow(REFUSAL);
  expect(holdsAttendee()).toBe(false);
  expect(await begin()).toMatchObject({ state: 'completed' });
});

test.each([
  [LOOKUP, 'requestKey', randomUUID()],
  [LOOKUP, 'ticketTypeId', randomUUID()],
  [LOOKUP, 'recordStatus', 'unavailable'],
  [LOOKUP, 'mayStartNewIntent', true],
  ['GET /activity-registrations/{id}', 'activityId', randomUUID()],
  ['GET /activity-registrations/{id}', 'ticketTypeId', randomUUID()],
  ['GET /activity-registrations/{id}', 'amountMinor', 1],
  ['GET /activity-registrations/{id}', 'status', 'waitlisted'],
])('%s with another %s is no receipt, and the body stays', async (route, change, to) => {
  const { begin, faults, holdsAttendee } = await setUp();
  faults.once(route, { change, to });
  await expect(begin()).rejects.toThrow(REFUSAL);
  expect(holdsAttendee()).toBe(true);
});

describe('what the phone holds', () => {
  test('blocks the activity for this run when its write is refused', async () => {
    const { open, begin, sent } = await setUp(3000);
    const persistence = { read: async () => null, commitIfUnchangedDurably: async () => false };
    await expect(begin(open({ persistence }))).rejects.toThrow(REFUSAL);
    expect(open().canBegin()).toBe(false);
    await expect(open().lookup()).rejects.toThrow(REFUSAL);
    expect(sent(REGISTER)).toEqual([]);
  });

  test('blocks it too when the app leaves during the write', async () => {
    const { open, begin, sent, holdsAttendee } = await setUp();
    await expect(begin(open({ isCurrent: () => !holdsAttendee() }))).rejects.toThrow(REFUSAL);
    expect(open().canBegin()).toBe(false);
    expect(sent(REGISTER)).toEqual([]);
  });

  test.each([
    ['another attendee', 0, '13912345678', '13900000000'],
    ['another environment', 3000, /environment\\":\\"/, '$&x'],
    ['another version', 3000, /version\\":1/, '$&0'],
  ])('is refused and kept when it names %s', async (_, amount, found, put) => {
    const { open, begin, faults, stored, sent } = await setUp(amount);
    faults.once(REGISTER, { lost: 'before' });
    await begin();
    for (const [key, text] of stored) stored.set(key, text?.replace(found, put) ?? null);
    const damaged = new Map(stored);
    await expect(open().retryOriginal()).rejects.toThrow(REFUSAL);
    await expect(begin()).rejects.toThrow(REFUSAL);
    expect(stored).toEqual(damaged);
    expect(sent(REGISTER)).toHaveLength(1);
  });

  test('is looked up and never sent while the retention is away', async () => {
    const { open, begin, faults, sent, scope } = await setUp();
    faults.once(REGISTER, { lost: 'before' });
    await begin();
    const older = {
      ...createRegistrationRecoveryModule(securePaymentStorage),
      resumeRegistrationRetention: null,
    };
    const persistence = createAndroidRegistrationRecoveryPersistence(() => older, textDigest);
    const found = await open({ persistence }).retryOriginal();
    expect(found).toMatchObject({ state: 'not_found', mayRetryOriginalRequest: false });

    const elsewhere = open({ persistence, scope: { ...scope, activityId: randomUUID() } });
    await expect(begin(elsewhere)).rejects.toThrow(REFUSAL);
    expect(sent(REGISTER)).toHaveLength(1);
  });

  test('loses its body at the next lookup when that has failed once', async () => {
    const { open, begin, holdsAttendee, scope } = await setUp();
    const { retention } = androidRegistrationRecoveryPorts(scope.apiBaseUrl, scope.environment).persistence;
    vi.spyOn(retention!, 'redact').mockRejectedValueOnce(new Error('The disk is full.'));
    expect(await begin()).toMatchObject({ state: 'completed' });
    expect(holdsAttendee()).toBe(true);
    await open().lookup();
    expect(holdsAttendee()).toBe(false);
  });

  test('of an adopted ticket bars every operation', async () => {
    const { open, begin, stored, scope } = await setUp();
    stored.set(paidActivityJournalKey(scope.accountId, scope.activityId), '{}');
    for (const operation of [begin, open().lookup, open().hasOriginal, open().retryOriginal]) {
      await expect(operation()).rejects.toThrow(REFUSAL);
    }
  });

  test('of a cancellation lets a lookup through only when phone and server agree that it is done', async () => {
    const { open, begin, scope, ticket, world } = await setUp();
    await begin();
    const { registration } = world.registrations.requests[0]!;
    const intents = createFreeEntryIntentStore({
      kind: 'activity',
      accountId: scope.accountId,
      apiUrl: scope.apiBaseUrl,
      entityId: scope.activityId,
      storage: securePaymentStorage,
      isCurrent: () => true,
    });
    const intent = { ...intents.begin(scope.communityId, ticket.id), recordId: registration.id };

    await intents.write({ ...intent, phase: 'cancelled' });
    await expect(open().lookup()).rejects.toThrow(REFUSAL);
    endRegistration(world, registration);
    expect(await open().lookup()).toMatchObject({
      state: 'completed',
      registration: { status: 'cancelled' },
    });
    await expect(begin()).rejects.toThrow(REFUSAL);

    for (const other of [{ phase: 'cancelling' }, { phase: 'cancelled', recordId: randomUUID() }] as const) {
      await intents.write({ ...intent, ...other });
      await expect(open().lookup()).rejects.toThrow(REFUSAL);
    }
  });
});

test('a scope is taken as it is written or not at all', async () => {
  const { open, scope } = await setUp();
  const withActivity = (activityId: string) => () => open({ scope: { ...scope, activityId } });
  expect(withActivity(scope.activityId.toUpperCase())).toThrow(REFUSAL);
  expect(withActivity('../me')).toThrow('原记录标识不可验证，请重新进入核对');
  await expect(open({ enabled: false }).lookup()).rejects.toThrow(REFUSAL);
});

const openReply = {
  status: 'pending',
  provesNotApplied: false,
  mayRetryOriginalRequest: false,
  mayStartNewIntent: false,
};
const asked = { requestKey: randomUUID(), activityId: randomUUID(), ticketId: randomUUID() };

test.each([{ status: 'not_found' }, { mayRetryOriginalRequest: true }, { hint: 'wait' }])(
  'an open request with %o is refused',
  (change) => expect(() => readRegistrationRequest({ ...openReply, ...change }, asked)).toThrow(REFUSAL),
);

testReader('the lookup of a request', (reply) => readRegistrationRequest(reply, asked), {
  status: 'completed',
  requestKey: asked.requestKey,
  activityId: asked.activityId,
  ticketTypeId: asked.ticketId,
  registrationId: randomUUID(),
  registrationStatus: 'confirmed',
  recordStatus: 'available',
  completedAt: '2026-05-01T08:00:00Z',
  mayRetryOriginalRequest: false,
  mayStartNewIntent: false,
});
