/*
 * Holds batches of redemption codes, each for one target such as a community or a course. All
 * codes of a batch are made together with it, and later only their status and redeemer change. The
 * two views read those codes directly: one counts them for a summary, the other lists the redeemed
 * ones, so neither needs counters kept in step.
 */
import { idOf } from '../ids';
import { addToWorld, type World } from '../world';
import { codeOf } from './growth';
import { DAY_MS, timeText } from './time';

export interface BatchTerms {
  kind: string;
  targetId: string;
  targetOptionId: string | null;
  promoterUserId: string | null;
  /**
   * In hundredths of a percent: 3000 is 30% off, and 10,000 makes the target free.
   */
  discountBps: number;
  quantity: number;
  validFrom: string;
  validUntil: string;
}

export interface RedemptionCode {
  id: string;
  batchId: string;
  code: string;
  status: 'active' | 'reserved' | 'redeemed' | 'disabled';
  redeemedByUserId: string | null;
  redeemedAt: string | null;
}

export interface RedemptionBatch extends BatchTerms {
  id: string;
  communityId: string;
  targetTitle: string;
  codes: RedemptionCode[];
}

function createRedemptions({ accounts, communities, courses, startedAt }: World) {
  const { reading } = communities;
  const batches: RedemptionBatch[] = [];

  function add(id: string, communityId: string, targetTitle: string, terms: BatchTerms): RedemptionBatch {
    // Ids and texts derive from the batch's id and the code's place, so each batch needs an id of
    // its own.
    const codes = Array.from({ length: terms.quantity }, (_, place): RedemptionCode => ({
      id: idOf(`code ${place} of ${id}`),
      batchId: id,
      code: `DH${codeOf(`text ${place} of ${id}`, 12)}`,
      status: 'active',
      redeemedByUserId: null,
      redeemedAt: null,
    }));
    // The named fields come after the terms and therefore win over any of the same name.
    const batch = { ...terms, id, communityId, targetTitle, codes };
    // Added at the front to keep the newest first; the course batch below thus ends up before the
    // one for joining.
    batches.unshift(batch);
    return batch;
  }

  const usual = {
    targetOptionId: null,
    validFrom: timeText(startedAt - 20 * DAY_MS),
    validUntil: timeText(startedAt + 40 * DAY_MS),
  };
  add(idOf('batch for joining'), reading.id, reading.name, {
    ...usual,
    kind: 'community',
    targetId: reading.id,
    promoterUserId: null,
    discountBps: 10_000,
    quantity: 3,
  });
  // Needs a second course in this community; `!` only silences the type check.
  const course = courses.of(reading.id)[1]!;
  const { codes } = add(idOf('batch for a course'), reading.id, course.title, {
    ...usual,
    kind: 'course',
    targetId: course.id,
    promoterUserId: accounts.named('沈砚秋').id,
    discountBps: 3000,
    quantity: 24,
  });
  codes[1]!.status = 'reserved';
  codes[2]!.status = 'disabled';
  // Places 3, 4 and 5 are redeemed 2, 7 and 12 days before the start, within the validity that
  // began 20 days before it. With one code reserved and one disabled, 19 of the 24 stay active.
  for (const [place, nickname] of ['何其', '蓝玻璃', '阿桂'].entries()) {
    Object.assign(codes[3 + place]!, {
      status: 'redeemed',
      redeemedByUserId: accounts.named(nickname).id,
      redeemedAt: timeText(startedAt - (2 + place * 5) * DAY_MS),
    });
  }

  return {
    /** The newest first. */
    batches,
    add,
    of: (communityId: string) => batches.filter((batch) => batch.communityId === communityId),
    /** By account, community and request key. */
    receipts: new Map<string, { requestFingerprint: string }>(),
  };
}

export function batchView({ accounts }: World, { codes, quantity, ...batch }: RedemptionBatch) {
  // Reserved and disabled codes count only in the total: the course batch starts with 24 in total,
  // 19 active and 3 redeemed.
  const counted = (status: string) => codes.filter((code) => code.status === status).length;
  return {
    ...batch,
    promoterNickname: accounts.byId(batch.promoterUserId ?? '')?.nickname ?? null,
    totalQuantity: quantity,
    activeQuantity: counted('active'),
    redeemedQuantity: counted('redeemed'),
  };
}

/** Who has redeemed which of a batch's codes. */
export function redemptionsOf({ accounts }: World, batch: RedemptionBatch) {
  // A full discount leaves nothing to pay, so its redemptions grant access and name no order.
  const isFree = batch.discountBps === 10_000;
  return batch.codes
    .filter(({ status }) => status === 'redeemed')
    .map(({ id, code, redeemedByUserId, redeemedAt }) => ({
      id: idOf(`redemption of ${id}`),
      codeId: id,
      batchId: batch.id,
      userId: redeemedByUserId,
      userNickname: accounts.byId(redeemedByUserId ?? '')?.nickname ?? '已注销用户',
      targetId: batch.targetId,
      targetType: batch.kind,
      targetTitle: batch.targetTitle,
      orderId: isFree ? null : idOf(`order with ${id}`),
      outcome: isFree ? 'entitlement_granted' : 'discount_applied',
      discountBps: batch.discountBps,
      codeMasked: `${code.slice(0, 2)}****${code.slice(-4)}`,
      redeemedAt,
    }));
}

declare module '../world' {
  interface World {
    redemptions: ReturnType<typeof createRedemptions>;
  }
}

addToWorld('redemptions', createRedemptions);
