/*
 * Lets accounts with finance.manage in a community see and decide the refunds of its rmb orders.
 * The lookups go through refundsIn, which checks that capability and drops other mediums. A client
 * reads a review, then sends its reviewVersion back as expectedVersion with a keyed decision, and
 * a digest that no longer matches is refused. Receipts and such refusals are kept in
 * ownerDecisions, which answers repeats and the later lookup by key.
 */
import { isDeepStrictEqual } from 'node:util';

import { textDigest } from '../../src/core/journal/fingerprints';
import { isSafeInteger, type JsonRecord } from '../../src/core/json';
import { found, pageOf, textOf } from '../answers';
import { refuse, routes } from '../route';
import { addToWorld, type World } from '../world';
import type { Account } from '../world/accounts';
import { capabilitiesOf } from '../world/communities';
import { decideRefund, type Refund, refundView } from '../world/refunds';
import { managedCommunity } from './communities';

/**
 * The merged interface only tells the type checker about the field; the addToWorld call below
 * supplies its value.
 */
declare module '../world' {
  interface World {
    /** What became of each keyed decision, as its lookup tells it. It never changes afterwards. */
    ownerDecisions: Map<string, { body: JsonRecord; outcome: { status: string; receipt?: object } }>;
  }
}

addToWorld('ownerDecisions', () => new Map());

/**
 * The capability check comes first, so an account without finance.manage fails here before it
 * learns whether a refund exists. The id is typed unknown because it may come straight from a
 * query or body.
 */
function refundsIn(world: World, account: Account, communityId: unknown): Refund[] {
  const { id } = managedCommunity(world, String(communityId), account, 'finance.manage');
  return world.refunds.ofCommunity(id).filter(({ order }) => order.medium === 'rmb');
}

/**
 * Searching inside the community's own list means that a refund of another community, or one of
 * another medium, gives the same 404 as an id that does not exist.
 */
const refundIn = (world: World, account: Account, communityId: unknown, id: string) =>
  found(
    refundsIn(world, account, communityId).find((refund) => refund.id === id),
    'REFUND_NOT_FOUND',
    '退款申请不存在',
  );

const cashRefundView = (refund: Refund) => ({ ...refundView(refund), currency: 'CNY', minorUnitScale: 100 });

const queueOf = (world: World, account: Account, communityId: unknown) =>
  refundsIn(world, account, communityId)
    .filter(({ status }) => status === 'owner_review')
    .map(cashRefundView);

/**
 * Builds the review and its version together. The digest covers the refund view and the order with
 * its amounts, so a further refund on the same order changes refundedMinor and with it the
 * version. Whatever is added to state also becomes part of what a client has to confirm again.
 */
function reviewOf({ refunds }: World, refund: Refund) {
  const { id, orderNo, subjectTitle, currency, minorUnitScale, money, communityId } = refund.order;
  const refundedMinor = refunds.refundedOf(refund.order);
  const amounts = {
    paidMinor: money.paidMinor,
    refundedMinor,
    refundableRemainingMinor: money.paidMinor - refundedMinor,
  };
  const state = {
    refund: refundView(refund),
    order: { id, orderNo, subjectTitle, currency, minorUnitScale, ...amounts },
  };
  // communityId and decidedByUserId stand outside state, so they do not take part in the digest by
  // themselves.
  return {
    communityId,
    reviewVersion: textDigest(JSON.stringify(state)),
    decidedByUserId: refund.decidedByUserId,
    ...state,
  };
}

/**
 * Checks the body and applies the decision to the refund. It throws before anything is changed, so
 * a refused body leaves the refund as it was.
 */
function decide(world: World, refund: Refund, account: Account, body: JsonRecord): void {
  const { decision, approvedBps } = body;
  const reason = textOf(body.reason);
  // A share in basis points takes precedence over approvedMinor and is rounded down: 5,000 of a
  // requested 999 gives 499.5, so 499. If approvedBps is not a whole number from 1 to 10,000,
  // approvedMinor is used instead.
  const asked = isSafeInteger(approvedBps, 1, 10_000)
    ? Math.floor((refund.requestedMinor * approvedBps) / 10_000)
    : body.approvedMinor;
  // The order may have less left than was requested. With 1,000 requested and 600 remaining, 600
  // is the most that can be approved.
  const most = Math.min(refund.requestedMinor, world.refunds.remainingOf(refund.order));
  const approvedMinor = isSafeInteger(asked, 1, most) ? asked : null;
  // The decision has to agree with the amount: "approve" needs one from 1 to most, and "reject"
  // needs there to be none. A reject that carries a usable amount is refused too, as is a decision
  // without a reason.
  if (!reason || decision !== (approvedMinor === null ? 'reject' : 'approve')) {
    throw refuse(400, 'VALIDATION_ERROR', '请填写有效的审核金额和理由');
  }
  decideRefund(world, refund, approvedMinor, reason, account.id);
}

const reconfirm = () => refuse(409, 'OWNER_REFUND_RECONFIRM_REQUIRED', '退款资料已变化，请重新确认');
/**
 * The account is part of the key, so two managers who use the same request key on one refund do
 * not meet each other's results.
 */
const decisionKey = (account: Account, { id, key }: { id: string; key: string }) =>
  `${account.id} ${id} ${key}`;

/** A community's side of refunds. This build's guard lets neither kind of decision out. */
export const ownerRefundRoutes = routes({
  'GET /refunds/owner-queue': (request, world) => {
    // Without a communityId the queues of the communities this account may manage are joined,
    // suspended ones left out, and come as a page. With one, the answer is the bare list.
    const { account, query } = request;
    if (query.communityId) return queueOf(world, account, query.communityId);
    const kept = world.communities.all.filter(
      (one) => one.status !== 'suspended' && capabilitiesOf(one, account.id).includes('finance.manage'),
    );
    return pageOf(
      request,
      kept.flatMap(({ id }) => queueOf(world, account, id)),
    );
  },

  'GET /refunds/owner-queue/page': (request, world) =>
    pageOf(request, queueOf(world, request.account, request.query.communityId)),

  'GET /refunds/{id}/owner-review': ({ account, query, params }, world) =>
    reviewOf(world, refundIn(world, account, query.communityId, params.id)),

  'POST /refunds/{id}/owner-decision': ({ account, params, body }, world) => {
    // The body of this route need not name a community, so the order supplies it. The second
    // lookup then adds the checks for capability and medium.
    const { order } = found(world.refunds.byId(params.id), 'REFUND_NOT_FOUND', '退款申请不存在');
    const refund = refundIn(world, account, order.communityId, params.id);
    if (refund.status !== 'owner_review')
      throw refuse(409, 'REFUND_ALREADY_DECIDED', '退款已不在社群审核阶段');
    decide(world, refund, account, body);
    return cashRefundView(refund);
  },

  'POST /refunds/{id}/owner-decisions/{key}': ({ account, params, body }, world) => {
    const refund = refundIn(world, account, body.communityId, params.id);
    // Looked up before status and version are checked, because a repeat must get its stored answer
    // even though the refund has changed since, not least through the first request itself.
    const earlier = world.ownerDecisions.get(decisionKey(account, params));
    if (earlier) {
      // The same key with another body is a different request, so it gets neither the old receipt
      // nor a new decision.
      if (!isDeepStrictEqual(earlier.body, body))
        throw refuse(409, 'IDEMPOTENCY_KEY_REUSED', '请求编号已用于其他内容');
      // A stored outcome without a receipt is a rejection, and repeating it brings the same 409.
      if (!earlier.outcome.receipt) throw reconfirm();
      return earlier.outcome.receipt;
    }
    const remember = <Outcome extends { status: string }>(outcome: Outcome) =>
      world.ownerDecisions.set(decisionKey(account, params), { body, outcome });
    const identity = {
      actorUserId: account.id,
      communityId: refund.order.communityId,
      refundId: refund.id,
      orderId: refund.order.id,
      requestKey: params.key,
    };

    // The version is computed afresh here and compared with the one the client saw. A body without
    // expectedVersion fails this check as well.
    if (refund.status !== 'owner_review' || body.expectedVersion !== reviewOf(world, refund).reviewVersion) {
      const proof = { rejectedAt: world.timestamp(), provesNotApplied: true, mayStartNewIntent: true };
      const rejection = {
        status: 'rejected',
        code: 'OWNER_REFUND_RECONFIRM_REQUIRED',
        ...identity,
        ...proof,
      };
      // Stored before the throw, so that the lookup by key can later prove that this request was
      // not applied.
      remember({ status: 'rejected', rejection });
      throw reconfirm();
    }
    // If this throws for an invalid amount or reason, nothing has been remembered, and the same
    // key can be sent again with a corrected body.
    decide(world, refund, account, body);
    // Built after the decision, so approvedMinor and the review inside the receipt show the refund
    // as decided.
    const receipt = {
      ...identity,
      decision: body.decision,
      approvedMinor: refund.approvedMinor,
      completedAt: world.timestamp(),
      result: reviewOf(world, refund),
    };
    remember({ status: 'completed', receipt });
    return receipt;
  },

  'GET /refunds/{id}/owner-decisions/{key}': ({ account, query, params }, world) => {
    // Called for its checks alone: it throws if the account may not manage the community or the
    // refund is not there.
    refundIn(world, account, query.communityId, params.id);
    // A key without a record proves nothing about whether the request was applied, so both flags
    // stay false. A remembered rejection carries them as true.
    const unknown = { status: 'not_found', provesNotApplied: false, mayStartNewIntent: false };
    return world.ownerDecisions.get(decisionKey(account, params))?.outcome ?? unknown;
  },
});
