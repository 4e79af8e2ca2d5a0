import { isDateTime, isIsoDateTime } from '../../../core/dateTime';
import { isUuidText } from '../../../core/ids';
import { hasExactKeys, recordOf } from '../../../core/json';
import { is } from '../../../core/shape';
import { CourseDiamondError } from './courseDiamondError';
import {
  agreesWithItsRefunds,
  COURSE_DIAMOND_RECEIPT_STATUSES,
  type CourseDiamondQuote,
  type CourseDiamondReceipt,
  endsAfterItsStart,
  isQuoteExpired,
} from './courseDiamondRecords';

export const courseDiamondResolutionProtocol = 'course-diamond-original-key-v1';

/** A debit as the phone asked for it. */
export interface CourseDiamondRequest {
  accountId: string;
  courseId: string;
  operationKey: string;
  quote: CourseDiamondQuote;
  receipt: CourseDiamondReceipt | null;
}

interface ResolvedRequest {
  protocol: typeof courseDiamondResolutionProtocol;
  buyerUserId: string;
  courseId: string;
  quoteId: string;
  operationKey: string;
}

/** No request under this key debits diamonds, now or later. */
export interface CourseDiamondClosure extends ResolvedRequest {
  outcome: 'key_closed';
  terminalId: string;
  finalizedAt: string;
  /** Another purchase of the same course. It's never the outcome of this key. */
  relatedReceipt: CourseDiamondReceipt | null;
}

/** The server's last word on an operation key. */
export type CourseDiamondResolution =
  | (ResolvedRequest & { outcome: 'receipt_found'; receipt: CourseDiamondReceipt })
  | CourseDiamondClosure;

export const isSameUuid = (left: string, right: string): boolean =>
  left.toLowerCase() === right.toLowerCase();

const sameUuid = (id: string) => is.either(isUuidText).where((given) => isSameUuid(given, id));

export function validateCourseDiamondQuote(
  value: unknown,
  courseId: string,
  now: number,
  skipExpiry = false,
): CourseDiamondQuote {
  const quote = is
    .record({
      quoteId: isUuidText,
      courseId: sameUuid(courseId),
      title: is.filled(1000),
      currency: is.equal('CNY'),
      priceMinor: is.integer(0),
      diamondAmount: is.integer(1),
      validityDays: is.nullable(is.integer(1)),
      createdAt: isDateTime,
      expiresAt: isDateTime,
    })
    .where(endsAfterItsStart)
    .require(value, () => new CourseDiamondError('quote'));
  if (!skipExpiry && isQuoteExpired(quote, now)) throw new CourseDiamondError('expired');
  return quote;
}

export function validateCourseDiamondReceipt(
  value: unknown,
  quote: Pick<CourseDiamondQuote, 'quoteId' | 'courseId' | 'diamondAmount'>,
  held?: CourseDiamondReceipt | null,
): CourseDiamondReceipt {
  return is
    .record({
      id: held ? sameUuid(held.id) : isUuidText,
      quoteId: sameUuid(quote.quoteId),
      courseId: sameUuid(quote.courseId),
      status: is.oneOf(COURSE_DIAMOND_RECEIPT_STATUSES),
      diamondAmount: is.equal(quote.diamondAmount),
      refundedDiamonds: is.integer(0, quote.diamondAmount),
      paidAt: isDateTime,
    })
    .where(agreesWithItsRefunds)
    .require(value, () => new CourseDiamondError('receipt'));
}

const unresolved = () => new CourseDiamondError('resolution');

export function validateCourseDiamondResolution(
  value: unknown,
  request: CourseDiamondRequest,
): CourseDiamondResolution {
  const { quote } = request;
  const reply = recordOf(value);
  const common = is
    .record({
      protocol: is.equal(courseDiamondResolutionProtocol),
      buyerUserId: sameUuid(request.accountId),
      courseId: sameUuid(request.courseId),
      quoteId: sameUuid(quote.quoteId),
      operationKey: is.equal(request.operationKey),
    })
    .require(reply, unresolved);
  const hasOnly = (...keys: string[]) => hasExactKeys(reply, [...Object.keys(common), 'outcome', ...keys]);

  if (reply.outcome === 'receipt_found' && hasOnly('receipt')) {
    const receipt = validateCourseDiamondReceipt(reply.receipt, quote, request.receipt);
    return { ...common, outcome: 'receipt_found', receipt };
  }
  const closure = is
    .record({
      outcome: is.equal('key_closed'),
      terminalId: isUuidText,
      finalizedAt: is.either(isIsoDateTime).where((text) => new Date(text).toISOString() === text),
    })
    .where(() => hasOnly('terminalId', 'finalizedAt', 'relatedReceipt'))
    .require(reply, unresolved);
  return { ...common, ...closure, relatedReceipt: relatedReceiptOf(reply.relatedReceipt, quote) };
}

function relatedReceiptOf(value: unknown, { courseId }: CourseDiamondQuote): CourseDiamondReceipt | null {
  if (value === null) return null;
  const { diamondAmount } = is.record({ diamondAmount: is.integer(1) }).require(value, unresolved);
  const quoteId = is.string.read(recordOf(value).quoteId) ?? '';
  return validateCourseDiamondReceipt(value, { quoteId, courseId, diamondAmount });
}
