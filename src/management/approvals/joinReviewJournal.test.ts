/*
 * Checks that the review journal admits one unsettled review at a time, refuses mismatched
 * outcomes and survives a crash. The first tests call the journal and the search directly with
 * fixed applications. The crash test runs the whole path against a sandbox: begin, send, then
 * after a restart read, find and observe. The last lines try the two readers on sample replies.
 */
import { expect, test, vi } from 'vitest';

import { createSandbox } from '../../../sandbox/sandbox';
import { idOf } from '../../../sandbox/ids';
import { type Life, surviveCrashes } from '../../core/testing/crashes';
import { testReader } from '../../core/testing/replies';
import { type JoinApplication, readApplicationList, verifyJoinApplication } from './joinApplication';
import { findOriginalJoinApplication, joinReviewJournal } from './joinReviewJournal';

const communityId = idOf('community reading');
const createdAt = '2026-03-01T08:00:00.000Z';
const pending: JoinApplication = {
  id: 'first',
  communityId,
  applicantNickname: '甲',
  applicantNumericId: null,
  message: '',
  createdAt,
  status: 'pending',
  reviewReason: null,
  reviewedAt: null,
};
/**
 * Reviewed at the very moment of its creation, the earliest time the reader accepts.
 */
const approved: JoinApplication = { ...pending, status: 'approved', reviewedAt: createdAt };
const yes = () => true;

test('one review at a time, and none twice', async () => {
  const journal = joinReviewJournal('a', communityId);
  const second = { ...pending, id: 'second' };
  await expect(journal.begin(pending, 'rejected', '短', yes)).rejects.toThrow(
    '本次审批已停止，请重新核对原申请',
  );
  // Both calls start without waiting for each other. The journal queues them, so the second reads
  // the record the first has written and is refused because its outcome is still unknown.
  const [original, refusal] = await Promise.all([
    journal.begin(pending, 'approved', '', yes),
    journal.begin(second, 'approved', '', yes).catch(String),
  ]);
  expect(refusal).toContain('原申请结果仍需核对，不会重复审批');
  await expect(journal.observe(original, second, yes)).rejects.toThrow('返回的入群申请与原目标不一致');
  await expect(journal.observe({ ...original, reason: '改' }, approved, yes)).rejects.toThrow(
    '原审批记录已变化',
  );
  await journal.observe(original, approved, yes);
  // Once an approval was observed, a reply that still says pending contradicts the record and is
  // refused.
  await expect(journal.observe(original, pending, yes)).rejects.toThrow('原审批记录已变化');
  // The same application stays refused after its outcome is known, whereas another one may now
  // replace the record.
  await expect(journal.begin(pending, 'approved', '', yes)).rejects.toThrow('不会重复审批');
  await journal.begin(second, 'approved', '', yes);
  expect(await journal.read()).toMatchObject({ applicationId: 'second', observedStatus: null });
});

// With a total of 0 the first page already covers everything. With 5000 the search gives up after
// page 10, having covered 1000.
test.each([
  [0, 1],
  [5000, 10],
])('the search among %i applications ends after %i pages', async (total, pages) => {
  const original = await joinReviewJournal('a', communityId).begin(pending, 'approved', '', yes);
  // The mock's call count serves as the page number, because the search insists that a reply
  // echoes the page it asked for.
  const request = vi.fn(
    async () => ({ items: [], total, page: request.mock.calls.length, pageSize: 100 }) as unknown,
  );
  expect(await findOriginalJoinApplication(communityId, original, request)).toBeNull();
  expect(request).toHaveBeenCalledTimes(pages);
});

async function load({ account, token }: Life) {
  const { apiRequest } = await import('../../core/api');
  const code = await import('./joinReviewJournal');
  // `retryCount` comes after the caller's options, so they can't bring retries back.
  const send = (path: string, options = {}) => apiRequest(path, { ...options, retryCount: 0 }, token);
  return {
    send,
    find: code.findOriginalJoinApplication,
    journal: code.joinReviewJournal(account.id, communityId),
  };
}

test('a review that is journalled survives a crash anywhere', () =>
  surviveCrashes({
    sandbox() {
      const sandbox = createSandbox();
      sandbox.world.joinApplications.splice(0, Infinity, {
        ...pending,
        applicantId: sandbox.world.accounts.named('鹿鸣').id,
      });
      return sandbox;
    },
    // The record is written before the request goes out. A crash between the two leaves a
    // journalled review whose application is still pending, which `restart` has to tell apart from
    // a finished one.
    async write(life) {
      const { journal, send } = await load(life);
      await journal.begin(pending, 'approved', '', yes);
      await send(`/communities/${communityId}/join-applications/first/review`, {
        method: 'POST',
        body: '{"decision":"approved"}',
      });
    },
    // Without a record nothing was sent, as `write` sends after `begin`. An application that is
    // missing from the search or still pending gives no observed status, so both end as `pending`.
    async restart(life) {
      const { journal, send, find } = await load(life);
      const original = await journal.read();
      if (!original) return 'nothing';
      const found = await find(communityId, original, send);
      return found && (await journal.observe(original, found, yes)).observedStatus ? 'done' : 'pending';
    },
    // Counts the approval the server really holds, to compare with what the restart reports.
    effects: ({ world }) =>
      world.joinApplications.filter(({ id, status }) => id === 'first' && status === 'approved').length,
  }));

/**
 * Its reason has three characters, one above the least a rejection needs.
 */
const rejected = { ...approved, status: 'rejected', reviewReason: '不合适', applicantNumericId: 7 };
testReader('a join application', (reply) => verifyJoinApplication(reply, communityId), rejected, pending);
testReader('the join applications', (reply) => readApplicationList(reply, communityId).items, {
  items: [rejected],
});
