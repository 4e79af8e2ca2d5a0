import { expect, test } from 'vitest';

import type { Sandbox } from '../../../../sandbox/sandbox';
import { uuid } from '../../../core/ids';
import { type Life, surviveCrashes } from '../../../core/testing/crashes';
import { DECIDE, waitingRefunds } from '../../../merchant/testing/ownerRefunds';
import { businessActionStorage } from '../../growth/businessActionStorage';
import { ownerWithRefund } from '../../testing/waitingRefund';
import { savedMerchantRefunds } from './draft/refundCatalogue';
import {
  newRefundDecision,
  type RefundDecisionDraft,
  refundDecisionStore,
} from './draft/refundDecisionStore';
import { submitMerchantRefund } from './draft/submitMerchantRefund';
import { findMerchantRefund } from './refundQueue';
import { lookupOwnerDecision, readOwnerReview, submitOwnerDecision } from './review/ownerDecisionClient';
import { ownerDecisionStorage } from './review/ownerDecisionStorage';

const UNKEYED = 'POST /refunds/{id}/owner-decision';
const PAGE = 'GET /refunds/owner-queue/page';
const live = [new AbortController().signal, () => true] as const;
const approval = { decision: 'approve', amount: '1.5', reason: ' 情况属实 ' } as const;

async function setUp() {
  const owner = await ownerWithRefund();
  const { scope, refund } = owner;
  const readReview = () => readOwnerReview(scope, refund.id, ...live);
  const review = await readReview();
  const draft: RefundDecisionDraft = { ...newRefundDecision(review.refund), ...approval };
  const drafts = refundDecisionStore(scope, refund.id);
  return {
    ...owner,
    draft,
    drafts,
    review,
    readReview,
    journal: ownerDecisionStorage(scope, refund.id),
    sendDraft: (enabled = true) => submitMerchantRefund(scope, draft, ...live, drafts.write, enabled),
    sendKeyed: (snapshot = review, enabled = true) =>
      submitOwnerDecision(scope, snapshot, approval, ...live, enabled),
    lookUp: () => lookupOwnerDecision(scope, refund.id, ...live),
  };
}

test('switched off, or after the refund has changed, neither way writes or sends anything', async () => {
  const { sendDraft, sendKeyed, review, refund, drafts, journal, sent } = await setUp();
  await expect(sendDraft(false)).rejects.toThrow('本版暂不提交退款审核，可先保存本机资料');
  await expect(sendKeyed(review, false)).rejects.toThrow('本版暂不提交退款审核，可先核对原申请');
  refund.reason = '改了理由';
  await expect(sendDraft()).rejects.toThrow('原退款申请已变化');
  await expect(sendKeyed()).rejects.toThrow('原申请已变化');
  expect([await drafts.read(), await journal.read(), sent(UNKEYED), sent(DECIDE)]).toEqual([
    null,
    null,
    [],
    [],
  ]);
});

test('a draft is sent once, and then blocks both ways', async () => {
  const { sendDraft, sendKeyed, draft, drafts, sent } = await setUp();
  const first = sendDraft();
  await expect(sendDraft()).rejects.toThrow('原审核正在核对');
  await first;
  expect(await drafts.read()).toMatchObject({ pending: true, acknowledged: true, reason: '情况属实' });
  await expect(sendDraft()).rejects.toThrow('原审核已有待处理记录');
  await expect(sendKeyed()).rejects.toThrow('旧版审核结果尚未确认');
  await expect(drafts.write(draft)).rejects.toThrow('原提交尚未确认');
  expect(sent(UNKEYED).map(({ body }) => body)).toEqual([
    { decision: 'approve', reason: '情况属实', approvedMinor: 150 },
  ]);
});

test('a reply that shows another decision leaves the draft unacknowledged', async () => {
  const { sendDraft, drafts, faults } = await setUp();
  faults.once(UNKEYED, { change: 'status', to: 'owner_approved' });
  await expect(sendDraft()).rejects.toThrow('审核回执与原申请不一致');
  expect(await drafts.read()).toMatchObject({ pending: true, acknowledged: false });
});

test('a keyed decision with a wrong receipt blocks both ways, until its lookup completes it for good', async () => {
  const { sendDraft, sendKeyed, lookUp, journal, faults, sent } = await setUp();
  faults.once(DECIDE, { change: 'result.refund.status', to: 'owner_approved' });
  const first = sendKeyed();
  await expect(sendKeyed()).rejects.toThrow('原审核正在处理');
  await expect(first).rejects.toThrow('原审核回执尚未核实');
  await expect(sendKeyed()).rejects.toThrow('原审核已保留');
  await expect(sendDraft()).rejects.toThrow('原审核已有待处理记录');

  const open = (await journal.read())!;
  const key = uuid();
  await expect(journal.write({ ...open, requestKey: key, receiptId: key })).rejects.toThrow(
    '不能开始新的审核',
  );
  await expect(journal.write({ ...open, body: { ...open.body, reason: '另一个' } })).rejects.toThrow(
    '不能被新的决定覆盖',
  );
  expect(await lookUp()).toMatchObject({ status: 'completed', receipt: { approvedMinor: 150 } });
  await expect(journal.write(open)).rejects.toThrow('不能被新的决定覆盖');
  expect(sent(DECIDE)).toHaveLength(1);
});

test('a keyed decision whose reply is lost has shut the form without keys', async () => {
  const { sendDraft, sendKeyed, faults, sent } = await setUp();
  faults.once(DECIDE, { lost: 'before' });
  await expect(sendKeyed()).rejects.toThrow();
  await expect(sendDraft()).rejects.toThrow('原审核已有待处理记录');
  expect(sent(UNKEYED)).toEqual([]);
});

test('a decision that is proven not applied is archived, and the next one has another key', async () => {
  const { scope, review, refund, sendKeyed, lookUp, readReview, journal } = await setUp();
  const request: typeof scope.request = (path, options, token) => {
    if (options?.method === 'POST') refund.reason = '刚刚改了理由';
    return scope.request(path, options, token);
  };
  await expect(
    submitOwnerDecision({ ...scope, request }, review, approval, ...live, true),
  ).rejects.toMatchObject({ status: 409 });
  expect(await lookUp()).toMatchObject({ status: 'rejected' });
  const rejected = (await journal.read())!;
  expect((await sendKeyed(await readReview())).requestKey).not.toBe(rejected.requestKey);
  expect(await journal.readArchived(rejected.requestKey)).toEqual(rejected);
});

test('a full catalogue refuses a new refund’s draft, and still takes those that it lists', async () => {
  const { scope, draft, drafts } = await setUp();
  const originals = Array.from({ length: 100 }, () => ({ ...draft.original, id: uuid() }));
  const catalogue = businessActionStorage(scope.accountId, `merchant-refund-resume:${scope.communityId}`);
  await catalogue.write({ pending: false, receiptId: null, originals });
  await expect(drafts.write(draft)).rejects.toThrow('本机已保留100条审核记录');
  expect(await drafts.read()).toBeNull();
  const changed = { ...originals[7]!, reason: '改了理由' };
  await refundDecisionStore(scope, changed.id).write(newRefundDecision(changed));
  expect(await savedMerchantRefunds(scope)).toEqual(
    originals.map((one, place) => (place === 7 ? changed : one)),
  );
});

test('a search stops at the refund, at the end of the queue, or after 200', async () => {
  const { scope, refund, world, sent } = await setUp();
  const queueUp = (length: number) =>
    world.refunds.all.unshift(...Array.from({ length }, () => ({ ...refund, id: uuid() })));
  queueUp(22);
  expect(await findMerchantRefund(scope, refund.id, ...live)).toMatchObject({ id: refund.id });
  expect(sent(PAGE)).toHaveLength(3);
  queueUp(200 - waitingRefunds(world).length);
  expect(await findMerchantRefund(scope, uuid(), ...live)).toBeNull();
  queueUp(1);
  await expect(findMerchantRefund(scope, uuid(), ...live)).rejects.toThrow('本次仅核对前200条待办');
});

// It stays the same refund after it has left the queue.
const refundOf = ({ world }: Sandbox) =>
  world.refunds
    .ofCommunity(world.communities.reading.id)
    .find(({ status, decidedByUserId }) => status === 'owner_review' || decidedByUserId !== null)!;
const effects = (sandbox: Sandbox) =>
  sandbox.world.refunds.all.filter(({ decisionReason }) => decisionReason === '情况属实').length;

async function ownerIn({ sandbox, account, token }: Life) {
  const { unguardedRequest: request } = await import('../../../core/testing/unguardedRequest');
  const scope = { token, request, accountId: account.id, communityId: sandbox.world.communities.reading.id };
  return [scope, refundOf(sandbox).id] as const;
}

test('a decision from a draft survives a crash anywhere', () =>
  surviveCrashes({
    async write(life) {
      const [scope, id] = await ownerIn(life);
      const stores = await import('./draft/refundDecisionStore');
      const listed = await (await import('./refundQueue')).findMerchantRefund(scope, id, ...live);
      const draft = { ...stores.newRefundDecision(listed), ...approval };
      const { write } = stores.refundDecisionStore(scope, id);
      return (await import('./draft/submitMerchantRefund')).submitMerchantRefund(
        scope,
        draft,
        ...live,
        write,
        true,
      );
    },
    async restart(life) {
      const draft = await (
        await import('./draft/refundDecisionStore')
      )
        .refundDecisionStore(...(await ownerIn(life)))
        .read();
      if (!draft?.pending) return 'nothing';
      return draft.acknowledged ? 'done' : 'pending';
    },
    effects,
  }));

test('a keyed decision survives a crash anywhere', () =>
  surviveCrashes({
    async write(life) {
      const [scope, id] = await ownerIn(life);
      const client = await import('./review/ownerDecisionClient');
      return client.submitOwnerDecision(
        scope,
        await client.readOwnerReview(scope, id, ...live),
        approval,
        ...live,
        true,
      );
    },
    async restart(life) {
      const owner = await ownerIn(life);
      await (
        await import('./review/ownerDecisionClient')
      )
        .lookupOwnerDecision(...owner, ...live)
        .catch(() => null);
      const record = await (
        await import('./review/ownerDecisionStorage')
      )
        .ownerDecisionStorage(...owner)
        .read();
      if (!record || record.rejection) return 'nothing';
      return record.receipt ? 'done' : 'pending';
    },
    effects,
  }));
