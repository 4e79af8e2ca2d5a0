/*
 * Defines and checks the shapes of a diamond purchase: the quote, the receipt for it and the
 * closing of its key. Each step is checked against the one before, so a receipt must repeat the
 * ids and amounts of its quote, and a resolution must name the record it settles. Replies and
 * stored records pass through the same checks, which makes a stored purchase as strict as a fresh
 * one. Failures carry a reason, mostly 'quote' or 'receipt', that decides the user's message.
 */
import { isDateTime } from '../../../core/dateTime';
import { isUuidText } from '../../../core/ids';
import { isRecord, isSameJsonText, recordOf } from '../../../core/json';
import { type Checked, is } from '../../../core/shape';
import { isFilledText } from '../../../core/text';
import type { PlanScope } from '../planConnection';
import { instantOf, same, sameId } from '../planValues';
import { demand, refusal } from './PlanDiamondError';

// Stored records are compared as JSON text, so the order of these fields is part of their format.

export type PlanBuyer = Omit<PlanScope, 'token'>;

/**
 * How far a quote's creation may lie ahead of the clock used here, so a small difference between
 * clocks doesn't refuse a fresh quote.
 */
const CLOCK_LEAD_MS = 60_000;
/**
 * The order is a ranking: the receipt check compares positions in this list, so inserting or
 * moving a status changes which steps are allowed.
 */
const STATUSES = ['paid', 'partially_refunded', 'refunded'] as const;

/**
 * A zone is required, because a time without one would mean a different instant depending on the
 * phone's settings.
 */
const timestamp = is.matching(/^\d{4}-\d\d-\d\dT.*(?:Z|[+-]\d\d:\d\d)$/).where(isDateTime);
const manualRenewal = { renewal: is.equal('manual'), automaticDebit: is.equal(false) };
export const closure = is.record({ terminalId: isUuidText, finalizedAt: timestamp });

/**
 * Without a plan id, any well-formed id passes, which is what reading a stored record needs. With
 * one, the quote must be for exactly that plan.
 */
const quoteOf = ({ accountId, communityId }: PlanBuyer, planId?: string) =>
  is
    .record({
      quoteId: isUuidText,
      buyerUserId: sameId(accountId),
      communityId: sameId(communityId),
      planId: planId === undefined ? is.either(isUuidText) : sameId(planId),
      planCode: is.oneOf(['professional', 'flagship']),
      planName: isFilledText,
      planVersion: timestamp,
      currentPlanId: isUuidText,
      currentTermOrderId: is.nullable(isUuidText),
      currency: is.equal('CNY'),
      priceMinor: is.integer(1),
      diamondAmount: is.integer(1),
      availableDiamonds: is.integer(0),
      createdAt: timestamp,
      expiresAt: timestamp,
      termPolicy: is.record({
        duration: is.equal('calendar_year'),
        timeZone: is.equal('Asia/Shanghai'),
        startsFrom: is.equal('verified_payment'),
        ...manualRenewal,
      }),
    })
    .where(({ createdAt, expiresAt }) => instantOf(expiresAt) > instantOf(createdAt));
export type PlanDiamondQuote = Checked<typeof quoteOf>;

/** With `now`, the quote must also be in force. */
export function validatePlanDiamondQuote(
  value: unknown,
  scope: PlanBuyer,
  planId?: string,
  now?: number,
): PlanDiamondQuote {
  // A value whose termPolicy isn't an object is refused as 'receipt', before the shape check
  // refuses other misfits as 'quote'.
  demand(isRecord(recordOf(value).termPolicy), 'receipt');
  // With now at 12:00:00, a quote created at 12:00:30 passes, as 30 seconds is within the lead,
  // and one created at 12:01:30 fails. At the expiry instant itself the quote is already out of
  // force.
  const isInForce = ({ createdAt, expiresAt }: PlanDiamondQuote) =>
    now === undefined || (now < instantOf(expiresAt) && instantOf(createdAt) <= now + CLOCK_LEAD_MS);
  return quoteOf(scope, planId).where(isInForce).require(value, refusal('quote'));
}

interface Operation {
  quote: PlanDiamondQuote;
  operationKey: string;
}

/**
 * Ties a reply to one operation. Ids go through the id comparison, but the operation key must
 * match to the letter.
 */
const namesOf = ({ quote, operationKey }: Operation) => ({
  buyerUserId: sameId(quote.buyerUserId),
  communityId: sameId(quote.communityId),
  planId: sameId(quote.planId),
  quoteId: sameId(quote.quoteId),
  operationKey: is.equal(operationKey),
});

/**
 * Amount and price must equal the quote's, so a charge that differs from what the user confirmed
 * isn't accepted. The term has to belong to the same order and start at the moment of payment.
 */
const receiptOf = (operation: Operation) =>
  is
    .record({
      id: isUuidText,
      ...namesOf(operation),
      orderId: isUuidText,
      diamondTransactionId: isUuidText,
      diamondAmount: is.equal(operation.quote.diamondAmount),
      currency: is.equal('CNY'),
      priceMinor: is.equal(operation.quote.priceMinor),
      status: is.oneOf(STATUSES),
      paidAt: timestamp,
      term: is.record({ orderId: isUuidText, startsAt: timestamp, expiresAt: timestamp, ...manualRenewal }),
    })
    .where(({ orderId, term }) => same(term.orderId, orderId))
    .where(({ paidAt, term }) => instantOf(term.startsAt) === instantOf(paidAt))
    .where(({ term }) => instantOf(term.expiresAt) > instantOf(term.startsAt));
export type PlanDiamondReceipt = Checked<typeof receiptOf>;

/** Of a receipt that is known already, only the status may change, and only towards "refunded". */
export function validatePlanDiamondReceipt(
  value: unknown,
  operation: Operation,
  previous?: PlanDiamondReceipt,
): PlanDiamondReceipt {
  // The new receipt is given the old status and then compared as a whole, so a change in another
  // field fails. The status may stay or move up: paid to refunded goes from 0 to 2 and passes,
  // refunded to paid goes from 2 to 0 and fails.
  const follows = (receipt: PlanDiamondReceipt) =>
    !previous ||
    (isSameJsonText({ ...receipt, status: previous.status }, previous) &&
      STATUSES.indexOf(receipt.status) >= STATUSES.indexOf(previous.status));
  return receiptOf(operation).where(follows).require(value, refusal('receipt'));
}

export interface PlanDiamondRecord extends Operation {
  version: 1;
  api: string;
  receipt?: PlanDiamondReceipt;
  /** The server has closed the key: no purchase can happen under it any more. */
  closed?: Checked<typeof closure>;
}

/**
 * No record at all isn't pending, so a first purchase is free to start.
 */
export const isPending = (record: PlanDiamondRecord | null) =>
  record !== null && !record.receipt && !record.closed;

export function validatePlanDiamondResolution(value: unknown, record: PlanDiamondRecord) {
  const { buyerUserId, communityId, planId, quoteId } = record.quote;
  const about = is.record({ protocol: is.equal('community-plan-diamond-v1'), ...namesOf(record) });
  // The value is checked twice, for the names and for the closing details, and both outcomes need
  // a terminal id and time. The ids are then taken from the record's own quote.
  const base = {
    ...about.require(value, refusal('receipt')),
    buyerUserId,
    communityId,
    planId,
    quoteId,
    ...closure.require(value, refusal('receipt')),
  };
  const { outcome, receipt } = recordOf(value);
  if (outcome === 'receipt_found') {
    return {
      ...base,
      outcome,
      receipt: validatePlanDiamondReceipt(receipt, record, record.receipt),
    } as const;
  }
  // A closed key must come with an explicit null receipt. A missing field or an unknown outcome is
  // refused, so a record isn't closed on an unclear reply.
  demand(outcome === 'key_closed' && receipt === null, 'receipt');
  return { ...base, outcome, receipt } as const;
}
export type PlanDiamondResolution = ReturnType<typeof validatePlanDiamondResolution>;
