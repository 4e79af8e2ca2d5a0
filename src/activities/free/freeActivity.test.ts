/*
 * Drives the free-activity clients against a sandbox server and checks both the results and the
 * requests that left the phone. Each scene has a fresh secure store, one activity and its first
 * ticket, and members who can register with or without a stored original request. Faults alter,
 * refuse, hold or lose single answers, and the counts of sent requests show that nothing was sent
 * twice.
 */
import { describe, expect, test, vi } from 'vitest';

import type { Account } from '../../../sandbox/world/accounts';
import type { Activity } from '../../../sandbox/world/activities';
import { endRegistration, register } from '../../../sandbox/world/registrations';
import { API_URL, apiRequest } from '../../core/api';
import { securePaymentStorage } from '../../core/session/sessionStorage';
import { connectSandbox } from '../../core/testing/sandbox';
import { createMemoryStore, setSecureStore } from '../../platform/secureStore.node';
import { createAndroidFreeActivityRegistrationClient } from './createAndroidFreeActivityRegistrationClient';
import { createFreeActivityClient } from './createFreeActivityClient';
import { freeActivityRegistrationEnabled } from './freeActivityRegistrationEnabled';
import type { FreeActivityOptions } from './freeActivityScope';

const REGISTER = 'POST /activities/{id}/register';
const CANCEL = 'POST /activity-registrations/{id}/cancel';
const REREAD = 'GET /activity-registrations/{id}';
const PAST = '2020-01-01T00:00:00.000Z';

/**
 * Titles choose the starting situation: the default activity has room, while others in this file
 * lead to the waiting list or have one seat left.
 */
function setUp(title = '旧书交换日') {
  // A new store for each scene, so no stored request leaks from one test into the next.
  setSecureStore(createMemoryStore());
  const sandbox = connectSandbox();
  const { world } = sandbox;
  const activity = world.activities.titled(title);
  const ticket = activity.tickets[0]!;

  // Changes are spread last and so win over the defaults, even when a value is undefined.
  function member(account: Account, changes: Partial<FreeActivityOptions> = {}) {
    const options = {
      accountId: account.id,
      token: world.sessions.open(account),
      apiUrl: `${API_URL}/`,
      request: apiRequest,
      storage: securePaymentStorage,
      freeOnlyEnabled: true,
      isCurrent: () => true,
      ...changes,
    };
    // Both clients share the account, the address and the storage, so what one records the other
    // finds.
    const plain = createFreeActivityClient(options);
    const keyed = createAndroidFreeActivityRegistrationClient({
      ...options,
      communityId: activity.communityId,
    });
    // The blanks around the name are deliberate: the request is expected to carry it without them.
    const wish = [activity.id, ticket.id, ' 小周 ', '13900000000', {}] as const;
    return {
      plain,
      keyed,
      register: () => keyed.register(...wish),
      registerDirectly: () => plain.register(...wish),
      retry: () => keyed.retryOriginalRegistration(activity.id),
    };
  }
  // Registers directly in the world, as another device would, leaving no request and no record on
  // this phone.
  const elsewhere = () => register(world, world.accounts.zhou, activity);
  return { ...sandbox, activity, ticket, member, elsewhere, zhou: member(world.accounts.zhou) };
}
type Scene = ReturnType<typeof setUp>;

describe('registering', () => {
  test('sends one keyed request, and never another, not even after a cancellation', async () => {
    const { zhou, ticket, activity, sent } = setUp();
    const { registration, ...result } = await zhou.register();
    expect(result).toEqual({ outcome: 'already_registered', proof: 'current_record' });
    expect(registration.status).toBe('confirmed');

    // The plain client cancels what the keyed one registered.
    await zhou.plain.cancel(registration.id, activity.id);
    // Wishing again answers with the same, now cancelled, registration, since the stored original
    // still stands for this activity.
    expect((await zhou.register()).registration).toMatchObject({ id: registration.id, status: 'cancelled' });
    const attendee = { attendeeName: '小周', attendeePhone: '13900000000', formAnswers: {} };
    // The list must match in full, so a second registration request would fail here.
    expect(sent(REGISTER)).toMatchObject([
      { key: expect.any(String), body: { ticketTypeId: ticket.id, ...attendee, freeOnly: true } },
    ]);
  });

  test.each<[string, (scene: Scene) => unknown]>([
    ['该票种不是免费票或价格已变化，请重新选择', ({ ticket }) => (ticket.priceMinor = 1)],
    ['票种名额暂未确认，请刷新活动', ({ ticket }) => (ticket.remaining = -1)],
    [
      '该票种名额已满',
      ({ ticket, activity }) => [(ticket.remaining = 0), (activity.waitlistEnabled = false)],
    ],
    ['活动报名已截止，可查看已有报名记录。', ({ activity }) => (activity.registrationEndsAt = PAST)],
    ['报名所在社群已变化，请返回核对', (s) => (s.activity.communityId = s.world.communities.hiking.id)],
    ['本人报名读取不完整，请查询原结果', ({ faults }) => faults.once('GET /me/activities', { answer: '{}' })],
  ])('stops with “%s”, and leaves no request behind', async (sentence, spoil) => {
    const scene = setUp();
    spoil(scene);
    await expect(scene.zhou.register()).rejects.toThrow(sentence);
    // 'empty' shows that the refusal came before any original was stored, so the member can simply
    // try again.
    expect((await scene.zhou.keyed.lookupOriginalRegistration(scene.activity.id)).state).toBe('empty');
    expect(scene.sent('POST')).toEqual([]);
  });

  test('finds a registration from another device, and passes over a cancelled one', async () => {
    const { zhou, elsewhere, world, sent } = setUp('清晨湿地观鸟');
    // This activity puts the newcomer on the waiting list, and that place counts as a registration
    // already held.
    const waiting = elsewhere();
    expect((await zhou.register()).registration).toMatchObject({ id: waiting.id, status: 'waitlisted' });
    expect(sent(REGISTER)).toEqual([]);
    endRegistration(world, waiting);
    // A cancelled registration from elsewhere has no original on this phone, so a new one may be
    // made.
    expect((await zhou.register()).registration.id).not.toBe(waiting.id);
  });

  test('needs the switch of its caller', async () => {
    const { member, world } = setUp();
    // The keyed client treats the missing switch as off, whatever the environment allows.
    await expect(member(world.accounts.zhou, { freeOnlyEnabled: undefined }).register()).rejects.toThrow(
      '安全报名记录尚未就绪，不能提交新的姓名手机号',
    );
  });

  test('holds the lock of the whole account: a cancellation is refused, a lookup waits', async () => {
    const { zhou, faults, activity, world, sent } = setUp();
    // It belongs to another activity, which shows that the lock covers the account and not one
    // activity.
    const other = register(world, world.accounts.zhou, world.activities.titled('街坊修理日'));
    // Holds the answer back until the returned function is called, so the registration keeps the
    // lock meanwhile.
    const answer = faults.hold(REGISTER);
    const registering = zhou.register();
    // Not awaited yet, because it can finish only after the registration has.
    const lookup = zhou.keyed.lookupOriginalRegistration(activity.id);
    await expect(zhou.plain.cancel(other.id)).rejects.toThrow('原操作仍在处理中，请勿重复提交');
    // Makes sure the request has really left before its answer is released.
    await vi.waitFor(() => expect(sent(REGISTER)).toHaveLength(1));
    answer();
    await registering;
    expect((await lookup).state).toBe('completed');
  });

  test('sends nothing once the page is gone, and reports an expired session only before that', async () => {
    const { member, world, faults, sent } = setUp();
    const onSessionExpired = vi.fn();
    // The page counts as gone from the moment the member's registrations are first asked for.
    const isCurrent = () => sent('GET /me/activities').length === 0;
    const zhou = member(world.accounts.zhou, { isCurrent, onSessionExpired });
    // This refusal comes before that moment, so it's reported as an expired session.
    faults.once('GET /activities/{id}', { refuse: 401 });
    await expect(zhou.register()).rejects.toMatchObject({ status: 401 });
    // The same status now arrives after the page is gone, so the change of page is reported
    // instead and the callback stays at one call.
    faults.once('GET /me/activities', { refuse: 401 });
    await expect(zhou.register()).rejects.toThrow('账号、页面或前后台状态已变化，请查询原记录');
    expect(onSessionExpired).toHaveBeenCalledOnce();
    expect(sent('POST')).toEqual([]);
  });
});

describe('two members who want the last seat', () => {
  // Both members register at once. The results are settled rather than awaited together, because
  // one of them may be refused, and both requests must have left for it to be a race.
  async function race(changes: Partial<Activity>) {
    const scene = setUp('去菜场认菜');
    Object.assign(scene.activity, changes);
    const members = [scene.zhou, scene.member(scene.world.accounts.lin)];
    const results = await Promise.allSettled(members.map((one) => one.register()));
    expect(scene.sent(REGISTER)).toHaveLength(2);
    expect(scene.ticket.remaining).toBe(0);
    return { ...scene, members, results };
  }

  test('one gets it, and the other waits and moves up when it is given back', async () => {
    const { world, activity, zhou, members } = await race({});
    // The list has the newest registration first, hence the reversed names.
    const [second, first] = world.registrations.ofActivity(activity.id);
    expect([first?.status, second?.status]).toEqual(['confirmed', 'waitlisted']);
    // Either member may have come first, so the winner is found by account.
    const winner = first?.accountId === world.accounts.zhou.id ? zhou : members[1]!;
    await winner.plain.cancel(first!.id);
    // The same object from the world is read again after the cancellation, and now shows the seat
    // it moved up to.
    expect(second?.status).toBe('confirmed');
  });

  test('without a waiting list the other keeps the request until a seat is free', async () => {
    const { results, members, ticket, sent } = await race({ waitlistEnabled: false });
    // Results keep the order of the members, so the index of the refusal finds its member.
    const loser = members[results.findIndex(({ status }) => status === 'rejected')]!;
    // Registering anew is refused while the original is stored. Only a retry may send it again.
    await expect(loser.register()).rejects.toThrow('原报名暂未查到；仅可明确重试同一原请求，不可重新报名');
    // A retry checks for room first and keeps the original when there is none.
    await expect(loser.retry()).rejects.toThrow('原票种名额尚未确认或已满，原请求已保留');
    ticket.remaining = 1;
    expect((await loser.retry()).registration.status).toBe('confirmed');
    // Two members make two keys, however many requests left, so the retry reused the key of its
    // original.
    expect(new Set(sent(REGISTER).map(({ key }) => key)).size).toBe(2);
  });
});

describe('sending the original again', () => {
  test('is refused once the ticket has a price', async () => {
    const { zhou, faults, ticket, sent } = setUp();
    // The request is lost before it takes hold, so the phone can't tell whether it registered.
    faults.once(REGISTER, { lost: 'before' });
    await expect(zhou.register()).rejects.toThrow('原报名结果尚未确认，记录已保留；不会自动重试或付款');
    ticket.priceMinor = 500;
    await expect(zhou.retry()).rejects.toThrow('原票种或票价已变化，原请求已保留，不会重新报名');
    // The price is checked before sending, so the count stays at the one lost request.
    expect(sent(REGISTER)).toHaveLength(1);
  });

  test('sends nothing when the server knows the request', async () => {
    const { zhou, faults, world, sent } = setUp();
    // Here the server did take the request and only the answer is lost.
    faults.once(REGISTER, { lost: 'after' });
    await expect(zhou.register()).rejects.toThrow('原报名结果尚未确认');
    const request = world.registrations.requests[0]!;
    // While the server still calls the request pending, a retry neither sends nor reports success.
    request.state = 'pending';
    await expect(zhou.retry()).rejects.toThrow('原报名结果尚未确认，记录已保留；不会自动重试或付款');
    request.state = 'completed';
    // Once it's completed, the retry returns the registration the server already made.
    expect((await zhou.retry()).registration.id).toBe(request.registration.id);
    expect(sent(REGISTER)).toHaveLength(1);
  });
});

describe('registering without an original request', () => {
  test.each([
    ['旧书交换日', 'confirmed'],
    ['清晨湿地观鸟', 'waitlisted'],
  ])('%s ends %s, and a second wish only reads', async (title, outcome) => {
    const { zhou, sent } = setUp(title);
    // The proof differs by path: a receipt from the request itself, then the record found by
    // reading.
    expect(await zhou.registerDirectly()).toMatchObject({ outcome, proof: 'post_receipt' });
    expect(await zhou.registerDirectly()).toMatchObject({
      outcome: 'already_registered',
      proof: 'current_record',
    });
    expect(sent(REGISTER)).toHaveLength(1);
  });

  // Each row alters one value in one answer. The first two spoil the reply to the request, the
  // last the reread after it: a confirmed reply with a waitlisted reread proves nothing.
  test.each([
    [REGISTER, 'registration.amountMinor', 5, '报名结果待确认，请查询原记录；不会创建支付订单'],
    [REGISTER, 'outcome', 'pending_payment', '报名结果待确认，请查询原记录；不会创建支付订单'],
    [REREAD, 'status', 'waitlisted', '报名结果还没确认，请查看我的活动，先不要重复报名'],
  ])('%s with another %s is no receipt', async (route, change, to, sentence) => {
    const { zhou, faults } = setUp();
    faults.once(route, { change, to });
    await expect(zhou.registerDirectly()).rejects.toThrow(sentence);
  });

  test('goes ahead again only after the member was told of the cancellation', async () => {
    const { zhou, world } = setUp();
    const { registration } = await zhou.registerDirectly();
    // The registration ends on the server, and the phone's own record doesn't know yet.
    endRegistration(world, world.registrations.byId(registration.id)!);
    // The first wish only tells the member about the cancellation. The second, made knowingly,
    // goes through with a new registration.
    await expect(zhou.registerDirectly()).rejects.toThrow(
      '原报名已确认取消；需要重新报名时请手动再选票种提交',
    );
    expect((await zhou.registerDirectly()).outcome).toBe('confirmed');
  });
});

describe('cancelling', () => {
  // Each row gives the sentence, then the changes to the registration and those to the activity.
  test.each<[string, object, Partial<Activity>]>([
    ['此入口仅取消免费报名，付费退款请走售后流程', { amountMinor: 500 }, {}],
    ['当前报名状态不可取消', { status: 'checked_in' }, {}],
    ['报名与当前活动不匹配，请刷新原记录', { activityId: crypto.randomUUID() }, {}],
    ['活动已开始，无法直接取消报名；请联系组织者。', {}, { startsAt: PAST }],
  ])('stops with “%s”', async (sentence, ofRegistration, ofActivity) => {
    const { zhou, elsewhere, activity, sent } = setUp();
    // Changes the registration in the world itself, so the client meets the altered values when it
    // reads.
    const { id } = Object.assign(elsewhere(), ofRegistration);
    Object.assign(activity, ofActivity);
    await expect(zhou.plain.cancel(id, activity.id)).rejects.toThrow(sentence);
    expect(sent('POST')).toEqual([]);
  });

  test('is never sent twice, and settles once the server shows it', async () => {
    const { zhou, faults, world, activity, sent } = setUp();
    const { id } = (await zhou.register()).registration;
    // The server cancels, but its reply claims otherwise, so the record on the phone stays at
    // 'cancelling'.
    faults.once(CANCEL, { change: 'status', to: 'confirmed' });
    await expect(zhou.plain.cancel(id)).rejects.toThrow('取消结果待确认，请刷新原记录');
    // This read makes the registration look cancellable again. Only the phone's record now
    // prevents a second request.
    faults.once(REREAD, { change: 'status', to: 'confirmed' });
    await expect(zhou.plain.cancel(id)).rejects.toThrow(
      '原操作结果尚未确认，请查询原报名记录；不会重复取消或重新报名',
    );

    // With a true answer the cancellation settles by reading alone, which the single request below
    // confirms.
    expect((await zhou.plain.cancel(id)).status).toBe(world.registrations.byId(id)?.status);
    expect((await zhou.keyed.lookupOriginalRegistration(activity.id)).registration?.status).toBe('cancelled');
    expect(sent(CANCEL)).toHaveLength(1);
  });
});

// Trailing slashes on the address don't switch registration off, while a preview environment does.
test.each([
  [`${API_URL}//`, undefined, true],
  [API_URL, 'preview', false],
  [API_URL.toUpperCase(), 'production', false],
])('free registration at %s in %s is %s', (apiUrl, environment, isOn) => {
  expect(freeActivityRegistrationEnabled(apiUrl, environment)).toBe(isOn);
});
