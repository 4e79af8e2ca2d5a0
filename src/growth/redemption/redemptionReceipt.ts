import { isDateTime } from '../../core/dateTime';
import { isLowerCaseUuid } from '../../core/ids';
import { isSameJson } from '../../core/journal/fingerprints';
import { isRecord } from '../../core/json';
import { is } from '../../core/shape';
import { unverifiable } from './redemptionFailures';
import { type RedemptionIntent, redemptionProtocolIntent } from './redemptionIntent';

/** What a receipt must be about. `operationId` is the request key that this phone drew. */
export interface RedemptionOperation {
  actorUserId: string;
  communityId: string;
  operationId: string;
  requestFingerprint: string;
  intent: RedemptionIntent;
}

const applied = is.equal('applied');
const rejectedAs = <const Code>(code: Code) =>
  is.exact({ outcome: is.equal('rejected'), code: is.equal(code) });

function readResult(result: unknown, intent: RedemptionIntent) {
  if (intent.action === 'create') {
    const batch = is.exact({
      outcome: applied,
      batchId: isLowerCaseUuid,
      createdCodeCount: is.equal(intent.input.quantity),
      targetTitle: is.text(1, 240),
    });
    return is.either(batch, rejectedAs('REDEMPTION_BATCH_INVALID')).require(result, unverifiable);
  }
  const code = is.exact({
    outcome: applied,
    batchId: is.equal(intent.batchId),
    codeId: is.equal(intent.codeId),
    status: is.equal('disabled'),
  });
  return is.either(code, rejectedAs('REDEMPTION_CODE_NOT_ACTIVE')).require(result, unverifiable);
}

const completion = is.record({
  operationId: isLowerCaseUuid,
  completedAt: is.either(isDateTime).where((time) => new Date(time).toISOString() === time),
  result: isRecord,
});

/** The receipt that this operation should get. A reply with a member more, less or different is refused. */
export function parseRedemptionReceipt(reply: unknown, operation: RedemptionOperation) {
  const { operationId, completedAt, result } = completion.require(reply, unverifiable);
  const expected = {
    protocolVersion: 1 as const,
    status: 'completed' as const,
    actorUserId: operation.actorUserId,
    communityId: operation.communityId,
    requestKey: operation.operationId,
    operationId,
    requestFingerprint: operation.requestFingerprint,
    intent: redemptionProtocolIntent(operation.intent),
    completedAt,
    result: readResult(result, operation.intent),
  };
  if (!isSameJson(reply, expected)) throw unverifiable();
  return expected;
}

export type RedemptionReceipt = ReturnType<typeof parseRedemptionReceipt>;

/** An answer without a receipt. Neither status proves that nothing happened, or allows another try. */
export const openLookupOf = ({ operationId, communityId }: RedemptionOperation) =>
  is.exact({
    protocolVersion: is.equal(1),
    status: is.oneOf(['pending', 'not_found']),
    requestKey: is.equal(operationId),
    communityId: is.equal(communityId),
    provesNotApplied: is.equal(false),
    mayRetryOriginalRequest: is.equal(false),
    mayStartNewIntent: is.equal(false),
  });
