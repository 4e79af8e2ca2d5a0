/*
 * Lets community managers create batches of redemption codes, disable single codes and read
 * batches, codes and records. Reads go through managed, which checks the caller's capability
 * before touching the batches. The two writes pass through operate, which stores a receipt for
 * each request key and returns it when the same request comes again. A client that lost an answer
 * can ask for that receipt by its key.
 */
import { createHash, randomUUID } from 'node:crypto';

import { isUuidV4 } from '../../src/core/ids';
import { is } from '../../src/core/shape';
import { found, pageOf } from '../answers';
import { refuse, routes } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import { type BatchTerms, batchView, redemptionsOf } from '../world/redemptions';
import { managedCommunity } from './communities';

interface Asking {
  account: Account;
  params: { id: string };
  body: Record<string, unknown>;
}

const invalid = () => refuse(400, 'VALIDATION_ERROR', '兑换码请求无效');

/** The members stand in the order in which they go into the fingerprint. */
const batchTerms = is.record({
  kind: is.oneOf(['course', 'activity', 'community']),
  targetId: is.string,
  targetOptionId: is.nullable(is.string),
  promoterUserId: is.nullable(is.string),
  discountBps: is.integer(1, 10_000),
  quantity: is.integer(1, 500),
  validFrom: is.string,
  validUntil: is.string,
});

/**
 * Every route passes through this check, directly or by way of batchesOf. The default capability
 * covers all but the redemption records, which ask for data.export.
 */
const managed = ({ account, params }: Asking, world: World, capability = 'growth.manage') =>
  managedCommunity(world, params.id, account, capability);
const batchesOf = (request: Asking, world: World, capability?: string) =>
  world.redemptions.of(managed(request, world, capability).id);
/**
 * The batch is sought within the community of the path, so a batch id from another community is
 * not found.
 */
const codesOf = (request: Asking, world: World, batchId: string) =>
  found(
    batchesOf(request, world).find(({ id }) => id === batchId),
    'REDEMPTION_BATCH_NOT_FOUND',
    '兑换码批次不存在',
  ).codes;
/**
 * Both the options list and createBatch use this, so a promoter who is no longer active is neither
 * offered nor accepted for a new batch.
 */
const promotersOf = ({ growth }: World, id: string) =>
  growth.promoters.filter(({ communityId, status }) => communityId === id && status === 'active');
/**
 * Keys are separate for each account and community, so two managers may use the same request key
 * without meeting each other's receipts.
 */
const receiptKey = ({ account, params }: Asking, requestKey: string) =>
  `${account.id} ${params.id} ${requestKey}`;

/** One operation for each request key. A refusal in substance is a receipt too. */
function operate(request: Asking, world: World, intent: object, apply: () => object) {
  const { requestKey } = request.body;
  if (!isUuidV4(requestKey)) throw invalid();
  // The fingerprint is taken over this object's JSON text, so the order of its members counts.
  // Reordering them would make a repeated request look like a different one.
  const asked = {
    protocolVersion: 1,
    actorUserId: request.account.id,
    communityId: request.params.id,
    intent,
  };
  const requestFingerprint = createHash('sha256').update(JSON.stringify(asked)).digest('hex');
  const { receipts } = world.redemptions;
  const earlier = receipts.get(receiptKey(request, requestKey));
  // A repeat gets the stored receipt and apply does not run again. The same key with another
  // intent is refused, since one key stands for one operation.
  if (earlier?.requestFingerprint === requestFingerprint) return earlier;
  if (earlier) throw refuse(409, 'IDEMPOTENCY_KEY_REUSED', '请求标识已用于其他内容');
  // The receipt is stored only after apply has returned. If apply throws, nothing is kept and the
  // key stays free, which is why rejections are returned as results and not thrown.
  const receipt = {
    ...asked,
    status: 'completed',
    requestKey,
    operationId: randomUUID(),
    requestFingerprint,
    completedAt: world.timestamp(),
    result: apply(),
  };
  receipts.set(receiptKey(request, requestKey), receipt);
  return receipt;
}

/**
 * Gives undefined when the target does not belong to the community, which createBatch takes as an
 * invalid batch. A community batch may name only its own community, and an activity needs a ticket
 * of that same activity.
 */
function titleOf(world: World, communityId: string, { kind, targetId, targetOptionId }: BatchTerms) {
  if (kind === 'community')
    return targetId === communityId ? world.communities.byId(targetId)?.name : undefined;
  if (kind === 'course') return world.courses.of(communityId).find(({ id }) => id === targetId)?.title;
  const activity = world.activities.of(communityId).find(({ id }) => id === targetId);
  const ticket = activity?.tickets.find(({ id }) => id === targetOptionId);
  return activity && ticket && `${activity.title} · ${ticket.name}`;
}

function createBatch(world: World, communityId: string, terms: BatchTerms) {
  const targetTitle = titleOf(world, communityId, terms);
  // The end must lie after both now and the start. With now at 10, a start at 20 and an end at 15,
  // the end is later than now but not than 20, so the terms are rejected. A date that cannot be
  // parsed fails as well.
  const isInTime = Date.parse(terms.validUntil) > Math.max(world.now(), Date.parse(terms.validFrom));
  const isAuthorised =
    terms.promoterUserId === null ||
    promotersOf(world, communityId).some(({ userId }) => userId === terms.promoterUserId);
  if (!targetTitle || !isInTime || !isAuthorised)
    return { outcome: 'rejected', code: 'REDEMPTION_BATCH_INVALID' };
  const { id, codes } = world.redemptions.add(randomUUID(), communityId, targetTitle, terms);
  return { outcome: 'applied', batchId: id, createdCodeCount: codes.length, targetTitle };
}

/** The codes that a community hands out for its courses, its tickets and itself. */
export const redemptionRoutes = routes({
  'GET /communities/{id}/redemption-codes/batches/page': (request, world) =>
    pageOf(request, batchesOf(request, world), (batch) => batchView(world, batch)),

  'GET /communities/{id}/redemption-codes/batches': (request, world) =>
    batchesOf(request, world).map((batch) => batchView(world, batch)),

  'GET /communities/{id}/redemption-codes/batches/{batchId}/codes': (request, world) =>
    codesOf(request, world, request.params.batchId),

  'GET /communities/{id}/redemption-codes/batches/{batchId}/codes/page': (request, world) =>
    pageOf(request, codesOf(request, world, request.params.batchId)),

  'GET /communities/{id}/redemption-codes/records/page': (request, world) =>
    pageOf(
      request,
      batchesOf(request, world, 'data.export').flatMap((batch) => redemptionsOf(world, batch)),
    ),

  'GET /communities/{id}/redemption-codes/promoter-options/page': (request, world) =>
    pageOf(
      request,
      promotersOf(world, managed(request, world).id),
      ({ id, communityId, userId, status }) => ({
        promoterId: id,
        communityId,
        userId,
        nickname: world.accounts.byId(userId)?.nickname ?? '已注销用户',
        status,
      }),
    ),

  'POST /communities/{id}/redemption-codes/batch-operations'(request, world) {
    // The permission is checked before the body, and before operate could hand out an earlier
    // receipt.
    const { id } = managed(request, world);
    const input = batchTerms.require(request.body, invalid);
    return operate(request, world, { action: 'create_batch', input }, () => createBatch(world, id, input));
  },

  'POST /communities/{id}/redemption-codes/codes/{codeId}/disable-operations'(request, world) {
    const { codeId } = request.params;
    // A code that is not found is no error yet. The decision falls inside the operation, so that
    // the rejection gets a receipt too.
    const code = batchesOf(request, world)
      .flatMap(({ codes }) => codes)
      .find(({ id }) => id === codeId);
    // Repeating a successful request returns its first receipt with the outcome applied, although
    // the code is no longer active by then.
    return operate(request, world, { action: 'disable_code', codeId }, () => {
      if (code?.status !== 'active') return { outcome: 'rejected', code: 'REDEMPTION_CODE_NOT_ACTIVE' };
      code.status = 'disabled';
      return { outcome: 'applied', batchId: code.batchId, codeId, status: code.status };
    });
  },

  'GET /communities/{id}/redemption-codes/operations/{requestKey}'(request, world) {
    const { requestKey } = request.params;
    // The call also keeps the receipts from callers who may not manage the community.
    const communityId = managed(request, world).id;
    // No receipt does not prove that nothing happened, so the answer allows neither a retry nor a
    // new attempt.
    return (
      world.redemptions.receipts.get(receiptKey(request, requestKey)) ?? {
        protocolVersion: 1,
        status: 'not_found',
        requestKey,
        communityId,
        provesNotApplied: false,
        mayRetryOriginalRequest: false,
        mayStartNewIntent: false,
      }
    );
  },
});
