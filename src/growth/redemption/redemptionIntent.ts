import { isIsoDateTime } from '../../core/dateTime';
import { isUuidText } from '../../core/ids';
import { textDigest } from '../../core/journal/fingerprints';
import { isRecord, recordOf } from '../../core/json';
import { yuanToFen } from '../../core/money';
import { is } from '../../core/shape';
import { BAD_DISCOUNT, unverifiable } from './redemptionFailures';

export { isUuidText as redemptionId } from '../../core/ids';

export const REDEMPTION_KINDS = ['course', 'activity', 'community'] as const;
export type RedemptionKind = (typeof REDEMPTION_KINDS)[number];

export interface RedemptionBatchInput {
  kind: RedemptionKind;
  targetId: string;
  /** The ticket type, for an activity and nothing else. */
  targetOptionId?: string;
  promoterUserId?: string;
  discountBps: number;
  quantity: number;
  validFrom: string;
  validUntil: string;
}

export type RedemptionIntent =
  | { action: 'create'; input: RedemptionBatchInput }
  | { action: 'disable'; batchId: string; codeId: string };
export type RedemptionAction = RedemptionIntent['action'];

const bounds = is
  .record({
    kind: is.oneOf(REDEMPTION_KINDS),
    targetOptionId: is.optional(isUuidText),
    promoterUserId: is.optional(isUuidText),
    discountBps: is.integer(1, 10_000),
    quantity: is.integer(1, 500),
    validFrom: isIsoDateTime,
    validUntil: isIsoDateTime,
  })
  .where(({ kind, targetOptionId }) => (kind === 'activity') === (targetOptionId !== undefined))
  .where(({ validFrom, validUntil }) => Date.parse(validUntil) > Date.parse(validFrom));

function normalId(value: unknown): string {
  if (!isUuidText(value)) throw unverifiable();
  return value.toLowerCase();
}

/** The intent in its one spelling: members in a fixed order, ids in lower case, times in UTC. */
export function validateRedemptionIntent(value: unknown): RedemptionIntent {
  const { action, batchId, codeId, input } = recordOf(value);
  if (action === 'disable') return { action, batchId: normalId(batchId), codeId: normalId(codeId) };
  if (action !== 'create' || !isRecord(input)) throw unverifiable();
  const batch = bounds.require(input, () => new Error('请检查兑换内容、优惠比例、数量和有效期'));
  return {
    action,
    input: {
      kind: batch.kind,
      targetId: normalId(input.targetId),
      ...(batch.targetOptionId && { targetOptionId: normalId(batch.targetOptionId) }),
      ...(batch.promoterUserId && { promoterUserId: normalId(batch.promoterUserId) }),
      discountBps: batch.discountBps,
      quantity: batch.quantity,
      validFrom: new Date(batch.validFrom).toISOString(),
      validUntil: new Date(batch.validUntil).toISOString(),
    },
  };
}

/** The intent as the server sees and echoes it. The order of its members goes into the fingerprint. */
export function redemptionProtocolIntent(value: unknown) {
  const intent = validateRedemptionIntent(value);
  if (intent.action === 'disable') return { action: 'disable_code' as const, codeId: intent.codeId };
  const { kind, targetId, targetOptionId = null, promoterUserId = null, ...terms } = intent.input;
  return {
    action: 'create_batch' as const,
    input: { kind, targetId, targetOptionId, promoterUserId, ...terms },
  };
}

export const redemptionFingerprintText = (
  actorUserId: string,
  communityId: string,
  intent: RedemptionIntent,
) =>
  JSON.stringify({ protocolVersion: 1, actorUserId, communityId, intent: redemptionProtocolIntent(intent) });

/** It's never sent: the server works out the same digest from the request, byte for byte. */
export const redemptionFingerprint = (actorUserId: string, communityId: string, intent: RedemptionIntent) =>
  textDigest(redemptionFingerprintText(actorUserId, communityId, intent));

/** The basis points of a typed percentage. */
export function redemptionDiscountBps(text: string): number {
  const bps = yuanToFen(text, { min: 1, max: 10_000 });
  if (bps === null) throw new Error(BAD_DISCOUNT);
  return bps;
}
