/*
 * Runs the membership client together with its journal against the sandbox, and checks what was
 * sent, what sentence the member gets and which phase the record ends in. `clientOf` builds both
 * for one place and account. `sandbox.faults` spoils or holds back a reply on a named route, and
 * `sandbox.log` shows the requests in their order. The tables pair each fault with the sentence
 * and the phase that must follow from it.
 */
import { beforeEach, expect, test } from 'vitest';

import type { Fault } from '../../../sandbox/faults';
import type { Account } from '../../../sandbox/world/accounts';
import { membershipOf } from '../../../sandbox/world/communities';
import { API_URL, apiRequest } from '../../core/api';
import { nonpaymentError } from '../../core/messages/nonpaymentError';
import { createAndroidSecureUuid } from '../../core/secureIds';
import { securePaymentStorage } from '../../core/session/sessionStorage';
import { connectSandbox } from '../../core/testing/sandbox';
import { createMemoryStore, setSecureStore } from '../../platform/secureStore.node';
import { createCommunityJoinJournal } from './communityJoinJournal';
import { createCommunityMembershipClient } from './createCommunityMembershipClient';

let sandbox: ReturnType<typeof connectSandbox>;
let isCurrent: boolean;
let expired: number;
beforeEach(() => {
  // A new store for each test: an attempt left unknown by one row would otherwise block the
  // joining of the next.
  setSecureStore(createMemoryStore());
  sandbox = connectSandbox();
  isCurrent = true;
  expired = 0;
});

type Place = 'kitchen' | 'running' | 'birds' | 'solo' | 'garden' | 'reading';

/** The account is 林小满's, unless another is named. */
async function clientOf(place: Place, account: Account = sandbox.world.accounts.lin) {
  const community = sandbox.world.communities[place];
  // Client and journal share the account and the flag, so setting `isCurrent` to false stops both
  // at once.
  const scope = { accountId: account.id, isCurrent: () => isCurrent };
  const journal = createCommunityJoinJournal({
    ...scope,
    communityId: community.id,
    apiUrl: API_URL,
    storage: securePaymentStorage,
    newId: createAndroidSecureUuid,
  });
  const client = createCommunityMembershipClient(
    {
      ...scope,
      token: await sandbox.signIn(account),
      request: apiRequest,
      onSessionExpired: () => {
        expired += 1;
      },
    },
    community.id,
    journal,
  );
  return { client, journal, community };
}

/**
 * Counts POST requests only; the look-ups before and after a joining do not matter here.
 */
const writes = () => sandbox.sent('POST').length;
/**
 * A success gives the empty string, so comparing with a sentence also proves that the operation
 * failed.
 */
const sentenceOf = (operation: Promise<unknown>) => operation.then(() => '', nonpaymentError);
const KEPT = '原入群请求记录已保留，请查询当前状态；不会重复提交';

test('a member joins, leaves and joins again; who is in already sends nothing', async () => {
  const { client, journal, community } = await clientOf('running');
  const isMember = () => membershipOf(community, sandbox.world.accounts.lin.id) !== null;
  expect(await client.join(false, '')).toMatchObject({ kind: 'joined', result: { id: community.id } });
  // The terms are read first, then the joining is sent, then the access confirms it. No access is
  // read beforehand, because the journal is still empty and the look for an existing membership is
  // skipped.
  expect(sandbox.log.map(({ route, body }) => [route, body])).toEqual([
    ['GET /communities/{id}', undefined],
    ['POST /communities/{id}/join', { agreementAccepted: false }],
    ['GET /account/access-context', undefined],
  ]);
  // The array is filled from left to right, so the membership is read before the second joining
  // runs. That one finds an earlier attempt in the journal, looks at the access and sends nothing.
  expect([isMember(), await client.join(false, '')]).toMatchObject([true, { kind: 'current_member' }]);
  await client.leave(' ');
  // Two writes are the first joining and the leaving; the joining in between added none.
  expect([isMember(), writes()]).toEqual([false, 2]);
  expect((await client.join(false, '')).kind).toBe('joined');
  // Only the first joining has moved into the history. The call that found the member already in
  // began no attempt.
  expect(await journal.history()).toHaveLength(1);
});

test('an application is sent once, until the managers have answered it', async () => {
  const { client, journal, community } = await clientOf('birds');
  expect(await client.application()).toBeNull();
  // The spaces around the note are cut off before it is sent and recorded, as the two checks below
  // show.
  const applied = await client.join(true, ' 我认得白头鹎 ', community.joinAgreement);
  expect(applied).toMatchObject({
    kind: 'application',
    result: { status: 'pending', message: '我认得白头鹎' },
  });
  expect(await journal.read()).toMatchObject({ phase: 'acknowledged', message: '我认得白头鹎' });
  // The application is fetched again and is the same one, so only `kind` differs and the count of
  // writes stays at one.
  expect(await client.join(true, '')).toEqual({ ...applied, kind: 'current_application' });
  expect(writes()).toBe(1);

  const manager = (await clientOf('birds', sandbox.world.accounts.named('苇间'))).client;
  const { id } = applied.result;
  expect(await manager.list('pending', 1, 10)).toMatchObject({ total: 1, items: [{ id }] });
  // One character is below the least length of two, and the client stops before it sends.
  expect(await sentenceOf(manager.review(String(id), 'rejected', '满'))).toBe(
    '拒绝申请请填写至少两个字的原因',
  );
  // The applicant lacks the capability to decide, even about their own application.
  expect(await sentenceOf(client.review(String(id), 'approved', ''))).toBe(
    '未获得授权，请联系管理员或社群主',
  );
  expect(await manager.review(String(id), 'rejected', '名额已满')).toMatchObject({ status: 'rejected' });
  expect(await client.application()).toMatchObject({ reviewReason: '名额已满' });
  // A rejected application no longer stands in the way, so this call sends a new one instead of
  // returning the old.
  expect((await client.join(true, '再试一次')).kind).toBe('application');
});

// Each row gives the place, the arguments of `join` and the sentence. The long note has 501
// characters, one over the limit.
test.each<[string, Place, [boolean, string, string?], string]>([
  ['a community that costs money', 'solo', [true, ''], '社群费用已变化，请刷新；不会创建支付订单'],
  ['an agreement not accepted', 'kitchen', [false, ''], '请先阅读并同意社群加入协议'],
  ['another agreement', 'kitchen', [true, '', '旧约定'], '社群加入协议已更新，请先刷新并重新阅读同意'],
  ['a long note', 'birds', [true, '鸟'.repeat(501)], '申请说明不能超过500字'],
])('%s stops a joining before anything is sent', async (_, place, input, sentence) => {
  const { client, journal } = await clientOf(place);
  expect(await sentenceOf(client.join(...input))).toBe(sentence);
  // An empty journal shows that the refusal came before the attempt was recorded, so the member
  // can simply try again.
  expect([writes(), await journal.read()]).toEqual([0, null]);
});

/**
 * Put into replies wherever they should name another community or member than the one asked for.
 */
const FOREIGN = '0c5ce0a5-5a5f-4c12-9d39-3f1f5a0f8d21';
const JOIN = 'POST /communities/{id}/join';
const APPLY = 'POST /communities/{id}/join-applications';
const APPLICATION = 'GET /communities/{id}/join-application';

// The last column follows from where the fault strikes. A send without a clear answer stays
// unknown, a definite refusal is rejected, and a fault in the look-up after a good answer leaves
// the attempt acknowledged while the member is still told that it is not confirmed.
test.each<[string, string, Fault, string, string]>([
  ['lost on its way', JOIN, { lost: 'before' }, KEPT, 'unknown'],
  ['whose answer was lost', JOIN, { lost: 'after' }, KEPT, 'unknown'],
  ['answered with a conflict', JOIN, { refuse: 409 }, KEPT, 'unknown'],
  ['that needs a payment', JOIN, { change: 'outcome', to: 'checkout_required' }, KEPT, 'unknown'],
  ['told to come back later', JOIN, { refuse: 429 }, KEPT, 'unknown'],
  ['answered for another community', JOIN, { change: 'community.id', to: FOREIGN }, KEPT, 'unknown'],
  [
    'filed with another community',
    APPLY,
    { change: 'application.communityId', to: FOREIGN },
    KEPT,
    'unknown',
  ],
  [
    'confirmed for another member',
    'GET /account/access-context',
    { change: 'userId', to: FOREIGN },
    '成员身份还没确认，请刷新社群查看',
    'acknowledged',
  ],
  [
    'found in another community',
    APPLICATION,
    { change: 'communityId', to: FOREIGN },
    '申请结果还没确认，请刷新原记录查看',
    'acknowledged',
  ],
  ['refused', JOIN, { refuse: 403 }, '未获得授权，请联系管理员或社群主', 'rejected'],
  ['of an expired session', JOIN, { refuse: 401 }, '登录已失效，请重新登录', 'rejected'],
  [
    'not confirmed',
    'GET /account/access-context',
    { change: 'communities', to: [] },
    '成员身份还没确认，请刷新社群查看',
    'acknowledged',
  ],
  ['answered with an odd id', APPLY, { change: 'application.id', to: 'A' }, KEPT, 'unknown'],
  [
    'that nobody finds',
    APPLICATION,
    { answer: 'null' },
    '申请结果还没确认，请刷新原记录查看',
    'acknowledged',
  ],
])('a request %s', async (_, route, fault, sentence, phase) => {
  // Only the two application routes need a community that admits by approval; the other rows join
  // directly.
  const { client, journal, community } = await clientOf(
    route === APPLY || route === APPLICATION ? 'birds' : 'kitchen',
  );
  // The fault strikes once. With an empty journal nothing is looked up beforehand, so on the
  // access and application routes it hits the confirming request after the send.
  sandbox.faults.once(route, fault);
  expect(await sentenceOf(client.join(true, ''))).toBe(sentence);
  expect(await journal.read()).toMatchObject({ phase });
  // Only the 401 row may report an expired session, and it must do so once.
  expect(expired).toBe('refuse' in fault && fault.refuse === 401 ? 1 : 0);
  if (phase === 'acknowledged') return;
  // Whoever was let in since by another way has nothing to send.
  const accountId = sandbox.world.accounts.lin.id;
  // This membership matters only after a rejection, when the next joining looks at the access.
  // After an unknown outcome it already stops at the journal.
  if (phase === 'rejected') community.members.push({ accountId, role: 'member', capabilities: [] });
  const next = client.join(true, '').then(({ kind }) => kind, nonpaymentError);
  // The count is taken after the second joining has ended, and the single write is the one from
  // the first.
  expect([await next, writes()]).toEqual([phase === 'rejected' ? 'current_member' : KEPT, 1]);
});

test('the terms and the application of another community count for nothing', async () => {
  const { client } = await clientOf('birds');
  // A reply about another community gets the same sentence as a changed fee, since one check
  // covers both.
  sandbox.faults.once('GET /communities/{id}', { change: 'id', to: FOREIGN });
  expect(await sentenceOf(client.join(true, ''))).toBe('社群费用已变化，请刷新；不会创建支付订单');
  expect(writes()).toBe(0);
  // The fault above is used up, so this application goes through and gives the next look-up
  // something to find.
  await client.join(true, '');
  sandbox.faults.once(APPLICATION, { change: 'communityId', to: FOREIGN });
  expect(await sentenceOf(client.application())).toBe('申请与当前社群不匹配');
});

test('one operation at a time, and none for a page that has gone', async () => {
  const { client, journal } = await clientOf('running');
  // Both are started without waiting. The joining holds the lock, so the leaving is refused at
  // once instead of queued.
  const [first, second] = [client.join(false, ''), client.leave('')];
  expect(await sentenceOf(second)).toBe('正在处理原操作，请勿重复提交');
  await first;

  // The reply is held back until `answer` is called. The page goes away in between, so the reply
  // arrives too late and must not be handed out.
  const answer = sandbox.faults.hold(APPLICATION);
  const late = client.application();
  isCurrent = false;
  answer();
  expect(await sentenceOf(late)).toBe('账号或页面已变化，原请求记录已保留');
  // The same length at the end proves that the leaving was stopped before a request, not after
  // one.
  const sent = sandbox.log.length;
  expect(await sentenceOf(client.leave(''))).toBe('账号或页面已变化，原请求记录已保留');
  expect(await sentenceOf(journal.read())).toBe('账号、社群或页面状态已变化，原入群记录已保留');
  expect(sandbox.log).toHaveLength(sent);
});

// The first two rows spoil the answer to the leaving itself, the third the look at the access
// after it. There the list is null, which must not pass for "member of nothing".
test.each<[string, string, Fault, string]>([
  [
    'with a refund',
    'POST /communities/{id}/leave',
    { change: 'automaticRefund', to: true },
    '退出结果待确认，请刷新社群',
  ],
  [
    'of another community',
    'POST /communities/{id}/leave',
    { change: 'communityId', to: FOREIGN },
    '退出结果待确认，请刷新社群',
  ],
  [
    'that the access does not show',
    'GET /account/access-context',
    { change: 'communities', to: null },
    '退出后成员状态尚未更新，请刷新确认',
  ],
])('a leaving %s is not confirmed', async (_, route, fault, sentence) => {
  const { client } = await clientOf('garden');
  sandbox.faults.once(route, fault);
  expect(await sentenceOf(client.leave(''))).toBe(sentence);
});
