/*
 * Runs the review client against a sandbox server and an in-memory store. The tests cover the
 * normal path, replies that are lost or altered, refused access, damaged or older journals, the
 * limit of the scan and the checks on a page. Many of them count the review requests sent, since
 * sending a decision twice is what the journal has to prevent. Each test starts with a fresh
 * world, store and sign-in, and changes the shared variables as it needs.
 */
import { beforeEach, expect, test } from 'vitest';

import type { Sandbox } from '../../../sandbox/sandbox';
import { joinApplicationView, reviewJoinApplication } from '../../../sandbox/world/membership';
import { API_URL } from '../../core/api';
import { uuid } from '../../core/ids';
import { connectSandbox } from '../../core/testing/sandbox';
import { watchSessionExpiry } from '../../core/testing/watchSessionExpiry';
import { createMemoryStore, setSecureStore, type StoredValues } from '../../platform/secureStore.node';
import { setOpenPaths } from '../../platform/shutPaths';
import { JoinReviewAccessError } from './joinReviewAccessError';
import { joinReviewLegacyKey, joinReviewScopedKey } from './joinReviewJournal';
import { openJoinReviewClient } from './openJoinReviewClient';

const PAGE = 'GET /communities/{id}/join-applications/page';
const REVIEW = 'POST /communities/{id}/join-applications/{application}/review';
const DAMAGED = '本机审核记录无法核对，已保留；请勿重复审核';

let sandbox: ReturnType<typeof connectSandbox>;
/**
 * The map behind the store, kept so that tests can read and damage the saved text directly.
 */
let stored: StoredValues;
let reviewer: Parameters<typeof openJoinReviewClient>[0];
let application: Sandbox['world']['joinApplications'][number];
/**
 * Read through `isCurrent` at each check, so a test can make the reviewer leave while a call is
 * running.
 */
let isHere: boolean;

beforeEach(async () => {
  setSecureStore(createMemoryStore((stored = new Map())));
  sandbox = connectSandbox();
  const { accounts, communities, joinApplications } = sandbox.world;
  const token = await sandbox.signIn(accounts.chen);
  isHere = true;
  reviewer = {
    accountId: accounts.chen.id,
    token,
    communityId: communities.hiking.id,
    isCurrent: () => isHere,
  };
  application = joinApplications.at(-1)!;
});

/**
 * Opens a new client each time, so what one call leaves for the next must come from the store, the
 * lock or the server.
 */
const client = () => openJoinReviewClient(reviewer);
/**
 * The blank reason is trimmed to nothing, which an approval allows.
 */
const approve = () => client().review(application.id, 'approved', '  ');
const journalKey = () => joinReviewScopedKey(reviewer.accountId, reviewer.communityId, API_URL);

test('a review is sent once with its trimmed reason, and ends in the history', async () => {
  const first = client().review(application.id, 'rejected', ' 名额已满 ');
  // The first review hasn't been awaited yet and still holds the lock, so this one is refused
  // although it comes from another client.
  await expect(approve()).rejects.toThrow('正在核对审核结果，请勿重复点击');
  expect(await first).toMatchObject({ state: 'confirmed', current: { status: 'rejected' } });
  expect(await client().history()).toMatchObject([{ original: { reason: '名额已满' }, source: 'response' }]);
  expect(journalKey()).toMatch(/^join-review\.v2\.https%3A%2F%2F[^/]+%2Fapi%2Fv1\./);

  // The server is set back to pending, so the phone's own history is all that can stop a second
  // request.
  application.status = 'pending';
  expect((await approve()).state).toBe('pending');
  expect(sandbox.sent(REVIEW).map(({ body }) => body)).toEqual([
    { decision: 'rejected', reason: '名额已满' },
  ]);
});

// After trimming, the first reason has one character where a rejection needs two. The second is
// one over the limit of 500, which holds for approvals too.
test.each([
  ['rejected', ' 满 '],
  ['approved', '长'.repeat(501)],
] as const)('an unfit reason for "%s" sends nothing', async (decision, reason) => {
  await expect(client().review(application.id, decision, reason)).rejects.toThrow('说明最多500字');
  // The empty log shows that the reason is checked before any request, even the one for the
  // reviewer's right.
  expect(sandbox.log).toEqual([]);
});

// After the lost reply, the others fail at different points: a status other than the decision ends
// in `submit`, while another time or id doesn't match the staged application. All leave the intent
// staged.
test.each([
  { lost: 'after' },
  { change: 'status', to: 'rejected' },
  { change: 'createdAt', to: '2020-01-01T00:00:00Z' },
  { change: 'id', to: uuid() },
] as const)('a reply that proves nothing leaves the review to a lookup: %o', async (fault) => {
  sandbox.faults.once(REVIEW, fault);
  expect((await approve()).state).toBe('pending');
  // The fault applies once, so this lookup sees the true state. The approval did arrive, but a
  // lookup gives "observed", not "confirmed".
  expect((await client().recover(application.id)).state).toBe('observed');
  expect(await client().history()).toMatchObject([{ source: 'lookup' }]);
  await expect(client().recover(application.id)).rejects.toThrow('这条审核没有待确认记录');
});

test('a review that never arrived waits until someone else decides', async () => {
  sandbox.faults.once(REVIEW, { lost: 'before' });
  await approve();
  // The staged approval answers this call, so the new rejection isn't sent.
  expect((await client().review(application.id, 'rejected', '改主意了')).state).toBe('pending');
  reviewJoinApplication(sandbox.world, application, 'rejected', '名额已满');
  // The staged decision was "approved" and the server now says "rejected", which gives "changed".
  // That settles the record, so nothing stays pending.
  expect((await approve()).state).toBe('changed');
  expect(await client().pending()).toEqual([]);
  expect(sandbox.sent(REVIEW)).toHaveLength(1);
});

test('a 401 leads to sign-in and keeps the record', async () => {
  const expired = watchSessionExpiry();
  sandbox.faults.once(REVIEW, { refuse: 401 });
  await expect(approve()).rejects.toBeInstanceOf(JoinReviewAccessError);
  expect(expired).toHaveBeenCalledOnce();
  // The request was refused after staging, and an access refusal doesn't remove the intent.
  expect(await client().pending()).toHaveLength(1);
});

test('nothing is sent for an application that has changed, or for someone who has left', async () => {
  // The view is taken before the message changes, so it differs from what the server returns
  // during the review.
  const shown = joinApplicationView(sandbox.world, application);
  application.message = '改过的说明';
  await expect(client().review(application.id, 'approved', '', shown)).rejects.toThrow('申请内容已变化');
  const late = approve();
  // Set while the call is still waiting, so its next check throws before anything is staged or
  // sent.
  isHere = false;
  await expect(late).rejects.toThrow('账号或社群已变化，请重新进入');
  expect(sandbox.sent(REVIEW)).toEqual([]);
});

// The first damage cuts off the opening brace. The second leaves an origin that differs from the
// owner's. The third puts an undecided application into a history entry, which must hold a decided
// one.
test.each([
  ['no JSON', (text: string) => text.slice(1)],
  ['another server', (text: string) => text.replace('"apiOrigin":"https://', '"apiOrigin":"https://x')],
  ['an undecided outcome', (text: string) => text.replace('"status":"approved"', '"status":"pending"')],
])('a journal with %s blocks reviews and stays as it is', async (_, damage) => {
  await approve();
  const text = damage(stored.get(journalKey())!);
  stored.set(journalKey(), text);
  // Another application is used, so the refusal comes from the damaged journal and not from a
  // finished review of the same id.
  application = sandbox.world.joinApplications.at(-2)!;
  await expect(approve()).rejects.toThrow(DAMAGED);
  expect(stored.get(journalKey())).toBe(text);
  expect(sandbox.sent(REVIEW)).toHaveLength(1);
});

test('a review in the older format holds its application back, and is read strictly', async () => {
  const { accountId, communityId } = reviewer;
  const item = { id: application.id, decision: 'approved', reason: '', applicantNickname: '阿川' };
  const keep = (kept: object) =>
    stored.set(
      joinReviewLegacyKey(accountId, communityId),
      JSON.stringify({ version: 1, accountId, communityId, items: [kept] }),
    );
  keep(item);
  expect(await client().pending()).toEqual([{ ...item, legacy: true }]);
  // The older record alone gives "pending", although the server would accept a decision.
  expect((await approve()).state).toBe('pending');
  // One unknown field makes the whole older record unreadable, and that blocks the review instead
  // of dropping the item.
  keep({ ...item, more: 1 });
  await expect(approve()).rejects.toThrow(DAMAGED);
  expect(sandbox.sent(REVIEW)).toEqual([]);
});

test('the scan ends after 2,000 applications, where the exact read still finds one', async () => {
  const addNewer = (length: number) =>
    sandbox.world.joinApplications.push(...Array.from({ length }, () => ({ ...application, id: uuid() })));
  // With 1,999 newer entries ahead of it, the application is number 2,000, the last on page 20.
  // One more moves it to page 21, which the scan doesn't read.
  addNewer(1999);
  expect((await client().detail(application.id)).id).toBe(application.id);
  addNewer(1);
  await expect(client().detail(application.id)).rejects.toThrow('未查到对应的原申请');

  // Clients opened from here on use the exact read, which doesn't depend on the place in the list.
  setOpenPaths(['androidJoinApplicationReadEnabled']);
  expect((await client().detail(application.id)).id).toBe(application.id);
  await expect(client().detail(uuid())).rejects.toThrow('未查到对应的原申请');
  await expect(client().detail(application.id, '2020-01-01T00:00:00Z')).rejects.toThrow('未查到对应的原申请');
});

// The call asks for page 1 of pending applications, ten to a page. So a size of 20, a reply
// without page numbers and an approved item each contradict it, while the 403 becomes an access
// error.
test.each([
  [{ change: 'pageSize', to: 20 }, '申请分页信息暂不完整，请重新加载'],
  [{ answer: '[]' }, '申请分页信息暂不完整，请重新加载'],
  [{ change: 'items.0.status', to: 'approved' }, '申请筛选结果不一致，请重新加载'],
  [{ refuse: 403 }, '查看权限已变化，请重新进入社群'],
])('a page is refused: %o', async (fault, sentence) => {
  sandbox.faults.once(PAGE, fault);
  await expect(client().list('pending', 1, 10)).rejects.toThrow(sentence);
});
