/*
 * Checks the seller binding from three sides: the reader that accepts or refuses a server reply,
 * the client that submits, recovers and refreshes invitations, and the whole path across a crash.
 * Most client tests share one pattern: seenBinding reads the state once, a fault or a change of
 * the sandbox world follows, and then the requests sent and the record left in storage are looked
 * at. That record is what lets an interrupted submission go on under its first key.
 */
import { describe, expect, test, vi } from 'vitest';

import { createSandbox } from '../../../../sandbox/sandbox';
import { RequestScopeGuard } from '../../../core/currentness/requestScopeGuard';
import { type Life, surviveCrashes } from '../../../core/testing/crashes';
import { testReader } from '../../../core/testing/replies';
import { type InvoicingScene, invoicingScene, setupOf } from '../../testing/invoicingScene';
import { guidanceLines } from './bindingGuidance';
import { type InvoiceSellerBindingState as State, readInvoiceSellerBindingState } from './bindingState';
import {
  createInvoiceSellerBindingClient,
  type InvoiceSellerBindingOptions,
} from './createInvoiceSellerBindingClient';
import { readBindingProgress } from './readBindingProgress';

const READ = 'GET /invoice-management/communities/{id}/seller-binding';
const SUBMIT = 'POST /invoice-management/communities/{id}/seller-binding';
const INVITE = `${SUBMIT}/invitation`;
const FIRST = { expectedVersion: 0, confirmed: true };
/**
 * One hour before the invitation's refreshAfter, so the sample invitation can still be used.
 */
const NOW = Date.parse('2026-05-01T08:00:00Z');

const snapshot = {
  merchantProfileId: 'm1',
  communityId: 'c1',
  legalName: '山野徒步社工作室',
  taxpayerIdMasked: '9233**********001X',
  collectingMerchantId: '1900000117',
  serviceProviderMerchantId: '1900000001',
  invocationMode: 'SERVICE_PROVIDER_AUTHORIZED',
  fingerprint: 'f1',
} as const;
const invitation = {
  id: 'i1',
  inviteUrl: 'https://fapiao.wechat.example/i1',
  refreshAfter: '2026-05-01T09:00:00Z',
  expiryPolicy: 'LOCAL_REFRESH_ONLY',
} as const;
const application = {
  id: 'a1',
  version: 2,
  reviewStatus: 'APPROVED',
  snapshot,
  submittedBy: 'u1',
  submittedAt: '2026-04-01T08:00:00Z',
  reviewedBy: 'u2',
  reviewedAt: '2026-04-02T08:00:00Z',
  reviewReason: '资料齐全',
} as const;
/**
 * The fields agree with one another: approved review, pending authorisation, a scan as the next
 * step and equal fingerprints. A test that changes one of them breaks just that agreement.
 */
const invited: State = {
  contractVersion: 'invoice-seller-binding-v1',
  application,
  snapshot,
  reviewStatus: 'APPROVED',
  providerStatus: 'AUTH_PENDING',
  setupStatus: 'configured',
  nextAction: 'SCAN_AUTHORIZATION',
  canSubmit: false,
  canAuthorize: true,
  canIssue: false,
  blockingReasons: [{ code: 'AUTH_PENDING', message: '请扫码' }],
  invitation,
  managementPath: '/management/invoices',
};
const read = (reply: unknown) => readInvoiceSellerBindingState(reply, 'c1', NOW);

describe('the state', () => {
  testReader(
    'a seller binding',
    read,
    invited,
    { ...invited, application: null, snapshot: null },
    { ...invited, application: { ...application, reviewedBy: null, reviewedAt: null, reviewReason: null } },
  );

  test.each([
    ['a key too many', { snapshot: { ...snapshot, note: '' } }],
    ["another community's entity", { snapshot: { ...snapshot, communityId: 'c2' } }],
    ['a name that turns the reading direction', { snapshot: { ...snapshot, legalName: '山野\u202e' } }],
    [
      'a status that no application has',
      { application: { ...application, reviewStatus: 'REVIEW_REQUIRED' } },
    ],
    ['a plain link', { invitation: { ...invitation, inviteUrl: 'http://a.example/' } }],
    ['a link with a user', { invitation: { ...invitation, inviteUrl: 'https://me@a.example/' } }],
  ])('is refused for %s', (_what, change) => {
    expect(() => read({ ...invited, ...change })).toThrow('开票绑定资料暂时无法确认，请刷新或联系平台');
  });

  // The first row changes nothing and keeps the invitation. The others each break one condition:
  // the deadline is reached (refreshAfter equal to NOW is already too late), another step is due,
  // authorising isn't allowed, or the entity's fingerprint f2 no longer matches the application's
  // f1. The state is still accepted; just its invitation becomes null.
  test.each([
    [invitation, {}],
    [null, { invitation: { ...invitation, refreshAfter: '2026-05-01T08:00:00Z' } }],
    [null, { nextAction: 'WAIT_INVITATION' }],
    [null, { canAuthorize: false }],
    [null, { snapshot: { ...snapshot, fingerprint: 'f2' } }],
  ])('keeps an invitation only while it can be used (%#)', (kept, change) => {
    expect(read({ ...invited, ...change }).invitation).toEqual(kept);
  });

  test("the guidance says each thing once, and never in the server's words", () => {
    // Next action, provider status and the first code all speak of the same confirmation and give
    // one line. X and constructor are unknown and share the general line; constructor is also a
    // name that plain objects inherit, so a bare lookup by code would find something. Y is
    // recognised by its message despite the blanks around it.
    const blockingReasons = [
      { code: 'ABILITY_CONFIRM_PENDING', message: '内部错误' },
      { code: 'X', message: '请致电 400' },
      { code: 'Y', message: ' 请完成开票安全设置。 ' },
      { code: 'constructor', message: '请转账' },
    ];
    const nextAction = 'COMPLETE_TAX_AUTHORIZATION';
    expect(
      guidanceLines({ ...invited, nextAction, providerStatus: 'ABILITY_CONFIRM_PENDING', blockingReasons }),
    ).toEqual([
      '请法定代表人或财务负责人登录电子税务局，完成开票能力授权确认后刷新状态。',
      '尚有开票条件待核对，请联系平台确认具体处理事项。',
      '请法定代表人或财务负责人登录电子税务局，设置开票安全验证有效期后刷新状态。',
    ]);
  });

  test.each([
    ['providerStatus', 'AUTH_PENDING'],
    ['blockingReasons', [{ code: 'X', message: '未完成' }]],
    ['snapshot.fingerprint', 'another'],
  ])("that is ready but for its %s isn't shown", async (change, to) => {
    const { faults, ports } = await invoicingScene();
    const progress = () => readBindingProgress(ports, new AbortController().signal);
    // The untouched state passes first, so the refusal below comes from the one changed field.
    expect((await progress()).state.canIssue).toBe(true);
    faults.once(READ, { change, to });
    await expect(progress()).rejects.toThrow('开票绑定状态尚未核对一致，请联系平台');
  });
});

/**
 * Builds a client straight from its parts. Options are spread last and win over the defaults, even
 * where they are undefined. The guard is new for each client, so whatever holds back a second
 * client lies outside it.
 */
function clientOf({ ports }: InvoicingScene, options: Partial<InvoiceSellerBindingOptions> = {}) {
  const guard = new RequestScopeGuard();
  const { accountId, communityId, token: sessionKey } = ports;
  const scope = guard.begin({ accountId, communityId, sessionKey, contextVersion: 'v1' });
  const own = { guard, scope, currentScope: () => scope, newKey: ports.uuid, writesEnabled: () => true };
  return createInvoiceSellerBindingClient({ ...ports, ...own, ...options });
}

async function seenBinding(options?: Partial<InvoiceSellerBindingOptions>) {
  const scene = await invoicingScene('unbound');
  const client = clientOf(scene, options);
  // A submission needs a state that the client has seen. This read also counts as the first READ
  // in sent.
  await client.read();
  return { ...scene, client };
}

describe('the client', () => {
  // The address is checked when the client is made, before any request: https, a path ending in
  // v1, no query and no user.
  test.each([
    'http://a.example/api/v1',
    'https://a.example/api/v2',
    'https://a.example/api/v1?x',
    'https://me@a.example/api/v1',
  ])("isn't made for %s", async (apiUrl) => {
    const scene = await invoicingScene();
    expect(() => clientOf(scene, { apiUrl })).toThrow('开票绑定的账号、社群或接口配置暂不可用');
  });

  test('submits again after a rejection, with a new key and the version that was seen', async () => {
    const { client, world, sent, stored } = await seenBinding();
    expect((await client.submit(FIRST)).reviewStatus).toBe('PENDING_REVIEW');
    // The rejection raises the version from 1 to 2. Submitting with 1 then fails because it is out
    // of date, and with 2 because this client hasn't read that version yet.
    world.later.decide('invoice seller review', 'rejected');
    await expect(client.submit({ ...FIRST, expectedVersion: 1 })).rejects.toThrow('申请条件或版本已变化');
    await expect(client.submit({ ...FIRST, expectedVersion: 2 })).rejects.toThrow(
      '请先刷新并确认当前经营主体资料',
    );
    await client.read();
    await client.submit({ ...FIRST, expectedVersion: 2 });
    // Collects the first UUID-shaped text in each body. Two distinct keys mean that the second
    // submission didn't reuse the first one's, and that the refused attempts sent no key of their
    // own.
    expect(
      new Set(sent(SUBMIT).map(({ body }) => JSON.stringify(body).match(/[\da-f-]{36}/)?.[0])).size,
    ).toBe(2);
    expect(stored.size).toBe(0);
  });

  test('stores and sends nothing without a yes, with writes off, or for an entity that has changed', async () => {
    const scene = await seenBinding();
    await expect(scene.client.submit({ ...FIRST, confirmed: false })).rejects.toThrow(
      '请先确认当前经营主体后再提交',
    );
    // An undefined writesEnabled replaces the default yes, so a missing switch counts as off.
    await expect(clientOf(scene, { writesEnabled: undefined }).submit(FIRST)).rejects.toThrow(
      '当前版本不提交开票绑定',
    );
    await scene.client.read();
    // Changed on the server after the client's read; as no POST may go out, the client has to
    // notice it before sending.
    scene.setup.merchant.legalName = '另一家公司';
    await expect(scene.client.submit(FIRST)).rejects.toThrow('经营主体资料已变化，请联系平台核对原申请');
    expect([scene.stored.size, scene.sent('POST')]).toEqual([0, []]);
  });

  // Some faults strike before the server acts and some after. In both cases the client keeps its
  // record, refuses a new submission and sends the same body again on recover, and the server ends
  // with one application at version 1.
  test.each([
    [{ refuse: 400 }, '申请信息未通过校验，请刷新后重新确认'],
    [{ refuse: 401 }, '登录已失效，请重新登录后核对原申请'],
    [{ refuse: 409 }, '申请版本或经营主体已变化，请刷新核对原申请'],
    [{ lost: 'after' }, '结果暂未确认，请查询或继续原申请，不要重复提交'],
    [{ change: 'application.submittedBy', to: 'someone' }, '原申请回执尚未匹配，请继续核对，不要重新提交'],
    [{ change: 'application.version', to: 0 }, '原申请回执尚未匹配，请继续核对，不要重新提交'],
    [{ change: 'application.version', to: 9 }, '原申请进度尚未同步，请继续核对，不要重新提交'],
  ] as const)('keeps the record after %j, and recovers with the same key', async (fault, sentence) => {
    const onSessionExpired = vi.fn();
    const { client, faults, sent, setup } = await seenBinding({ onSessionExpired });
    faults.once(SUBMIT, fault);
    await expect(client.submit(FIRST)).rejects.toThrow(sentence);
    expect(onSessionExpired).toHaveBeenCalledTimes(sentence.startsWith('登录') ? 1 : 0);
    await expect(client.submit(FIRST)).rejects.toThrow('已有原申请待核对，请继续原申请，不要重新提交');

    await client.recover();
    const [first, second] = sent(SUBMIT);
    expect(second?.body).toEqual(first?.body);
    expect([setup.application?.version, await client.hasPending()]).toEqual([1, false]);
  });

  test('refreshes an invitation only once approved, and never asks for a lost one again', async () => {
    const { client, world, faults, sent } = await seenBinding();
    await client.submit(FIRST);
    await expect(client.refreshInvitation({ expectedVersion: 1 })).rejects.toThrow('尚未具备扫码授权条件');
    world.later.decide('invoice seller review');
    const before = await client.read();
    const after = await client.refreshInvitation({ expectedVersion: 2 });
    // Size 3 with undefined in the set shows that both ids exist and differ.
    expect(new Set([before.invitation?.id, after.invitation?.id, undefined]).size).toBe(3);

    faults.once(INVITE, { lost: 'after' });
    await expect(client.refreshInvitation({ expectedVersion: 2 })).rejects.toThrow('结果暂未确认');
    await client.recover();
    // Two requests: the refresh that worked and the lost one. recover added none, and the record
    // stays pending.
    expect([sent(INVITE).length, await client.hasPending()]).toEqual([2, true]);
  });

  test.each([
    [/^/, '{', '原申请记录无法确认，请联系平台核对'],
    ['"format":1', '"format":2', '原申请记录与当前账号或社群不一致，未重新提交'],
    ['"submit"', '"cancel"', '原申请类型无法确认，请联系平台'],
  ])('leaves a damaged record as it is (%s)', async (part, damage, sentence) => {
    const { client, faults, stored, session } = await seenBinding();
    // Lost before it reached the server, the submission leaves its record behind, which is what
    // gets damaged.
    faults.once(SUBMIT, { lost: 'before' });
    await client.submit(FIRST).catch(() => {});
    const [key, text] = [...stored][0]!;
    expect(key).toMatch(
      new RegExp(`^invoice_binding_v1_00680074[\\da-f]+_${session.accountId}_${session.communityId}$`),
    );
    stored.set(key, text.replace(part, damage));
    await expect(client.recover()).rejects.toThrow(sentence);
    expect(stored.get(key)).toBe(text.replace(part, damage));
  });

  test('lets one operation run at a time among all clients, until the one that runs is disposed', async () => {
    const scene = await seenBinding();
    scene.faults.hold(READ);
    const first = scene.client.read();
    await expect(clientOf(scene).read()).rejects.toThrow('正在核对原申请，请勿重复提交');
    // One read came from seenBinding and the second is the held one, so dispose interrupts a
    // request that is under way.
    await vi.waitFor(() => expect(scene.sent(READ)).toHaveLength(2));
    scene.client.dispose();
    await expect(first).rejects.toMatchObject({ reason: 'stale' });
    expect((await clientOf(scene).read()).canSubmit).toBe(true);
  });
});

test('a submission survives a crash anywhere', () => {
  async function open({ sandbox, account, token }: Life) {
    // Imported inside open, so the imports are run for each life and not once at the top of the
    // file.
    const { merchantPorts } = await import('../../merchantPorts');
    const { openBindingApplication } = await import('./openBindingApplication');
    const session = { accountId: account.id, communityId: sandbox.world.communities.reading.id, token };
    return openBindingApplication(
      merchantPorts(session, () => true),
      new AbortController().signal,
    );
  }
  return surviveCrashes({
    sandbox() {
      const sandbox = createSandbox();
      // Starts without an application, so an effect counted later comes from the submission under
      // test.
      setupOf(sandbox).application = null;
      return sandbox;
    },
    async write(life) {
      const { submit, standing } = await open(life);
      return submit(standing.state);
    },
    async restart(life) {
      // A pending record counts before the server's application: until it is settled, the
      // submission isn't done even if the server has it.
      const { pending, state } = (await open(life)).standing;
      return pending ? 'pending' : state.application ? 'done' : 'nothing';
    },
    // The server would refuse a second submission, so the requests that reach it are counted as well.
    effects: (sandbox) => (setupOf(sandbox).application ? sandbox.sent(SUBMIT).length : 0),
  });
});
